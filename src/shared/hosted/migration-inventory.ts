export interface MigrationRow {
  id: string;
  name: string;
  /** "template" for a page that is one. */
  kind: "page" | "template" | "file";
  revision: number;
  /** The row may not move. */
  excluded: boolean;
}

/** What a local store holds that can move to a hosted workspace. */
export interface MigrationInventory {
  /** The store's content id; empty before it is initialised. */
  sourceAuthority: string;
  sourceRevision: number;
  rows: MigrationRow[];
  /** Bookings, which stay. */
  recordCount: number;
  archived: boolean;
}
