import { documents } from "./documents";
import { familyCommands } from "./family/family-commands";
import { familyConnections } from "./family/family-connection";
import { familyReads } from "./family/family-reads";
import { familyTravelReads } from "./family/family-travel-reads";
import { groceries } from "./groceries";
import { recordChanges } from "./record-changes";
import { recordReads } from "./record-reads";
import { recordTitles } from "./record-titles";
import { recordWrites } from "./record-writes";
import { type SchemaChangeNotice, schemaActions } from "./schema-actions";
import { travelReads } from "./travel-reads";
import { createZolClient } from "./zol-client";
import type { ZolConnectionOptions } from "./zol-connections";

export interface ZolReadServiceOptions extends ZolConnectionOptions {
  /** A proposal for the record schema was prepared, reviewed, applied or discarded. */
  schemaChanged: SchemaChangeNotice;
  /** A search that was answered a moment ago has another answer now, since more records were looked through. */
  foundMore?(workspaceId: string): void;
}

/**
 * The one client of the record models of all workspaces. Each function takes the local workspace's id first, checks what
 * it is given and what the service answers, and fails with a `ZolReadError`.
 */
export function createZolReadService(options: ZolReadServiceOptions) {
  const client = createZolClient(options);
  const reads = recordReads(client, options.foundMore);
  const family = familyConnections(client);
  return {
    ...client,
    ...reads,
    ...recordTitles(client, reads),
    ...recordWrites(client),
    ...recordChanges(client),
    ...documents(client),
    ...schemaActions(client, options.schemaChanged),
    ...travelReads(client),
    ...groceries(client),
    ...familyReads(family),
    ...familyTravelReads(family),
    ...familyCommands(family, client, options),
  };
}

export type ZolReadService = ReturnType<typeof createZolReadService>;
