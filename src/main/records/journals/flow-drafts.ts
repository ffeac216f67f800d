/*
 * Keeps the drafts of creation flows in one opened folder, where a flow's files share its request
 * id and the kind of file tells its stage. Submission outranks drafting: an outbox or a finished
 * mark stops both saving and moving, and a draft with a listed outbox is reported as pending
 * alone. Nothing here takes a lock, so the checks hold only while callers change the folder in
 * turn.
 */
import { moveIntoPlace } from "@main/storage/move-into-place";
import type { CreationFlowState } from "@shared/records/pending-writes";
import { type FlowDraft, validCreateFlowInput, validFlowDraft } from "@shared/records/zol-create-flow";
import { canonicalChange } from "@shared/util/canonical";
import { ensure } from "../zol-read-error";
import type { FlowFolder } from "./flow-folder";

const MAX_DRAFTS = 30;

const newestFirst = (drafts: FlowDraft[]) =>
  drafts.filter(validFlowDraft).sort((left, right) => right.updatedAt - left.updatedAt);

export async function readFlows({
  drafts,
  deleted,
  outboxes,
}: FlowFolder): Promise<Omit<CreationFlowState, "scope">> {
  // Outboxes are listed before drafts. In the other order, a flow that finished in between would
  // still show its removed draft.
  const submitted = (await outboxes.list()).filter(({ input }) => validCreateFlowInput(input));
  const submittedIds = new Set(submitted.map(({ input }) => input.requestId));
  const active = newestFirst(await drafts.list());
  return {
    drafts: active.filter(({ input }) => !submittedIds.has(input.requestId)),
    deleted: newestFirst(await deleted.list()),
    pending: submitted.map(({ input, references }) => ({ input, saved: references !== undefined })),
  };
}

/**
 * The outbox comes first because the finished mark is written before the outbox goes, so a flow
 * finishing between the two checks is still noticed.
 */
const isSubmitted = async ({ outboxes, finished }: FlowFolder, requestId: string) =>
  (await outboxes.exists(requestId)) || (await finished.exists(requestId));

/** A late autosave brings nothing back that was submitted, finished or deleted. */
export async function storeDraft(folder: FlowFolder, draft: FlowDraft): Promise<void> {
  const { drafts, deleted } = folder;
  const { requestId } = draft.input;
  if ((await isSubmitted(folder, requestId)) || (await deleted.exists(requestId))) return;
  // With 30 drafts stored, a 31st is refused, but each of the 30 can still be saved.
  ensure((await drafts.exists(requestId)) || (await drafts.count()) < MAX_DRAFTS, "storage");
  await drafts.write(requestId, draft);
}

/** Deletes the draft or takes it back, provided that it is still the given one. A repeated call changes nothing. */
export async function moveDraft(folder: FlowFolder, draft: FlowDraft, isDeleted: boolean): Promise<void> {
  const { drafts, deleted } = folder;
  const { requestId } = draft.input;
  ensure(!(await isSubmitted(folder, requestId)), "conflict");
  const [source, target] = isDeleted ? [drafts, deleted] : [deleted, drafts];
  const from = await source.read(requestId);
  const to = await target.read(requestId);
  // After a completed move only the target is left, so a repeated call is compared with that and
  // then returns.
  ensure(canonicalChange(from ?? to) === canonicalChange(draft), "conflict");
  if (!from) return;
  ensure(!to, "conflict");
  ensure(isDeleted || (await drafts.count()) < MAX_DRAFTS, "storage");
  await moveIntoPlace(source.pathOf(requestId), target.pathOf(requestId));
}
