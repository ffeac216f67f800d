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
}

/** The records and pages that the documents can be filed under. What was found stays until something else is. */
export function useDestinations(workspaceId: string, { id: batchId, items }: IntakeBatch): Destinations {
  const [search, setSearch] = useState("");
  const [found, setFound] = useState<IntakeDestination[]>([]);

  useEffect(() => {
    let wanted = true;
    void batchId;
    const timer = setTimeout(async () => {
      const reply = await oruDesktop.intake.candidates(workspaceId, search).catch(() => null);
      if (wanted && reply?.ok) setFound(reply.value);
    }, SEARCH_PAUSE_MS);
    return () => {
      wanted = false;
      clearTimeout(timer);
    };
  }, [workspaceId, search, batchId]);

  return { options: destinationOptions(found, items), search, setSearch };
}
