// @vitest-environment happy-dom
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { useBoardPlace } from "@renderer/pages/board/use-board-place";
import { contentPage, contentSnapshot } from "@test/support/content";
import { act, cleanup, renderHook } from "@testing-library/react";
import { afterEach, expect, test } from "vitest";

/**
 * The state object is read once for the whole run, and the tests call nothing but its functions.
 * What the user sees is read through the hook instead.
 */
const navigation = useContentNavigation.getState();
const snapshot = contentSnapshot({ pages: ["home", "guide", "azores"].map((id) => contentPage(id)) });

function openBoard() {
  const { result, unmount, rerender } = renderHook(
    (shown) => useBoardPlace(shown, { mode: "pages", embedded: false }),
    { initialProps: snapshot },
  );
  return {
    // The first id becomes the trash root of every listed page: trash("azores", "guide") sets
    // trashRootId "azores" on both. Without ids no page matches, so trash() brings them all back.
    trash: (...ids: string[]) =>
      rerender({
        ...snapshot,
        pages: snapshot.pages.map((page) => ({
          ...page,
          trashRootId: ids.includes(page.id) ? ids[0]! : null,
        })),
      }),
    // A getter, because each render replaces result.current, and a value kept from before would be
    // out of date.
    place: () => result.current,
    choose: (id: string) => act(() => result.current.choosePage(id)),
    unmount,
  };
}

// The navigation state and localStorage outlive a board, so one test would otherwise begin where
// another ended. Unmounting comes first, so that no board is left to react to the clearing.
afterEach(() => {
  cleanup();
  navigation.clear();
  localStorage.clear();
});

test("going back shows the page that the user left, and a board drawn anew stays where it was", () => {
  navigation.section("w", "Harbour", "pages");
  const { place, choose, unmount } = openBoard();
  choose("guide");
  act(() => navigation.open("w", "Harbour", "azores"));
  expect(place().savedPage?.id).toBe("azores");
  act(() => navigation.back());
  expect(place().savedPage?.id).toBe("guide");

  // The last move here is a choice on the board itself. After the unmount a second board starts
  // from the same snapshot, so "home" can come only from what was kept outside the component.
  act(() => navigation.open("w", "Harbour", "azores"));
  choose("home");
  unmount();
  expect(openBoard().place().savedPage?.id).toBe("home");
});

test("what a page was opened for is done once", () => {
  navigation.open("w", "Harbour", "azores", "rename");
  const { place, choose, unmount } = openBoard();
  expect(place().intent).toMatchObject({ id: "azores", action: "rename" });
  // Leaving and returning uses up the rename, though "azores" is the same page that it was meant
  // for. The board drawn after the unmount must not find it again either.
  choose("guide");
  choose("azores");
  expect(place().intent).toBeNull();
  unmount();
  expect(openBoard().place().intent).toBeNull();
});

test("a page that somebody else moves to the trash stays in view, and one that the user moves there doesn't", () => {
  const { place, choose, trash } = openBoard();
  choose("guide");
  trash("azores", "guide");
  expect(place().savedPage).toMatchObject({ id: "guide", trashRootId: "azores" });
  choose("home");
  trash();
  choose("guide");
  // leaveTo is called before the snapshot with the trashed page arrives. The board then goes back
  // to "home", the page chosen before "guide", where it would otherwise keep showing the trashed
  // one.
  act(() => place().leaveTo("guide"));
  trash("guide");
  expect(place().savedPage?.id).toBe("home");
});
