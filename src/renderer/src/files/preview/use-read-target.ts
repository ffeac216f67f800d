import type { PreviewTarget } from "@renderer/store/interface/preview-slice";
import { useEffect, useState } from "react";

/** What `read` answered for this very target; null until then. A file that is chosen again is read again. */
export function useReadTarget<Answer>(
  target: PreviewTarget,
  read: (target: PreviewTarget) => Promise<Answer>,
): Answer | null {
  const [loaded, setLoaded] = useState<{ target: PreviewTarget; answer: Answer }>();
  useEffect(() => {
    let current = true;
    void read(target).then((answer) => current && setLoaded({ target, answer }));
    return () => {
      current = false;
    };
  }, [target, read]);
  return loaded?.target === target ? loaded.answer : null;
}
