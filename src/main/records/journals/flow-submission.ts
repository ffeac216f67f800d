/*
 * Carries a submitted flow through its stages: outbox, records, references, pages, finished mark.
 * Each stage is on disk before the next one depends on it, so submitting the same input again
 * resumes where the last attempt stopped. The scope is checked again after waits, so that an
 * answer from one connection is not used under another. Changes of the folder that autosaves could
 * cross run through the caller's filing function.
 */
import type { ZolReference } from "@shared/content/workspace-references";
import { isFilledAgainst } from "@shared/records/model-binding";
import type { CreatedFlow } from "@shared/records/pending-writes";
import type { CreateFlowInput } from "@shared/records/zol-create-flow";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { canonicalChange } from "@shared/util/canonical";
import type { WorkspaceScope } from "../workspace-scope";
import { ensure } from "../zol-read-error";
import type { FlowFolder, FlowOutbox } from "./flow-folder";
import { creationFlowOf, setUpFlowPages } from "./flow-pages";
import { type JournalOptions, sendJournaled } from "./journaled-writes";

export type FlowServiceOptions = JournalOptions<
  "connectionIdentity" | "connectionScope" | "model" | "createFlow" | "record"
>;

interface FlowSubmission {
  workspaceId: string;
  scope: WorkspaceScope;
  folder: FlowFolder;
  input: CreateFlowInput;
  /** Keeps autosaves waiting while the task changes the folder. */
  filing<Result>(task: () => Promise<Result>): Promise<Result>;
}

/** The outbox of an earlier submission, or else a new one. */
async function openOutbox(
  { deleted, outboxes }: FlowFolder,
  input: CreateFlowInput,
  model: ZolModel,
): Promise<FlowOutbox> {
  const { requestId } = input;
  ensure(!(await deleted.exists(requestId)), "conflict");
  const kept = await outboxes.read(requestId);
  if (kept) {
    // A request id stands for one input: the same input resumes its outbox, a different one is
    // refused.
    ensure(canonicalChange(kept.input) === canonicalChange(input), "conflict");
    return kept;
  }
  // Only a new submission must fit the present model. A resumed one goes on with the model in its
  // outbox, even if the blueprint has changed since.
  const hasFlow = creationFlowOf(model, input.flowId) !== undefined;
  ensure(hasFlow && isFilledAgainst(input, model), "model-changed");
  const outbox = { input, model };
  await outboxes.create(requestId, outbox);
  return outbox;
}

/** Creates the records of a flow, unless an earlier submission did, and then their pages. */
export async function submitFlow(
  { client, changed }: FlowServiceOptions,
  { workspaceId, scope, folder, input, filing }: FlowSubmission,
): Promise<CreatedFlow> {
  const { ensureSame } = scope;
  const { drafts, outboxes, finished } = folder;
  const { requestId } = input;

  async function createRecords(outbox: FlowOutbox): Promise<ZolReference[]> {
    const { record, created } = await sendJournaled(
      scope,
      () => client.createFlow(workspaceId, input),
      // What was typed stands in its draft, and can be changed again.
      () => outboxes.remove(requestId),
    );
    await ensureSame();
    const references = [record, ...created].map(({ reference }) => reference);
    // From here on a repeat reads these records instead of sending the flow again. If the process
    // ends before this write, the outbox has no references and the same request is sent once more.
    await outboxes.write(requestId, { ...outbox, references });
    return references;
  }

  // Reads in the order of the references, which keeps the main record first for the page setup and
  // for the answer.
  async function readRecords(references: ZolReference[]): Promise<ZolRecord[]> {
    const records: ZolRecord[] = [];
    for (const reference of references) {
      const { record } = await client.record(workspaceId, reference);
      await ensureSame();
      records.push(record);
    }
    return records;
  }

  const model = await client.model(workspaceId);
  await ensureSame();
  const outbox = await filing(() => openOutbox(folder, input, model));
  await ensureSame();
  const references = outbox.references ?? (await createRecords(outbox));
  const records = await readRecords(references);
  const [record] = records;
  ensure(record !== undefined, "storage");
  const pages = await setUpFlowPages(scope, outbox.model, input.flowId, records);
  await ensureSame();
  // With a setup to be retried, the outbox and its references stay, so the next submission goes
  // straight to reading the records and making their pages.
  if (pages.pageSetup === "complete") {
    await filing(async () => {
      // The mark precedes the removals, so that there is no moment at which a late autosave finds
      // neither outbox nor mark and stores the draft again.
      await finished.write(requestId, { requestId });
      // The outbox last: a crash leaves something to resume, and no draft of a finished flow.
      await drafts.remove(requestId);
      await outboxes.remove(requestId);
    });
  }
  // Told even when pages are still to be retried, because the records exist by now.
  changed(workspaceId);
  return { record, ...pages };
}
