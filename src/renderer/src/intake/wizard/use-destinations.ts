import { useStaleGuard } from "@renderer/util/use-stale-guard";
import { useUnchosenSearch } from "@renderer/util/use-unchosen-search";
import type { IntakeDestination } from "@shared/intake/file-intake";
import type { IntakeBatch } from "@shared/intake/intake-batch";
import { useEffect, useState } from "react";
import { destinationOptions } from "./review-items";

/** So long the user has to rest before the search begins. */
const SEARCH_PAUSE_MS = 200;

export interface Destinations {
  options: IntakeDestination[];
  search: string;
  setSearch(search: string): void;
  unchosen: ReturnType<typeof useUnchosenSearch>;
}

/** The records and pages that the documents can be filed under. What was found stays until something else is. */
export function useDestinations(workspaceId: string, { id: batchId, items }: IntakeBatch): Destinations {
  const [search, setSearch] = useState("");
  const [found, setFound] = useState<IntakeDestination[]>([]);
  const guard = useStaleGuard();
  const unchosen = useUnchosenSearch();

  useEffect(() => {
    const isLatest = guard.begin();
    void batchId;
    const timer = setTimeout(async () => {
      const reply = await oruDesktop.intake.candidates(workspaceId, search).catch(() => null);
      if (isLatest() && reply?.ok) setFound(reply.value);
    }, SEARCH_PAUSE_MS);
    return () => clearTimeout(timer);
  }, [workspaceId, search, batchId, guard]);

  return { options: destinationOptions(found, items), search, setSearch, unchosen };
}
