// @vitest-environment happy-dom
import { useFolderDrop } from "@renderer/app/use-folder-drop";
import { useAppStore } from "@renderer/store/app-store";
import { noteOpenForm } from "@renderer/util/open-forms";
import { act, cleanup, renderHook } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";

type Kind = "folder" | "file" | "unknown";

afterEach(cleanup);

/**
 * The fake `open` never settles, so a folder that is once handed over stays in the middle of its
 * opening for the rest of the test. The faked `pathKind` calls a path a directory when it ends in
 * a slash, which lets the names in the tests carry the answer.
 */
function setUp() {
  const open = vi.fn(() => new Promise<never>(() => {}));
  const pathKind = vi.fn(async (path: string) => ({ exists: true, isDirectory: path.endsWith("/") }));
  vi.stubGlobal("oruDesktop", { system: { pathKind, getPathForFile: (file: File) => file.name } });
  useAppStore.setState({ openFolderAsWorkspace: open });
  const { result } = renderHook(useFolderDrop);
  return { open, pathKind, overlay: () => result.current.isDraggingFolder };
}

/**
 * Builds the drag event by hand and puts it on the body. An "unknown" item has a null entry, so
 * its kind can't be read from the event itself; the other two kinds say at once whether they are a
 * folder.
 */
async function drag(type: string, paths: Record<string, Kind>, { claimed = false } = {}) {
  const items = Object.entries(paths).map(([name, kind]) => ({
    kind: "file",
    getAsFile: () => ({ name }),
    webkitGetAsEntry: () =>
      kind === "unknown" ? null : { isFile: kind === "file", isDirectory: kind === "folder" },
  }));
  const event = Object.assign(new Event(type, { bubbles: true, cancelable: true }), {
    dataTransfer: { types: ["Files"], items },
  });
  // Marks the event as taken before it is dispatched, so a listener finds `defaultPrevented`
  // already true. This works only because the event is made cancelable.
  if (claimed) event.preventDefault();
  await act(async () => document.body.dispatchEvent(event));
}

test("the overlay stays until the last nested element is left", async () => {
  const { overlay } = setUp();
  // Two enters and one leave: 2 - 1 = 1 element is still entered, so the overlay stays. The next
  // leave brings the count to 0.
  for (const type of ["dragenter", "dragenter", "dragleave"]) await drag(type, { "/a/": "folder" });
  expect(overlay()).toBe(true);
  await drag("dragleave", {});
  expect(overlay()).toBe(false);
});

test("a drag that turns out to be a file at the drop leaves no overlay behind", async () => {
  const { overlay, open } = setUp();
  await drag("dragenter", { "/a.txt": "unknown" });
  await drag("drop", { "/a.txt": "file" });
  expect(overlay()).toBe(false);
  expect(open).not.toHaveBeenCalled();
});

test("a confirmed folder comes first, and a second drop during the opening is ignored", async () => {
  const { open } = setUp();
  // The unknown path comes first and `pathKind` would call it a directory too, yet the one whose
  // entry already says folder wins. The second drop finds the first `open` still pending.
  await drag("drop", { "/maybe/": "unknown", "/sure/": "folder" });
  await drag("drop", { "/second/": "folder" });
  expect(open.mock.calls).toEqual([["/sure/"]]);
});

test("without any folder the first candidate is handed on, for the message", async () => {
  const { open, pathKind } = setUp();
  // Fails the first question about a path only. The other path is answered with "no directory", so
  // no folder is found and the first of the two is handed on.
  pathKind.mockRejectedValueOnce(new Error("no answer"));
  await drag("drop", { "/a.txt": "unknown", "/b.txt": "unknown" });
  expect(open.mock.calls).toEqual([["/a.txt"]]);
});

test("a drag that a drop zone took is left alone, and so is one over an open form", async () => {
  const { open, overlay } = setUp();
  await drag("dragenter", { "/a/": "folder" }, { claimed: true });
  expect(overlay()).toBe(false);
  await drag("drop", { "/a/": "folder" }, { claimed: true });
  // The form counts as open until `close` is called, so the drop has to come between the two
  // calls.
  const close = noteOpenForm();
  await drag("drop", { "/a/": "folder" });
  close();
  expect(open).not.toHaveBeenCalled();
});
