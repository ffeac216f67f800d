import type { ProposedChange } from "@shared/changes/change-proposals";
import { createPage } from "@test/support/content-store";
import { expect, it } from "vitest";
import { approvalOf, createReview, newClient, newPage } from "./review";

type Review = Awaited<ReturnType<typeof createReview>>;

/** Has the changes approved and applied; answers the proposal's id. */
async function applied({ changes, draft }: Review, ...groups: ProposedChange[][]): Promise<string> {
  const proposal = await changes.apply("ws", approvalOf(await draft(...groups)));
  expect(proposal.status).toBe("applied");
  return proposal.id;
}

/** What the user sees of the pages, in their order. */
const shown = ({ content }: Review) =>
  content.store
    .snapshot()
    .pages.filter(({ trashRootId }) => !trashRootId)
    .map(({ id, parentId, title, body, document, recordBinding }) => ({
      id,
      parentId,
      title,
      body,
      document,
      recordBinding: recordBinding ?? null,
    }));

it("takes everything back once the user approves that too", async () => {
  const review = await createReview();
  const { changes, content, service, row } = review;
  const rivera = service.reference("client", "client-rivera");
  const link = service.reference("client_person", "link-ana");
  const place = service.reference("place", "place-spare");
  await service.record("place", "place-spare", { name: "Spare" });
  for (const id of ["a", "b", "c", "d"]) content.run(createPage(id, { body: id }));
  content.run(createPage("inside", { parentId: "d" }));
  const before = shown(review);

  const id = await applied(
    review,
    [
      newClient("client", "Moreau"),
      {
        kind: "record",
        id: "city",
        action: "update",
        reference: rivera,
        values: { city: "Porto", email: null },
      },
      { kind: "record", id: "link", action: "archive", reference: link },
      { kind: "record", id: "place", action: "archive", reference: place },
      newPage("moreau", { recordFrom: "client" }),
      newPage("notes", { parentId: "moreau" }),
    ],
    [
      { kind: "page", id: "bind", action: "bind", pageId: "a", reference: rivera },
      { kind: "page", id: "move", action: "move", pageId: "a", parentId: "c" },
      { kind: "page", id: "write", action: "update", pageId: "a", body: "new" },
      { kind: "page", id: "trash", action: "trash", pageId: "d" },
    ],
  );
  const client = content.page("moreau").recordBinding!;
  expect(content.page("inside").trashRootId).toBe("d");

  const undo = await changes.revert("ws", id);
  expect(undo).toMatchObject({ title: "Undo: Proposal", status: "drafted", reverts: id });
  expect((await row(rivera))?.values.city).toBe("Porto");
  expect(await changes.apply("ws", approvalOf(undo))).toMatchObject({ status: "applied" });

  expect(shown(review)).toEqual(before);
  expect((await row(rivera))?.values).toMatchObject({ city: "Lisbon", email: "rivera@example.com" });
  expect((await row(link))?.values.relationship_state).toBe("active");
  expect((await row(place))?.archived).toBeFalsy();
  expect((await row(client))?.archived).toBe(true);

  // An undo can be undone.
  const again = await changes.revert("ws", undo.id);
  await changes.apply("ws", approvalOf(again));
  expect(content.page("a")).toMatchObject({ body: "new", parentId: "c", recordBinding: rivera });
  expect((await row(client))?.archived).toBe(false);
});

it("takes back only what nobody has changed since", async () => {
  const review = await createReview();
  const { changes, content, service } = review;
  const rivera = service.reference("client", "client-rivera");
  content.run(createPage("a"));
  const city = await applied(review, [
    { kind: "record", id: "city", action: "update", reference: rivera, values: { city: "Porto" } },
  ]);
  const body = await applied(review, [
    { kind: "page", id: "write", action: "update", pageId: "a", body: "new" },
  ]);
  const page = await applied(review, [newPage("b")]);
  const save = (id: string, fields: object) => {
    const { revision, title, body, blocks, document } = content.page(id);
    const command = {
      type: "save-page",
      id,
      expectedRevision: revision,
      title,
      body,
      blocks,
      document,
    } as const;
    content.run({ ...command, ...fields });
  };

  // Another field and another part of the page are nobody's business here.
  await service.record("client", "client-rivera", { phone: "1" });
  save("a", { title: "Renamed" });
  await expect(changes.revert("ws", city)).resolves.toMatchObject({ status: "drafted" });
  await expect(changes.revert("ws", body)).resolves.toMatchObject({ status: "drafted" });

  await service.record("client", "client-rivera", { city: "Faro" });
  save("a", { body: "newer" });
  save("b", { body: "mine" });
  for (const id of [city, body, page]) {
    await expect(changes.revert("ws", id)).rejects.toMatchObject({ message: "conflict" });
  }
  const untouched = await review.draft([newPage("c")]);
  await expect(changes.revert("ws", untouched.id)).rejects.toMatchObject({ message: "no-changes" });
});

it("takes back every change to what was also archived, trashed or moved", async () => {
  const review = await createReview();
  const { changes, content, service, row } = review;
  const place = service.reference("place", "place-spare");
  const link = service.reference("client_person", "link-ana");
  await service.record("place", "place-spare", { name: "Spare" });
  const { notes } = (await row(link))!.values;
  for (const id of ["a", "b", "c", "d", "box"]) content.run(createPage(id, { body: id }));
  const before = shown(review);
  const move = (pageId: string, parentId: string | null) =>
    ({ kind: "page", id: `move-${pageId}`, action: "move", pageId, parentId }) as const;

  const id = await applied(review, [
    { kind: "record", id: "name", action: "update", reference: place, values: { name: "Gone" } },
    { kind: "record", id: "place", action: "archive", reference: place },
    { kind: "record", id: "note", action: "update", reference: link, values: { notes: "Left" } },
    { kind: "record", id: "link", action: "archive", reference: link },
    // Each leaves its place before the one that it stood in front of comes back.
    move("c", "box"),
    move("b", "box"),
    move("a", "box"),
    { kind: "page", id: "write", action: "update", pageId: "d", title: "Old", body: "old" },
    { kind: "page", id: "trash", action: "trash", pageId: "d" },
  ]);

  const undo = await changes.revert("ws", id);
  expect(await changes.apply("ws", approvalOf(undo))).toMatchObject({ status: "applied" });
  expect(shown(review)).toEqual(before);
  expect(await row(place)).toMatchObject({ archived: false, values: { name: "Spare" } });
  expect((await row(link))?.values).toMatchObject({ relationship_state: "active", notes });

  const again = await changes.revert("ws", undo.id);
  expect(await changes.apply("ws", approvalOf(again))).toMatchObject({ status: "applied" });
  expect(content.page("d")).toMatchObject({ title: "Old", body: "old", trashRootId: "d" });
  expect(await row(place)).toMatchObject({ archived: true, values: { name: "Gone" } });
  expect((await row(link))?.values).toMatchObject({ relationship_state: "removed", notes: "Left" });
});
