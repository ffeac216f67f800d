/*
 * Tests how a typed request becomes a place to go to. Views and pages are first turned into one
 * list of candidates; exactNavigation then matches plain commands against it, and
 * judgmentCandidates cuts it down to a short list for the service. The check of incoming requests
 * is tested by itself at the end.
 */
import {
  applicationDestinations,
  judgmentCandidates,
  pageDestinations,
} from "@main/assistant/navigation/destinations";
import {
  exactNavigation,
  type NavigationCandidate,
  validNavigationRequest,
} from "@shared/assistant/copilot-navigation";
import { contentPage } from "@test/support/content";
import { expect, test } from "vitest";

/**
 * The last part of the id is the role, by which a page can be asked for whatever its title is.
 */
const template = (role: string) => ({ kind: "template" as const, id: `builtin-travel/1/${role}` });

/**
 * Two pages share the itinerary role, so "open itinerary" finds both. "Papers" is found as
 * "booking files" through its role alone.
 */
const pages = [
  contentPage("trips", { title: "Trips" }),
  contentPage("peru", { title: "Peru", parentId: "trips" }),
  contentPage("peru-days", { title: "Day by day", parentId: "peru", source: template("itinerary") }),
  contentPage("rome-days", { title: "Rome days", parentId: "trips", source: template("itinerary") }),
  contentPage("files", { title: "Papers", source: template("booking-files") }),
];
const catalog = [...applicationDestinations(), ...pageDestinations("w", pages)];
const ids = (candidates: NavigationCandidate[]) => candidates.map(({ id }) => id);

// More than one id means that the words fit several places; an empty list means that the text is
// no plain command.
test.each([
  ["Open Settings!", ["view-settings"]],
  ["open the settings.", ["view-settings"]],
  ["please take me to my settings please", ["view-settings"]],
  ["  SHOW   me my agent runs??", ["view-mission-control"]],
  ["open tasks", ["view-mission-control"]],
  ["show me home", ["view-home"]],
  ["navigate to Trips / Peru / day by day", ["page-peru-days"]],
  ["open itinerary", ["page-peru-days", "page-rome-days"]],
  ["open booking files", ["page-files"]],
  // A space before the mark, a second article, and whatever mentions, negates or joins commands.
  ["open settings !", []],
  ["open the the settings", []],
  ["please don't open settings", []],
  ["open settings and the library", []],
  ["what does 'open settings' do?", []],
  ["settings", []],
  ["open", []],
])("%j opens %j", (text, expected) => {
  expect(ids(exactNavigation(text, catalog))).toEqual(expected);
});

test("a long run of marks costs no time", () => {
  const start = performance.now();
  // The final "a" keeps the marks from being at the end. A pattern for closing marks that starts
  // over at each of the 200,000 would take quadratic time.
  exactNavigation(`open ${"!".repeat(200_000)}a`, catalog);
  expect(performance.now() - start).toBeLessThan(1_000);
});

test("pages are named by what is visible above them, at most three deep, and loops end", () => {
  const named = pageDestinations("w", [
    contentPage("1", { title: "One" }),
    contentPage("2", { title: "Two", parentId: "1" }),
    contentPage("3", { title: "T".repeat(100), parentId: "2" }),
    contentPage("4", { title: "Four", parentId: "3" }),
    contentPage("5", { title: "Five", parentId: "4", revision: 7 }),
    contentPage("gone", { parentId: "1", fileState: "missing" }),
    contentPage("below", { parentId: "gone" }),
    contentPage("binned", { trashRootId: "binned" }),
    contentPage("a", { parentId: "b" }),
    contentPage("b", { parentId: "a" }),
  ]);
  // Page 5 has four pages above it and names the nearest three, so "One" is left out. A title of
  // 100 characters is whole on its own page but cut to 80 above others. Missing and binned pages
  // aren't listed, "below" starts anew under its missing parent, and the loop of "a" and "b" stops
  // before a page repeats.
  expect(named.map(({ label }) => label)).toEqual([
    "One",
    "One / Two",
    `One / Two / ${"T".repeat(100)}`,
    `One / Two / ${"T".repeat(80)} / Four`,
    `Two / ${"T".repeat(80)} / Four / Five`,
    "below",
    "b / a",
    "a / b",
  ]);
  expect(named[4]!.target).toEqual({ kind: "page", workspaceId: "w", pageId: "5", revision: 7 });
});

test("the service is offered the views, then the pages that share most words, as far as they fit", () => {
  const many = Array.from({ length: 300 }, (_, index) =>
    contentPage(`p${index}`, { title: `Page ${index}` }),
  );
  const offered = (text: string, among = many) =>
    ids(judgmentCandidates(text, [...applicationDestinations(), ...pageDestinations("w", among)]));
  const named = offered("the one about 250, and page 250 again");
  expect(named).toHaveLength(80);
  // The eight views come first. Page 250 shares two words with the text, the others only "page",
  // so it leads and they keep their order.
  expect(named.slice(7, 11)).toEqual(["view-diagnostics", "page-p250", "page-p0", "page-p1"]);
  expect(offered("go to it").slice(8, 10)).toEqual(["page-p0", "page-p1"]);
  const long = many.map((page) => ({ ...page, title: "ü".repeat(180) }));
  // Long titles use up the room before the limit of 80 is reached, so size counts as well as
  // number.
  expect(offered("go to it", long).length).toBeLessThan(30);
});

test("a malformed request is refused", () => {
  const request = {
    requestId: "r",
    text: "open home",
    workspaceId: null,
    sharing: true,
    back: null,
    current: { kind: "view", view: "home" },
  };
  const page = { kind: "page", workspaceId: "w", pageId: "p", revision: 1 };
  // A field that isn't known does no harm.
  expect(validNavigationRequest({ ...request, back: page, more: 1 })).toBe(true);
  // A workspaceId that is absent is refused, while null is a valid value.
  const { workspaceId: _, ...withoutWorkspace } = request;
  // Apart from the array, each case changes one field of the valid request, so a refusal has one
  // cause.
  for (const wrong of [
    withoutWorkspace,
    [request],
    { ...request, text: " \n" },
    { ...request, text: "x".repeat(8_001) },
    { ...request, sharing: "true" },
    { ...request, workspaceId: "a/b" },
    { ...request, requestId: "r".repeat(121) },
    { ...request, requestId: "r\n" },
    { ...request, back: { ...page, revision: 0 } },
    { ...request, current: { kind: "view", view: "chat" } },
  ])
    expect(validNavigationRequest(wrong), JSON.stringify(wrong).slice(0, 200)).toBe(false);
});
