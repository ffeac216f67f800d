/*
 * Keeps a workspace's creation flows: drafts are saved, marked as deleted or taken back, listed,
 * and at last submitted. The page first reads `state`, which hands it a scope along with the
 * flows, and a change must bring that scope back or fail as "disconnected". Two queues order the
 * work: `filing` gives short turns at the flow files, while `submissions` holds a whole
 * submission, which gets `filing` as a callback for its own file tasks.
 */
import type { CreatedFlow, CreationFlowState } from "@shared/records/pending-writes";
import { type FlowDraft, validCreateFlowInput, validFlowDraft } from "@shared/records/zol-create-flow";
import { isObject } from "@shared/util/guards";
import { createKeyedQueue } from "@shared/util/serial-queue";
import { ensure } from "../zol-read-error";
import { moveDraft, readFlows, storeDraft } from "./flow-drafts";
import { type FlowFolder, openFlowFolder } from "./flow-folder";
import { type FlowServiceOptions, submitFlow } from "./flow-submission";
import { scopedQueue } from "./journaled-writes";

/** A change that the page sends: the scope that it read the flows in, one of them, and where that belongs. */
function draftChange(change: unknown): { scope: unknown; draft: FlowDraft; deleted: unknown } {
  ensure(isObject(change));
  const { scope, draft, deleted } = change;
  ensure(validFlowDraft(draft));
  // `scope` and `deleted` leave here unchecked: the scope is compared with the present connection
  // later, and `setDraftDeleted` demands a boolean itself.
  return { scope, draft, deleted };
}

/** Creation flows, from the first autosaved draft to the last page of what they made. */
export function createZolFlowService(options: FlowServiceOptions) {
  const { client, storeOf, changed } = options;
  const submissions = scopedQueue(storeOf, client.connectionScope);
  const filing = createKeyedQueue();

  /** Reads or changes the flows' files; never held during a request. */
  const file = <Result>(workspaceId: string, task: (folder: FlowFolder) => Promise<Result>) =>
    filing(workspaceId, async () => task(await openFlowFolder(options, workspaceId)));

  async function ensureScope(workspaceId: string, scope: unknown): Promise<void> {
    ensure((await client.connectionScope(workspaceId)) === scope, "disconnected");
  }

  async function state(workspaceId: string): Promise<CreationFlowState> {
    const scope = await client.connectionScope(workspaceId);
    const flows = await file(workspaceId, readFlows);
    // The scope is compared again after the files were read, so flows are never returned under a
    // scope that was replaced meanwhile.
    await ensureScope(workspaceId, scope);
    return { scope, ...flows };
  }

  return {
    state,

    async saveDraft(workspaceId: string, change: unknown): Promise<null> {
      const { scope, draft } = draftChange(change);
      await file(workspaceId, async (folder) => {
        // Checked inside the turn, since the connection may change while the task waits in the
        // queue.
        await ensureScope(workspaceId, scope);
        await storeDraft(folder, draft);
      });
      return null;
    },

    async setDraftDeleted(workspaceId: string, change: unknown): Promise<CreationFlowState> {
      const { scope, draft, deleted } = draftChange(change);
      ensure(typeof deleted === "boolean");
      await file(workspaceId, async (folder) => {
        await ensureScope(workspaceId, scope);
        await moveDraft(folder, draft, deleted);
      });
      changed(workspaceId);
      // `state` takes its own turn at the files, so it is called after the turn of the move has
      // ended.
      return state(workspaceId);
    },

    async create(workspaceId: string, submission: unknown): Promise<CreatedFlow> {
      ensure(isObject(submission));
      const { scope, input } = submission;
      ensure(validCreateFlowInput(input));
      return submissions(workspaceId, async (current) => {
        // Compared once the submission's turn has come, not when it was queued.
        ensure(current.connection === scope, "disconnected");
        const folder = await openFlowFolder(options, workspaceId);
        return submitFlow(options, {
          workspaceId,
          scope: current,
          folder,
          input,
          filing: (task) => filing(workspaceId, task),
        });
      });
    },
  };
}

export type ZolFlowService = ReturnType<typeof createZolFlowService>;
