import { addedItem, itemFromLibrary, type LibraryContent, presetTarget } from "@renderer/library/plan-item";
import { referenceToRecord } from "@shared/records/record-reference";
import type { LibraryProfile, LibraryQuery } from "@shared/records/travel-library";
import type { ZolModel } from "@shared/records/zol-model";
import type { TripOperationState } from "@shared/records/zol-operations";
import { libraryKnowledge, libraryProfile } from "@test/support/records/travel-library";
import { expect, test } from "vitest";

const home = { authorityId: "a", workspaceId: "w" };
const trip = referenceToRecord(home, "trip", "peru");
const library: LibraryQuery = {
  reference: referenceToRecord(home, "place", "cusco"),
  target: { trip, legId: "lima" },
  query: { kind: "venue", id: "m-1" },
};
const options = ["lodging", "dining", "experience"].map((key) => ({ key, label: key }));
const modelWith = (kinds: typeof options) =>
  ({
    ...home,
    modelDigest: "digest",
    entities: [{ key: "trip" }, { key: "place" }, { key: "trip_item", fields: { kind: { options: kinds } } }],
  }) as unknown as ZolModel;
const model = modelWith(options);

const stateWith = (route: object[] | undefined, orders: object[] = []) =>
  ({
    observed: { route },
    data: { orders },
  }) as unknown as TripOperationState;
const contentOf = (profile: Partial<LibraryProfile>) =>
  ({ ...libraryKnowledge().content, profile: libraryProfile(profile) }) as LibraryContent;
const leg = (id: string, destination: string) => ({ id, label: id, destination });

test("the form begins with what the library tells of the item", () => {
  const begin = (profile: Partial<LibraryProfile>, from = model) =>
    itemFromLibrary({ state: stateWith([]), model: from, library, content: contentOf(profile) });
  expect(begin({ name: "x".repeat(300) }).name).toHaveLength(200);
  const kinds = [
    begin({ category: "hotel" }),
    begin({ category: "restaurant" }),
    begin({ category: "constructor" }),
    begin({ kind: "experience", category: "hotel" }),
    // The form can't show a kind that the workspace doesn't have, so it mustn't send it.
    begin({ category: "hotel" }, modelWith(options.slice(1))),
  ];
  expect(kinds.map(({ kind }) => kind)).toEqual(["lodging", "dining", "experience", "experience", "dining"]);
});

test("the leg is the one that the library was opened for, or the only one at the place", () => {
  const legOf = (route: object[] | undefined, preset?: string) =>
    itemFromLibrary({ state: stateWith(route), model, library, content: contentOf({}) }, preset).legId;
  const route = [leg("lima", "lima"), leg("cusco", "cusco")];
  expect([
    legOf(route, "lima"),
    legOf(route, "gone"),
    legOf(route),
    legOf([...route, leg("again", "cusco")]),
    legOf(undefined, "lima"),
  ]).toEqual(["lima", "cusco", "cusco", "", ""]);

  const withTrip = (reference: typeof trip) =>
    presetTarget({ ...library, target: { trip: reference, legId: "" } }, model);
  expect(withTrip(trip)).toBeDefined();
  expect(withTrip({ ...trip, workspaceId: "other" })).toBeUndefined();
  expect(withTrip({ ...trip, entity: "place" })).toBeUndefined();
});

test("the item joins the open draft, or the one that it opens", () => {
  const content = contentOf({ category: "hotel" });
  const add = (orders: object[], kind: string) => {
    const planned = { state: stateWith([], orders), model, library, content };
    const item = { ...itemFromLibrary(planned), kind, endDate: "2027-02-03" };
    return addedItem(item, planned, "Plan from the shared library");
  };
  const order = { status: "reviewed", reason: "More sea", workStart: "2027-01-02", workEnd: null };
  expect(add([{ ...order, status: "approved", reason: "Old" }, order], "dining")).toMatchObject({
    endDate: "",
    reason: "More sea",
    workStart: "2027-01-02",
    workEnd: "",
  });
  expect(add([], "lodging")).toMatchObject({
    endDate: "2027-02-03",
    reason: "Plan from the shared library",
    workStart: "",
    library: { anchor: library.reference, sourceWorkspaceId: "shared", kind: "venue", id: "m-1" },
  });
});
