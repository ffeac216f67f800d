/*
 * Checks how the renderer remembers where the user was, and how that place is described to a
 * conversation. Navigation keeps a target, a history and a memory for visits under their nonce.
 * conversationSurface combines this with the record set in the workspace context. The navigation
 * state is shared by the tests, so it is cleared before each one.
 */
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { conversationSurface } from "@renderer/navigation/conversation-surface";
import { useWorkspaceContext } from "@renderer/navigation/workspace-context";
import { validConversationSurface } from "@shared/content/workspace-conversation";
import { beforeEach, expect, test } from "vitest";

/**
 * A function and not a state object: each navigation() reads the state as it is at that moment.
 */
const navigation = useContentNavigation.getState;
const TRIP = {
  authority: "zol",
  authorityId: "a",
  workspaceId: "hosted",
  entity: "trip",
  recordId: "r1",
} as const;

beforeEach(() => navigation().clear());

test("going back restores a visit with its memory, for the last thirty visits of one workspace", () => {
  navigation().open("w", "W", "first");
  const first = navigation().target!;
  navigation().remember(first.nonce, { scrollTop: 5 });
  navigation().section("w", "W", "files");
  // The user is already in "files", yet the nonce still reaches the first visit, and gantt is
  // added beside scrollTop instead of replacing it.
  navigation().remember(first.nonce, { gantt: true });
  navigation().back();
  expect(navigation().target).toBe(first);
  expect(navigation().visits[first.nonce]).toEqual({ scrollTop: 5, gantt: true });

  // Thirty-one more visits push the first one out of the thirty kept. Its memory goes with it, and
  // remembering something for its nonce afterwards has no effect.
  for (let page = 0; page < 31; page++) navigation().open("w", "W", `p${page}`);
  navigation().remember(first.nonce, { scrollTop: 9 });
  expect(new Set(navigation().history.map(({ nonce }) => nonce)).size).toBe(30);
  expect(navigation().visits).toEqual({});

  navigation().display({ workspaceId: "w", pageId: "p30", revision: 1 });
  navigation().section("other", "Other", "home");
  expect(navigation()).toMatchObject({ history: [], displayed: null });
});

test("the surface describes only the workspace that the prompt goes to", () => {
  expect(conversationSurface(undefined, "chat")).toBeUndefined();
  navigation().open("w", "W", "p1");
  expect(conversationSurface("w", "chat")).toStrictEqual({
    workspaceId: "w",
    location: "last-visited",
    section: "pages",
    pageId: "p1",
  });
  // In the tree the user turned to another page, before they went to the conversation.
  navigation().remember(navigation().target!.nonce, { pageId: "p2" });
  expect(conversationSurface("w", "chat")).toMatchObject({ pageId: "p2" });
  expect(conversationSurface("x", "chat")).toStrictEqual({
    workspaceId: "x",
    location: "visible",
    section: "chat",
  });
});

test.each([
  ["w", "r1", 3],
  ["w", "r2", undefined],
  ["x", "r1", undefined],
])("a version shown in %s of the record %s goes out as %s", (workspaceId, recordId, viewedVersion) => {
  // The extra title must not reach the surface, whose reference has to equal TRIP. The version 3
  // goes along when both workspace and record match the visit, as in the first row; otherwise
  // toEqual accepts viewedVersion as undefined or absent.
  const withExtraKey = { ...TRIP, title: "Rome" };
  navigation().record("w", "W", withExtraKey, "bookings");
  const shown = {
    workspaceId,
    reference: { ...TRIP, recordId },
    title: "",
    entity: "Trip",
    viewedVersion: 3,
  };
  useWorkspaceContext.getState().setRecord(shown);
  const surface = conversationSurface("w", "project");
  expect(surface).toEqual({
    workspaceId: "w",
    location: "visible",
    section: "record",
    reference: TRIP,
    tab: "bookings",
    viewedVersion,
  });
  expect(validConversationSurface(surface)).toBe(true);
});
