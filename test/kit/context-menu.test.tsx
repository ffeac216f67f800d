// @vitest-environment happy-dom
import { type ContextMenuItem, useContextMenu } from "@renderer/kit/context-menu";
import { buildDefaultContextMenu, buildMessageContextMenu } from "@renderer/kit/text-context-menus";
import { buildSessionContextMenu } from "@renderer/sessions/session-context-menu";
import { getSessionTitle } from "@renderer/sessions/session-title";
import { useAppStore } from "@renderer/store/app-store";
import type { SessionListEntry } from "@shared/sessions/types";
import { cleanup, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";

// The tests in this file share one document, so a menu or a selection left behind would reach the
// next test.
afterEach(() => {
  cleanup();
  getSelection()?.removeAllRanges();
});

/**
 * `build` runs inside the right-click event, so the items can depend on what is selected at that
 * moment.
 */
function Target({ build }: { build(): ContextMenuItem[] }) {
  const { show, ContextMenuComponent } = useContextMenu();
  return (
    <>
      <button type="button" onContextMenu={(event) => show(event, build())}>
        some words
      </button>
      {ContextMenuComponent}
    </>
  );
}

function open(position = {}) {
  fireEvent.contextMenu(screen.getByText("some words"), { clientX: 0, clientY: 0, ...position });
  return screen.getByRole("menu");
}

test("the menu stays inside the window", () => {
  render(<Target build={buildDefaultContextMenu} />);
  // The pointer is 10 pixels from both edges, and the menu moves 218 pixels left and 178 up from
  // it. happy-dom does no layout, so these distances can't come from a measured menu.
  const { style } = open({ clientX: innerWidth - 10, clientY: innerHeight - 10 });
  expect([style.left, style.top]).toEqual([`${innerWidth - 228}px`, `${innerHeight - 188}px`]);
});

test("the user's scrolling closes it and gives the focus back, the page's own does not", () => {
  render(<Target build={() => buildMessageContextMenu("text", vi.fn())} />);
  screen.getByText("some words").focus();
  open();
  // A scroll event also comes when the page scrolls by itself, whereas a wheel event comes from
  // the user. So the first leaves the menu open with the focus on its item, and the second closes
  // it.
  fireEvent.scroll(document.body);
  expect(document.activeElement?.textContent).toBe("Copy Message");
  fireEvent.wheel(document.body);
  expect(screen.queryByRole("menu")).toBeNull();
  expect(document.activeElement?.textContent).toBe("some words");
});

test("a message's menu saves the selection as it was at the right-click", () => {
  const save = vi.fn();
  render(<Target build={() => buildMessageContextMenu("whole message", save)} />);
  getSelection()?.selectAllChildren(screen.getByText("some words"));
  open();
  // Choosing an item can clear the selection. The text must have been read when the menu was
  // built, or nothing would be left to save here.
  getSelection()?.removeAllRanges();
  fireEvent.click(screen.getByText("Save selection as page…"));
  expect(save).toHaveBeenCalledWith("some words");
});

test.each([true, false])("a session is deleted only when confirmed (%s)", async (confirmed) => {
  const session = { name: null, preview: " Lisbon ", sessionId: "s1" } as SessionListEntry;
  const actions = { onOpen: vi.fn(), onArchive: vi.fn(), onUnarchive: vi.fn(), onDelete: vi.fn() };
  const items = buildSessionContextMenu(session, true, actions);
  expect(items.map(({ label }) => label)).toEqual(["Open Session", "", "Unarchive", "Delete…"]);

  // The action's promise waits for the answer to the confirmation, so it is awaited only after
  // `resolveConfirm`. Awaiting it here would hang the test.
  const deletion = items.at(-1)!.action();
  // The session has no name, so the question uses its preview, trimmed from " Lisbon ".
  expect(useAppStore.getState().confirmRequest?.message).toMatch(/^Delete session "Lisbon"\?\n\n/);
  useAppStore.getState().resolveConfirm(confirmed);
  await deletion;
  expect(actions.onDelete).toHaveBeenCalledTimes(confirmed ? 1 : 0);
});

// A name is trimmed and wins over the preview. With neither, a time at the start of the id is
// written out without its milliseconds; an id without a time is cut to 12 characters.
test.each([
  [" Named ", "id", "First words", "Named"],
  ["  ", "2024-01-31T09-05-07-123Z_abc", "", "2024-01-31 09:05:07"],
  [null, "0123456789abcdef", null, "0123456789ab"],
])("session title %#", (name, id, preview, title) => {
  expect(getSessionTitle(name, id, preview)).toBe(title);
});
