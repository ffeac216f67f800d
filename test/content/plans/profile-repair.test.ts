/*
 * Checks how a person's page from the built-in template takes on the form that a blueprint
 * describes. createProfile makes such a page and hands out adopt, which tries the change and tells
 * whether it happened. The first test follows the new form into the page, its file and the saved
 * views. The second uses the page in four ways, and after each one adopt must decline.
 */
import type { ContentPage } from "@shared/content/types";
import type { ZolModel } from "@shared/records/zol-model";
import { createPage, createStore } from "@test/support/content-store";
import { workspaceBlueprint } from "@test/support/records/blueprint";
import { travelModel } from "@test/support/records/record-model";
import { recordReference, tripRecord } from "@test/support/records/records";
import { expect, test } from "vitest";

const person = tripRecord({
  reference: recordReference("traveler", "1"),
  title: "Ada",
  references: {},
  values: {},
});

function blueprintModel(): ZolModel {
  const effective = workspaceBlueprint();
  // The expected text comes from this section: the heading "Story" and the prompt "Who?" become
  // "## Story", a blank line and "> Who?".
  effective.pageTemplates.traveler = {
    label: "Person",
    autoCreate: false,
    sections: [{ heading: "Story", prompt: "Who?" }],
    views: [{ queryId: "traveler:related:trips", columns: ["involvement"], layout: "cards" }],
    children: [],
  };
  const blueprint = {
    key: "b",
    version: "1",
    label: "B",
    digest: "d",
    revision: "1",
    status: "ready",
    effective,
  };
  return travelModel({ blueprint } as Partial<ZolModel>);
}

/** The page of a person as the built-in template made it. */
function createProfile() {
  const opened = createStore("travel");
  const { run, page, store } = opened;
  const template = { title: "Ada", clientId: null, fullTrip: false } as const;
  run({ type: "apply-travel-template", id: "p", template: "person", parentId: "home-people", ...template });
  // Creation gives revision 1 and binding makes it 2. Adoption therefore ends at 3, and the save
  // in the second test expects 2.
  run({ type: "bind-record", id: "p", expectedRevision: 1, reference: person.reference });
  return {
    ...opened,
    // A function, so that a test can use the page first. The before page, in contrast, is read
    // right here, after the binding.
    adopt: () => store.adoptPristineProfileBlueprint(blueprintModel(), person),
    before: page("p"),
  };
}

test("an untouched profile takes the blueprint's form, once", () => {
  const { store, adopt, page, before, file } = createProfile();
  expect(adopt()).toBe(true);
  expect(page("p")).toMatchObject({
    title: "Ada",
    parentId: before.parentId,
    tags: before.tags,
    revision: 3,
    body: "## Story\n\n> Who?",
    queryViews: [{ id: "p-v0" }],
    fileState: "ready",
  });
  expect(JSON.parse(file("pages/p/page.json")).body).toBe("## Story\n\n> Who?");
  expect(store.snapshot().savedViews.map(({ id }) => id)).toEqual(["p-v0"]);
  expect(adopt()).toBe(false);
});

test("a profile that somebody used stays as it is", () => {
  const uses: ((profile: ReturnType<typeof createProfile>) => void)[] = [
    ({ run, before }) => {
      // Title, blocks and document go back as they were; the added word in the body is the whole
      // difference.
      const { title, blocks, document } = before;
      run({
        type: "save-page",
        id: "p",
        expectedRevision: 2,
        title,
        blocks,
        document,
        body: `${before.body} Mine`,
      });
    },
    ({ run }) => run(createPage("below", { parentId: "p" })),
    ({ editOutside }) => editOutside("pages/p/page.json", "{}"),
    ({ run, store }) => {
      const workspaceId = store.snapshot().contentWorkspaceId;
      const target = {
        authority: "workspace-content",
        workspaceId,
        itemId: "p",
        targetKind: "block",
        blockId: "p-h0",
      };
      // The link sits on another page and points at a block inside "p". The profile isn't edited
      // at all, yet being linked to counts as use.
      const content = [{ type: "reference", props: { ...target, revision: 0, label: "", view: "inline" } }];
      const document = [
        { id: "b", type: "paragraph", props: {}, content, children: [] },
      ] as ContentPage["document"];
      run(createPage("linking", { document }));
    },
  ];
  for (const use of uses) {
    // A new profile for each use, or the first use would already explain the later refusals.
    const profile = createProfile();
    use(profile);
    // Read after the use, since a use may raise the revision itself; what must not change is the
    // revision from here on.
    const { revision } = profile.page("p");
    expect(profile.adopt()).toBe(false);
    expect(profile.page("p").revision).toBe(revision);
  }
});
