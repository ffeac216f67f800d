// @vitest-environment happy-dom
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { useBoardPlace } from "@renderer/pages/board/use-board-place";
import { contentPage, contentSnapshot } from "@test/support/content";
import { act, cleanup, renderHook } from "@testing-library/react";
import { afterEach, expect, test } from "vitest";

const navigation = useContentNavigation.getState();
const snapshot = contentSnapshot({ pages: ["home", "guide", "azores"].map((id) => contentPage(id)) });

function openBoard() {
  const { result, unmount } = renderHook(() => useBoardPlace(snapshot, { mode: "pages", embedded: false }));
  return {
    place: () => result.current,
    choose: (id: string) => act(() => result.current.choosePage(id)),
    unmount,
  };
}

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

  act(() => navigation.open("w", "Harbour", "azores"));
  choose("home");
  unmount();
  expect(openBoard().place().savedPage?.id).toBe("home");
});

test("what a page was opened for is done once", () => {
  navigation.open("w", "Harbour", "azores", "rename");
  const { place, choose, unmount } = openBoard();
  expect(place().intent).toMatchObject({ id: "azores", action: "rename" });
  choose("guide");
  choose("azores");
  expect(place().intent).toBeNull();
  unmount();
  expect(openBoard().place().intent).toBeNull();
});
