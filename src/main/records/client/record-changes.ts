/*
 * Sends sets of record changes to the service in two steps: a set is prepared from operations,
 * then checked or applied by its id and digest. Both go through send, which accepts only a valid
 * change set as the answer.
 */
import { type RecordChangeSet, validRecordChangeSet } from "@shared/records/zol-record";
import { ensure } from "../zol-read-error";
import type { ZolClient } from "./zol-client";

type ChangeSetSelection = Pick<RecordChangeSet, "id" | "digest">;

/** Changes to several records that are prepared, looked at and applied as one. */
export function recordChanges({ write, model }: ZolClient) {
  async function send(workspaceId: string, action: string, input: object): Promise<RecordChangeSet> {
    const changes = await write(workspaceId, `/changes/${action}`, input);
    ensure(validRecordChangeSet(changes, changes));
    return changes;
  }

  return {
    async recordChanges(
      workspaceId: string,
      action: "preflight" | "apply",
      selection: ChangeSetSelection,
    ): Promise<RecordChangeSet> {
      const changes = await send(workspaceId, action, selection);
      // An answer about another set, or about the same one with another digest, is refused, even
      // though an apply has been sent by then.
      ensure(changes.id === selection.id && changes.digest === selection.digest);
      return changes;
    },

    async prepareRecordChanges(workspaceId: string, operations: unknown[]): Promise<RecordChangeSet> {
      const { modelDigest } = await model(workspaceId);
      return send(workspaceId, "prepare", { modelDigest, operations });
    },
  };
}
