import { type ReactNode, useEffect, useState } from "react";
import { LastReads, LastReadsContext } from "./last-reads";

/** Lets views begin with what others have read, as long as it may be shown. */
export function LastReadsProvider({ children }: { children: ReactNode }) {
  const [reads] = useState(() => new LastReads());
  useEffect(
    () => oruDesktop.zol.onChanged((workspaceId, reason) => reads.change(workspaceId, reason)),
    [reads],
  );
  return <LastReadsContext value={reads}>{children}</LastReadsContext>;
}
