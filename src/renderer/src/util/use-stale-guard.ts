import { createStaleGuard, type StaleGuard } from "@shared/util/stale-guard";
import { useEffect, useState } from "react";

/** A guard for the life of a view: once that is gone, no reply changes it. */
export function useStaleGuard(): StaleGuard {
  const [guard] = useState(createStaleGuard);
  useEffect(() => guard.drop, [guard]);
  return guard;
}
