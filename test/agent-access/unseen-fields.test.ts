/*
 * Follows one proposal from draft to applied change, with a marker string planted in ids and
 * surplus fields, and checks that the marker is absent from the service's log. `propose` returns
 * the draft, whose groups and revision feed `prepare`; the revision and digest from that step then
 * form the approval that `apply` takes. Two injected faults interrupt the apply, so repeated
 * requests are covered by the log check too.
 */
import type { ChangeProposal } from "@shared/changes/change-proposals";
import { onLiveData } from "@shared/changes/remaining-groups";
import {
  type ContentReference,
  referenceURL,
  zolContentReference,
} from "@shared/content/workspace-references";
import { expect, it } from "vitest";
import { send } from "./open-bridge";
import { openDrafts } from "./open-drafts";

/**
 * One distinctive string for every planted field, so a single search of the log covers them
 * together.
 */
const SECRET = "iban_1234";
const text = (words: string, styles = {}) => ({ type: "text", text: words, styles });

it("tells a service nothing by what the user can't see in a proposal", async () => {
  const { bridge, changes, registry, service } = await openDrafts();
  const granted = await bridge.grant("Office", undefined, () => true);
  const client = service.reference("client", "client-rivera");
  // Page links must name this content workspace; the first proposal below puts another id here and
  // gets "missing".
  const { contentWorkspaceId } = await (await registry.store("Office")).snapshot();
  const link = (target: object) => ({
    type: "reference",
    props: { ...target, label: "Here", view: "inline" },
  });
  const toRecord = zolContentReference(client);
  // Points at a page that doesn't exist yet: change "c" below creates it under this very id, so
  // the link has to be resolved within the proposal.
  const toPage = {
    authority: "workspace-content",
    workspaceId: contentWorkspaceId,
    itemId: `page-${SECRET}`,
    targetKind: "page",
    blockId: "",
    revision: 0,
  };
  const propose = async (...links: object[]) => {
    // Three runs that read as one word: an empty bold run and an explicit `bold: false` make no
    // visible difference, and the stored page must hold a single plain "Hello".
    const parts = [text("He"), text("", { bold: true }), text("llo", { bold: false })];
    const content = [...links.map(link), ...parts];
    const document = [{ id: SECRET, type: "paragraph", props: {}, content, children: [] }];
    // The marker also sits where the action has no need of it: a `reference` on a create and an
    // `entity` on an update. Page "c" is bound to the client created by the first change through
    // `recordFrom`, so that record must be made before the page. Page "d" carries the same links
    // as Markdown.
    const list = [
      {
        kind: "record",
        id: `a-${SECRET}`,
        action: "create",
        entity: "client",
        values: { name: "Moreau", [SECRET]: null },
        reference: SECRET,
      },
      {
        kind: "record",
        id: "b",
        action: "update",
        reference: client,
        values: { city: "Porto" },
        entity: SECRET,
      },
      {
        kind: "page",
        id: "c",
        action: "create",
        pageId: toPage.itemId,
        title: "New",
        document,
        recordFrom: `a-${SECRET}`,
      },
      {
        kind: "page",
        id: "d",
        action: "create",
        title: "Text",
        body: links.map((target) => `[Here](${referenceURL(target as ContentReference)})`).join(""),
      },
    ];
    const input = { title: "A page", groups: [{ id: SECRET, title: "", dependsOn: [], changes: list }] };
    return (await send(granted, { body: { operation: "proposal", input } })).body;
  };

  // Both calls are refused before a draft exists: an unknown content workspace is "missing", a
  // wrong record authority "invalid".
  expect(await propose({ ...toPage, workspaceId: SECRET })).toEqual({ error: "missing" });
  expect(await propose({ ...toRecord, authorityId: SECRET })).toMatchObject({ error: "invalid" });
  const drafted: ChangeProposal = await propose(toRecord, toPage);
  const { id, title, revision } = drafted;
  const groups = onLiveData(drafted.groups);
  const ready = await changes.prepare("Office", {
    title,
    groups,
    proposalId: id,
    expectedRevision: revision,
  });
  // The digest and revision come from the prepared result, not the draft. The group's id is the
  // marker itself, so approving it passes the marker along as well.
  const approval = { id, revision: ready.revision, digest: ready.digest, groups: [SECRET] };
  // The connection drops once before and once after the request takes effect, and both leave the
  // proposal partly applied. The last argument is false on the first attempt and true on the
  // repeats.
  for (const mode of ["drop-before", "drop-after"] as const) {
    await service.fault({ path: "/api/v1/oru/content/agency/rpc/applyChanges", mode });
    const stopped = await changes.apply("Office", approval, mode === "drop-after");
    expect(stopped).toMatchObject({ status: "partially-applied" });
  }
  expect(await changes.apply("Office", approval, true)).toMatchObject({ status: "applied" });

  const { pages } = await (await registry.store("Office")).snapshot();
  const page = pages.find((each) => each.title === "New");
  expect(page?.recordBinding).toMatchObject({ entity: "client" });
  // After applying, the link must carry the page's stored id in place of the proposed one.
  const links = [link(toRecord), link({ ...toPage, itemId: page?.id })];
  expect(page?.document?.[0]?.content).toEqual([...links, text("Hello")]);
  expect(pages.find(({ title }) => title === "Text")?.document?.[0]?.content).toEqual(links);
  // Read last, so that the log includes the interrupted attempts and the final apply.
  expect(JSON.stringify(await service.log())).not.toContain(SECRET);
});
