/*
 * Looks up one document whenever the workspace or record changes, and keeps the reply together
 * with the key it was asked for. Reindexing raises a counter, which runs the same lookup again.
 */
import { useStaleGuard } from "@renderer/util/use-stale-guard";
import type { ZolDocument } from "@shared/records/zol-record";
import { useEffect, useState } from "react";

interface Shown {
  key: string;
  document?: ZolDocument;
  failed?: boolean;
}

/** A document among the records, and a way to have its text read again so that it can be found. */
export function useSharedDocument(workspaceId: string, recordId: string) {
  // As JSON the two ids can't run together: "a" with "bc" and "ab" with "c" give different keys.
  const key = JSON.stringify([workspaceId, recordId]);
  const [shown, setShown] = useState<Shown>({ key });
  const [attempt, setAttempt] = useState(0);
  const guard = useStaleGuard();

  useEffect(() => {
    const isLatest = guard.begin();
    void attempt;
    void oruDesktop.intake
      .document(workspaceId, recordId)
      .catch(() => ({ ok: false as const }))
      .then((reply) => {
        if (isLatest()) setShown(reply.ok ? { key, document: reply.value } : { key, failed: true });
      });
  }, [workspaceId, recordId, key, attempt, guard]);

  // Right after the ids change, the state still holds the former document; its key differs, so
  // nothing is returned until the new reply.
  const { document, failed = false }: Partial<Shown> = shown.key === key ? shown : {};

  async function reindex() {
    if (!document) return;
    const { reference } = document;
    const reply = await oruDesktop.intake
      .reindex(workspaceId, { reference })
      .catch(() => ({ ok: false as const }));
    // The old document stays in view until the next lookup answers.
    if (reply.ok) setAttempt((before) => before + 1);
    else setShown((before) => (before.key === key ? { key, failed: true } : before));
  }

  return { document, failed, reindex };
}
