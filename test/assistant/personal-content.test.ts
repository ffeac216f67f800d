/*
 * Checks that a sentence from the user's personal diary stays off the hosted service while the
 * assistant goes on working with it. Scripted turns read the diary and then try to change a trip,
 * propose changes and draft a mail, each carrying the sentence; the service's log shows what
 * reached it. The order matters: reading the diary marks the conversation, and the later turns
 * depend on that until it is cleared. The user's own prepare call is what finally sends the
 * proposal.
 */
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import { askedAssistant } from "@test/stand-ins/engine/assistant-prompt";
import { createPage } from "@test/support/content-store";
import type { Step } from "@test/support/engine-script";
import { signIn } from "@test/support/hosted-connection";
import { startHostedService } from "@test/support/hosted-service";
import { expect, it } from "vitest";
import { openCopilot } from "./open-copilot";

const SECRET = "The surgery is on Friday.";

/**
 * Scripts name a tool without its "workspace_" prefix, which is added here.
 */
const use = (name: string, args: Record<string, unknown>): Step => ({
  tool: { name: `workspace_${name}`, args },
});

it("sends nothing that was drafted with something personal in mind before the user has seen it", async () => {
  const service = await startHostedService();
  const trip = service.reference("trip", "trip-japan");
  const client = service.reference("client", "client-rivera");
  const change = { kind: "record", id: "a", action: "update", reference: client, values: { notes: SECRET } };
  const page = { kind: "page", id: "b", action: "create", pageId: "copy", title: "Copy", body: SECRET };
  const group = { id: "g", title: "Notes", dependsOn: [], changes: [change, page] };
  const { ask, bridge, context, workspace } = await openCopilot({
    turns: [
      {
        match: askedAssistant("diary"),
        steps: [use("content", { id: "diary", visibility: "personal" }), { say: "{{result.body}}" }],
      },
      {
        match: askedAssistant("train"),
        steps: [
          use("view", { view: { kind: "trip", reference: trip } }),
          use("trip_plan", {
            action: "remove-item",
            requestId: "no-train",
            reference: trip,
            modelDigest: "{{result.modelDigest}}",
            revision: "{{result.revision}}",
            values: { itemId: "item-train", reason: SECRET, workStart: null, workEnd: null },
          }),
          { say: "{{result}}" },
        ],
      },
      {
        match: askedAssistant("notes"),
        steps: [use("propose_changes", { title: "Notes", groups: [group] }), { say: "{{result.status}}" }],
      },
      {
        match: askedAssistant("mail"),
        steps: [
          use("comms_draft", { recipients: [], subject: "Friday", body: SECRET, sources: [] }),
          { say: "{{result.status}}" },
        ],
      },
      { match: askedAssistant("drafts"), steps: [use("comms_drafts", {}), { say: "{{result}}" }] },
    ],
  });
  // The reply is the last message of the snapshot that ask returns.
  const answer = async (question: string) => (await ask(question)).messages.at(-1)?.text;
  await signIn(context.workspaceContent.hosted, service, workspace.id);
  await bridge.content.command(
    PERSONAL_CONTENT_WORKSPACE_ID,
    createPage("diary", { title: "Diary", body: SECRET }),
  );
  // Taken after signing in and creating the diary, so that leaks looks only at what the
  // assistant's turns and the later calls send.
  const written = (await service.log()).length;
  const leaks = async () => {
    const log = await service.log(written);
    return log.filter(({ body }) => JSON.stringify(body).includes(SECRET)).map(({ path }) => path);
  };

  // This has to come first, as it brings the personal text into the conversation. The change to
  // the trip is then refused, the proposal stays "unsent" and the mail remains a draft.
  expect(await answer("What does my diary say?")).toContain(SECRET);
  expect(await answer("Drop the train")).toMatch("personal-content");
  expect(await answer("Add it to the notes")).toBe("unsent");
  expect(await answer("Write a mail about it")).toBe("draft");
  expect(await leaks()).toEqual([]);

  const listed = await bridge.changes.list(workspace.id);
  const [proposal] = listed.ok ? listed.value : [];
  // The user can see the full proposal, secret included, although the service has none of it.
  expect(proposal?.groups[0]?.diffs).toMatchObject([
    { label: "Rivera family", before: { city: "Lisbon" }, after: { city: "Lisbon", notes: SECRET } },
    { label: "Copy", before: null, after: { body: SECRET } },
  ]);
  const { id, revision, title, digest } = proposal!;
  const approval = { id, revision, digest, groups: ["g"] };
  // Unsent changes can't be applied, even with the right revision and digest.
  expect(await bridge.changes.apply(workspace.id, approval)).toEqual({ ok: false, error: "conflict" });
  const input = { title, groups: [group as never], proposalId: id, expectedRevision: revision };
  expect(await bridge.changes.prepare(workspace.id, input)).toMatchObject({ value: { status: "drafted" } });
  // Preparing the same proposal sends it. This also proves that leaks does find the sentence once
  // it is there.
  expect(await leaks()).not.toEqual([]);

  await bridge.copilot.clear();
  // With the conversation cleared, the same request reaches review. Reading the drafts brings the
  // secret back through the mail written earlier, and the request is refused again.
  expect(await answer("Drop the train")).toMatch("requiresReview");
  expect(await answer("Read my drafts")).toContain(SECRET);
  expect(await answer("Drop the train")).toMatch("personal-content");
});
