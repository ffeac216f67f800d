import { useStaleGuard } from "@renderer/util/use-stale-guard";
import type { ContentReadResult, RevisionEntry } from "@shared/content/types";
import { useEffect, useEffectEvent, useState } from "react";
import { contentReply } from "../content-reply";

interface FileRevision {
  /** Absent while the revision is read, and when it can't be. */
  content?: ContentReadResult;
  /** The saved revisions of the file, the newest first. */
  history: RevisionEntry[];
}

export function useFileRevision(
  workspaceId: string,
  itemId: string,
  revision: number,
  onFailure: () => void,
): FileRevision {
  const [shown, setShown] = useState<FileRevision & { revision?: number }>({ history: [] });
  const fail = useEffectEvent(onFailure);
  const guard = useStaleGuard();

  useEffect(() => {
    const isLatest = guard.begin();
    const { read, history } = oruDesktop.content;
    const replies = Promise.all([
      contentReply(() => read(workspaceId, itemId, revision)),
      contentReply(() => history(workspaceId, itemId)),
    ]);
    void replies.then(([content, entries]) => {
      if (!isLatest()) return;
      if (content.ok && entries.ok) setShown({ revision, content: content.value, history: entries.value });
      else fail();
    });
  }, [workspaceId, itemId, revision, guard]);

  return { content: shown.revision === revision ? shown.content : undefined, history: shown.history };
}
