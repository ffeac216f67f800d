import { onRecordsChanged } from "@renderer/records/use-zol-read";
import { type LiveRead, useLiveRead } from "@renderer/util/use-live-read";
import type { SchemaInput, SchemaState } from "@shared/records/schema-proposals";
import { useEffect } from "react";

/**
 * The versions of a workspace's record model and the proposals for it, kept current. What is shown stays until
 * another version has been read; a failure takes it away.
 */
export function useSchema(
  workspaceId: string,
  { version, proposalId }: SchemaInput<"state">,
): LiveRead<SchemaState> {
  const state = useLiveRead({
    key: JSON.stringify([workspaceId, proposalId]),
    read: () =>
      oruDesktop.zol.schemaState(workspaceId, {
        ...(version && { version }),
        ...(proposalId && { proposalId }),
      }),
    subscribe(listener) {
      const undos = [
        onRecordsChanged([workspaceId], listener),
        oruDesktop.zol.onSchemaChanged((changedId) => {
          if (changedId === workspaceId) listener("content");
        }),
      ];
      return () => {
        for (const undo of undos) undo();
      };
    },
    keepsValue: () => false,
  });

  const { refresh } = state;
  useEffect(() => {
    if (version) void refresh();
  }, [version, refresh]);
  return state;
}
