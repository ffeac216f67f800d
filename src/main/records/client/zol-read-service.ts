import { documents } from "./documents";
import { familyCommands } from "./family/family-commands";
import { familyConnections } from "./family/family-connection";
import { familyReads } from "./family/family-reads";
import { familyTravelReads } from "./family/family-travel-reads";
import { groceries } from "./groceries";
import { recordChanges } from "./record-changes";
import { recordReads } from "./record-reads";
import { recordWrites } from "./record-writes";
import { type SchemaChangeNotice, schemaActions } from "./schema-actions";
import { travelReads } from "./travel-reads";
import { createZolConnections, type ZolConnectionOptions } from "./zol-connections";

export interface ZolReadServiceOptions extends ZolConnectionOptions {
  /** A proposal for the record schema was prepared, reviewed, applied or discarded. */
  schemaChanged: SchemaChangeNotice;
}

/**
 * The one client of the record models of all workspaces. Each function takes the local workspace's id first, checks what
 * it is given and what the service answers, and fails with a `ZolReadError`.
 */
export function createZolReadService(options: ZolReadServiceOptions) {
  const connections = createZolConnections(options);
  const family = familyConnections(connections);
  return {
    ...connections,
    ...recordReads(connections),
    ...recordWrites(connections),
    ...recordChanges(connections),
    ...documents(connections),
    ...schemaActions(connections, options.schemaChanged),
    ...travelReads(connections),
    ...groceries(connections, options.changed),
    ...familyReads(family),
    ...familyTravelReads(family),
    ...familyCommands(family, connections, options),
  };
}

export type ZolReadService = ReturnType<typeof createZolReadService>;
