// @vitest-environment happy-dom
import { rmSync } from "node:fs";
import { ContentFilePreview } from "@renderer/pages/files/content-file-preview";
import { act, cleanup, fireEvent, screen, waitFor } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { contentBridge, showContent } from "./show-content";

const RESTORE = "Replace file with saved version";
const PIXEL = Buffer.from("iVBORw0KGgoAAAANSUhEUg==", "base64");

const press = (name: string) => act(async () => fireEvent.click(screen.getByRole("button", { name })));

/**
 * Files the bytes under "home", lets the caller disturb the file on disk, and opens the preview on
 * the item of the current snapshot. Beside the bridge's helpers it returns the item's path and the
 * close spy.
 */
async function preview(name: string, bytes: Uint8Array, before?: (path: string) => void) {
  const content = contentBridge();
  const { store, bridge } = content;
  store.ingest("intake", name, bytes, "asset", "home");
  const { path } = store.snapshot().items[0]!;
  // Runs after the ingest and before the tick: the store has its saved copy by then, and the tick
  // comes upon the file as the caller left it. The caller gets the path on disk, not the one in
  // the snapshot.
  before?.(content.path(path));
  store.tick();
  Object.assign(bridge, { backlinks: async () => ({ ok: true, value: { items: [], incomplete: false } }) });
  const close = vi.fn();
  await showContent(({ snapshot }) => (
    <ContentFilePreview workspaceId="w" item={snapshot.items[0]!} onClose={close} />
  ));
  return { ...content, path, close };
}

test("a picture is known by what it holds, not by its name", async () => {
  // The name ends in .txt, so the image/png in the source can be known only from the bytes.
  await preview("photo.txt", PIXEL);
  expect((await screen.findByRole("img", { name: "photo.txt" })).getAttribute("src")).toMatch(
    /^data:image\/png/,
  );
});

test("a file that was deleted comes back as it was saved", async () => {
  const { file, path, close } = await preview("times.txt", Buffer.from("7:30"), rmSync);
  await screen.findByText("7:30");
  await press(RESTORE);
  await waitFor(() => expect(close).toHaveBeenCalledOnce());
  expect(file(path)).toBe("7:30");
});

test("a file that changed again since it was looked at stays, and the preview says so", async () => {
  const { file, path, editOutside, close } = await preview("times.txt", Buffer.from("7:30"), rmSync);
  await screen.findByText("7:30");
  // The preview was opened on a deleted file. Now one with "9:30" stands in its place, so
  // restoring "7:30" would destroy text that the user has never seen.
  editOutside(path, "9:30");
  await press(RESTORE);
  await screen.findByRole("alert");
  expect(file(path)).toBe("9:30");
  expect(close).not.toHaveBeenCalled();
});

test("a file that comes back after its preview has gone closes no other one", async () => {
  const { bridge, close } = await preview("times.txt", Buffer.from("7:30"), rmSync);
  let answer = () => {};
  // Taken before the mock is replaced. Asked for inside the new implementation, it would be that
  // implementation itself and call itself without end.
  const command = bridge.command.getMockImplementation()!;
  bridge.command.mockImplementation(async (...args) => {
    await new Promise<void>((resolve) => {
      answer = resolve;
    });
    return command(...args);
  });
  await screen.findByText("7:30");
  await press(RESTORE);
  // The preview goes while its command still waits. The answer then arrives with nothing mounted,
  // and calling onClose at that point could close whatever had been opened since.
  cleanup();
  await act(async () => answer());
  expect(close).not.toHaveBeenCalled();
});
