// @vitest-environment happy-dom

import { ContentBoard } from "@renderer/pages/board/content-board";
import { act, fireEvent, screen, waitFor } from "@testing-library/react";
import { type ComponentProps, useState } from "react";
import { expect, test } from "vitest";
import { contentBridge, showContent } from "./show-content";

/**
 * Set while Board renders, so a test can call it only after showContent has drawn the board.
 */
let setOnline: (online: boolean) => void;

/**
 * canWrite stands after the spread props and so overrides the one that showContent passes.
 * Switching it plays an outage without a new mount, which keeps the board's own state.
 */
function Board(props: ComponentProps<typeof ContentBoard>) {
  const [online, set] = useState(true);
  setOnline = set;
  return <ContentBoard {...props} canWrite={online} />;
}

test("a new page asks for its name once, and not again after an outage", async () => {
  contentBridge();
  await showContent((content) => <Board {...content} mode="pages" embedded={false} />);
  fireEvent.click(screen.getAllByRole("button", { name: "New page" })[0]!);
  const title = () => screen.getByRole("textbox", { name: "Page title" });
  await waitFor(() => expect(document.activeElement).toBe(title()));

  // The focus has to leave the field first, or the last check would fail on the focus from the
  // page's creation.
  title().blur();
  act(() => setOnline(false));
  act(() => setOnline(true));
  // One animation frame passes before the check, so a focus that is set while the next frame is
  // drawn would still be caught.
  await new Promise((drawn) => requestAnimationFrame(drawn));
  expect(document.activeElement).not.toBe(title());
});

test("a page's menu that is opened during a change can be used after it", async () => {
  const { store, bridge } = contentBridge();
  await showContent((content) => <Board {...content} mode="pages" embedded={false} />);
  // Does nothing until the command below has begun and puts its resolver here. The store gets the
  // change only after that, so the menu can be opened while the command is under way.
  let carryOut = () => {};
  bridge.command.mockImplementationOnce(async (_id, change) => {
    await new Promise<void>((resolve) => {
      carryOut = resolve;
    });
    return { ok: true, value: store.command(change) };
  });
  fireEvent.click(screen.getAllByRole("button", { name: "New page" })[0]!);
  const tree = screen.getByRole("list", { name: "Workspace pages" });
  fireEvent.contextMenu(tree.querySelector("[data-page] .row")!);
  // Looked up again at every call, since the entry may be drawn anew when the change is done.
  const entry = () => screen.getByRole("menuitem", { name: "Move to trash" });
  expect(entry()).toHaveProperty("disabled", true);
  await act(async () => carryOut());
  await waitFor(() => expect(entry()).toHaveProperty("disabled", false));
});
