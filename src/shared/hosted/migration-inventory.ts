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

/** What the user chose to move, out of the inventory of that revision. */
export interface MigrationSelection {
  sourceRevision: number;
  ids: string[];
  /** "personal" moves it to the account's personal space. */
  visibility: "agency" | "personal";
  /** The local store takes no more changes afterwards. */
  archive: boolean;
}

/** The hosted store's answer. */
export interface MigrationReceipt {
  id: string;
  ids: string[];
  /** How many revisions were kept. */
  revisions: number;
  sourceAuthority: string;
  targetAuthority: string;
}

/** What of the personal space on this device goes to the one at the service that has this authority. */
export interface PersonalMove {
  ids: string[];
  contentAuthorityId: string;
}
