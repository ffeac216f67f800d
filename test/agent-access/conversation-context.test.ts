/*
 * Checks how a hint about what the user was looking at finds its way to a message, and what an
 * agent is told of a workspace. The first test drives `ConversationHints` through a clock that it
 * moves by hand. The others call the context builder through `context`, which fills in the bare
 * facts, so that a case states only what differs.
 */
import {
  buildWorkspaceConversationContext,
  type ConversationFacts,
} from "@main/agent-access/conversation-context";
import { ConversationHints } from "@main/agent-access/conversation-hints";
import { sha256 } from "@main/util/digest";
import type { ConversationSurface } from "@shared/content/workspace-conversation";
import { travelModel } from "@test/support/records/record-model";
import { recordReference } from "@test/support/records/records";
import { expect, it } from "vitest";

const surface = (section: string, fields: Partial<ConversationSurface> = {}): ConversationSurface => ({
  workspaceId: "w",
  location: "visible",
  section,
  ...fields,
});

it("ties what the user was looking at to the very message", () => {
  const clock = { now: 0 };
  const hints = new ConversationHints("w", () => clock.now);
  // `prepare` gets the text itself but `take` gets its digest, so both must come from exactly the
  // same characters.
  const take = (message: string) => hints.take(sha256(message))?.section;

  // Two hints for the same text come out in the order in which they went in.
  hints.prepare("Hi", surface("pages"));
  hints.prepare("Hi", surface("records"));
  const cancel = hints.prepare("Never sent", surface("files"));
  hints.prepare("Elsewhere", surface("pages", { workspaceId: "other" }));
  expect([take("Hi"), take("Hi"), take("Elsewhere")]).toEqual(["pages", "records", undefined]);
  cancel();
  expect(take("Never sent")).toBeUndefined();

  // The engine rewrote a message: nobody knows any more which hint belongs to which.
  hints.prepare("/plan", surface("pages"));
  // The unknown message is taken first, and that also drops the hint waiting for "/plan".
  expect([take("Make a plan"), take("/plan")]).toEqual([undefined, undefined]);

  // Of the messages 0 to 32, the second oldest must still be found.
  for (let message = 0; message < 33; message++) hints.prepare(`${message}`, surface("pages"));
  expect(take("1")).toBe("pages");
  clock.now = 600_000;
  // "2" is newer than "1", which was still there, so only its age of 600,000 can have ended it.
  expect(take("2")).toBeUndefined();
});

const context = (facts: Partial<ConversationFacts> = {}) =>
  buildWorkspaceConversationContext({
    workspaceId: "w",
    skillsAvailable: true,
    now: 0,
    timezone: "UTC",
    ...facts,
  });

it("describes the workspace without its content", () => {
  expect(context({ error: "offline" })).toMatchObject({
    observedAt: "1970-01-01T00:00:00.000Z",
    workspace: { desktopId: "w", name: null },
    records: { status: "offline" },
    blueprintVersion: { state: "unknown", label: "Version unknown" },
    skills: [{ id: "workspace-explanation" }],
  });

  // Only q19 and q39 are about trips. They must move ahead of q0, and 45 queries are more than the
  // list holds.
  const queries = Array.from({ length: 45 }, (_, index) => ({
    id: `q${index}`,
    label: "",
    entity: index % 20 === 19 ? "trip" : "place",
    contextEntity: null,
  }));
  const { records } = context({ model: travelModel({ queries }) });
  expect(records).toMatchObject({ queriesTruncated: true, travelOperations: false });
  // The check narrows the type; without queries it yields false, which fails the comparison.
  expect("queries" in records && records.queries.map(({ id }) => id).slice(0, 3)).toEqual([
    "q19",
    "q39",
    "q0",
  ]);
});

it("names a surface only where it can be seen", () => {
  // `facts` is spread last, so an explicit `model: undefined` takes the model away again.
  const seen = (fields: Partial<ConversationSurface>, facts: Partial<ConversationFacts> = {}) =>
    context({ model: travelModel(), surface: surface("records", fields), ...facts }).surface !== null;
  const reference = recordReference("trip", "t");
  expect(seen({ reference })).toBe(true);
  expect(seen({}, { model: undefined })).toBe(true);
  // Without a model a bare section still counts, but a reference can't be checked and the surface
  // is dropped.
  expect(seen({ reference }, { model: undefined })).toBe(false);
  expect(seen({ reference: { ...reference, authorityId: "other" } })).toBe(false);
  expect(seen({ reference: recordReference("invoice", "i") })).toBe(false);
  expect(seen({ workspaceId: "other" })).toBe(false);
});

it("offers travel procedures only to travel workspaces", () => {
  const offered = (facts: Partial<ConversationFacts>) => context(facts).skills.length;
  expect(offered({ model: travelModel({ travelOperations: 1 }) })).toBe(3);
  expect(offered({ model: travelModel() })).toBe(1);
  // Unavailable skills win over a workspace that would otherwise get three.
  expect(offered({ model: travelModel({ travelOperations: 1 }), skillsAvailable: false })).toBe(0);
});
