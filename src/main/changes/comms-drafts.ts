import { randomUUID } from "node:crypto";
import { type CommsDraft, validCommsApproval, validCommsInput } from "@shared/changes/comms-drafts";
import { type ContentReference, zolRecordReference } from "@shared/content/workspace-references";
import { insist } from "./change-error";
import { keepRevision, listChanges, writeChange } from "./change-files";
import { type ChangeScope, type ChangeServices, takeChangeScope } from "./change-scope";

async function draftsOf(scope: ChangeScope): Promise<CommsDraft[]> {
  const drafts = (await listChanges(scope, "comms")) as CommsDraft[];
  return drafts
    .filter(
      ({ workspaceId, contentAuthority }) =>
        workspaceId === scope.workspaceId && contentAuthority === scope.contentAuthority,
    )
    .sort((left, right) => right.updatedAt - left.updatedAt);
}

async function findDraft(scope: ChangeScope, id: string): Promise<CommsDraft> {
  const draft = (await draftsOf(scope)).find((each) => each.id === id);
  insist(draft, "missing");
  return draft;
}

/** Newest first. */
export async function listComms(services: ChangeServices, workspaceId: string): Promise<CommsDraft[]> {
  return draftsOf(await takeChangeScope(services, workspaceId));
}

/** Where a line may break, and which way a text runs. A review could only spell them out, and the client would get that. */
const UNSEEN_MARKS = /[\p{Bidi_Control}\u{ad}\u{200b}\u{2060}\u{feff}]/gu;

const withoutMarks = (text: string) => text.replace(UNSEEN_MARKS, "");

/** What the message cites must exist, and belong to this workspace. */
async function checkSource({ records }: ChangeServices, scope: ChangeScope, source: ContentReference) {
  if (source.authority === "zol") await records.record(scope.workspaceId, zolRecordReference(source));
  else insist(source.workspaceId === scope.contentAuthority, "scope-changed");
}

/** What the user has edited or found ready is theirs. */
const isUsers = ({ status, savedBy }: CommsDraft): boolean => status === "ready" || savedBy !== "assistant";

/** The assistant never replaces a message of the user's: her text becomes a draft of its own. */
export async function saveComms(
  services: ChangeServices,
  workspaceId: string,
  input: unknown,
  savedBy?: "assistant",
  isPrivate = false,
): Promise<CommsDraft> {
  insist(validCommsInput(input), "invalid");
  const { id, expectedRevision, sources } = input;
  const scope = await takeChangeScope(services, workspaceId);
  for (const source of sources) await checkSource(services, scope, source);
  await scope.ensureSame();

  const named = id === undefined ? null : await findDraft(scope, id);
  insist(!named || named.revision === expectedRevision, "conflict");
  const old = named && savedBy && isUsers(named) ? null : named;
  const draft: CommsDraft = {
    version: 1,
    id: old?.id ?? randomUUID(),
    workspaceId,
    contentAuthority: scope.contentAuthority,
    revision: (old?.revision ?? 0) + 1,
    recipients: input.recipients.map(withoutMarks),
    subject: withoutMarks(input.subject),
    body: withoutMarks(input.body),
    sources,
    status: "draft",
    updatedAt: Date.now(),
    ...(savedBy && { savedBy }),
    ...((isPrivate || named?.personal) && { personal: true }),
  };
  if (old) await keepRevision(scope, old);
  await writeChange(services, scope, "comms", draft);
  return draft;
}

/** Records that the user approved the text. */
export async function readyComms(
  services: ChangeServices,
  workspaceId: string,
  input: unknown,
): Promise<CommsDraft> {
  insist(validCommsApproval(input), "invalid");
  const scope = await takeChangeScope(services, workspaceId);
  const draft = await findDraft(scope, input.id);
  const { revision, status, recipients, body } = draft;
  const isComplete = recipients.length > 0 && body.trim() !== "";
  insist(revision === input.revision && status === "draft" && isComplete, "conflict");
  const now = Date.now();
  const ready: CommsDraft = {
    ...draft,
    status: "ready",
    updatedAt: now,
    ready: { revision, at: now, actor: "local-desktop-user" },
  };
  await writeChange(services, scope, "comms", ready);
  return ready;
}
