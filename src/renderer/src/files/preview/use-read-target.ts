import type { PreviewTarget } from "@renderer/store/interface/preview-slice";
import { useStaleGuard } from "@renderer/util/use-stale-guard";
import { useEffect, useState } from "react";

/** What `read` answered for this very target; null until then. A file that is chosen again is read again. */
export function useReadTarget<Answer>(
  target: PreviewTarget,
  read: (target: PreviewTarget) => Promise<Answer>,
): Answer | null {
  const [loaded, setLoaded] = useState<{ target: PreviewTarget; answer: Answer }>();
  const guard = useStaleGuard();
  useEffect(() => {
    const isLatest = guard.begin();
    void read(target).then((answer) => isLatest() && setLoaded({ target, answer }));
  }, [target, read, guard]);
  return loaded?.target === target ? loaded.answer : null;
}
