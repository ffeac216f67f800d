/*
 * Checks that creating a notebook document can be repeated without making it twice. A failed
 * answer leaves open whether the request arrived, so the next attempt must send an identical
 * request. A successful answer ends that attempt, and the following call asks for something new.
 */
import { createDocument, type NewDocument } from "@renderer/record-pages/notebook/create-document";
import { t } from "@shared/i18n/translate";
import { contentPage, contentSnapshot } from "@test/support/content";
import { recordReference } from "@test/support/records/records";
import { expect, test, vi } from "vitest";

test("what is asked for again after a lost answer is the same page, and after an answer another one", async () => {
  const root = contentPage("trip", { recordBinding: recordReference("trip", "kyoto") });
  const snapshot = contentSnapshot({ pages: [root] });
  const sent: unknown[] = [];
  let isLost = true;
  const answer = async (request: unknown) => {
    sent.push(request);
    return isLost ? { ok: false, error: "offline" } : { ok: true, value: "draft" };
  };
  // Notes and templates go out as content commands, proposals through the trip draft call. Both
  // end in the same list, so one loop can compare them.
  vi.stubGlobal("oruDesktop", {
    content: { command: (_id: string, command: unknown) => answer(command) },
    zol: {
      operationRead: async () => ({ ok: true, value: { kind: "trip", revision: "7" } }),
      draftTripProposal: (_id: string, request: unknown) => answer(request),
    },
  });
  const documents: NewDocument[] = [
    { kind: "note" },
    { kind: "template", template: "decisions" },
    { kind: "proposal" },
  ];
  for (const document of documents) {
    const create = () => createDocument(snapshot, root, document, t);
    sent.length = 0;
    isLost = true;
    expect(await create()).toHaveProperty("error");
    isLost = false;
    expect(await create()).toHaveProperty("pageId");
    await create();
    // Request 0 was lost, 1 repeats it and is answered, and 2 starts afresh.
    expect(sent[1]).toEqual(sent[0]);
    expect(sent[2]).not.toEqual(sent[0]);

    // It had arrived, and went to Trash.
    isLost = true;
    await create();
    const trashed = contentPage("made", { trashRootId: "made" });
    await createDocument({ ...snapshot, pages: [root, trashed] }, root, document, t);
    // Request 3 was lost too, but its page now lies in the trash. Repeating it would point at that
    // trashed page, so request 4 must differ.
    expect(sent[4]).not.toEqual(sent[3]);
  }
});
