import { useStaleGuard } from "@renderer/util/use-stale-guard";
import type { IpcResult } from "@shared/ipc/ipc-result";
import { useEffect, useEffectEvent, useState } from "react";
import { contentReply } from "./content-reply";

/** Asks the host once for each key. Until the answer is there it is undefined, and a late one is dropped. */
export function useContentRead<Value>(
  key: string,
  ask: () => Promise<IpcResult<Value>>,
): IpcResult<Value> | undefined {
  const [answer, setAnswer] = useState<{ key: string; reply: IpcResult<Value> }>();
  const read = useEffectEvent(() => contentReply(ask));
  const guard = useStaleGuard();
  useEffect(() => {
    const isLatest = guard.begin();
    void read().then((reply) => isLatest() && setAnswer({ key, reply }));
  }, [key, guard]);
  return answer?.key === key ? answer.reply : undefined;
}
