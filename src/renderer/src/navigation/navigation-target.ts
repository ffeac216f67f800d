import type { ZolReference } from "@shared/content/workspace-references";
import type { LibraryQuery } from "@shared/records/travel-library";

export type ContentSection =
  | "home"
  | "pages"
  | "files"
  | "explorer"
  | "settings"
  | "work"
  | "collection"
  | "clients"
  | "trips"
  | "record"
  | "library"
  | "family-week"
  | "family-groceries"
  | "family-money"
  | "family-investments"
  | "family-properties"
  | "family-people"
  | "family-messages"
  | "family-media"
  | "family-records"
  | "family-health";

/** Carried out once, when the page is shown. */
export type PageAction = "rename" | "move" | "settings";

/** A place inside a record to bring into view. */
export interface RecordLocation {
  bookingId?: string;
  orderId?: string;
}

/** One visit. Every visit is a fresh record, so callers can tell by identity that the user has moved on. */
export interface ContentNavigationTarget {
  workspaceId: string;
  /** Shown when the hub knows no better name. */
  workspaceName: string;
  section: ContentSection;
  entityKey?: string;
  pageId?: string;
  action?: PageAction;
  blockId?: string;
  record?: ZolReference;
  recordTab?: string;
  location?: RecordLocation;
  library?: LibraryQuery;
  /** Strictly increasing over the page's life. */
  nonce: number;
}

/** The page that is really on screen. */
export interface DisplayedPage {
  workspaceId: string;
  pageId: string;
  revision: number;
  /** Of its unsaved edits. */
  draftKey?: string;
}

export interface ContentVisitMemory {
  scrollTop?: number | undefined;
  disclosures?: Record<string, boolean>;
  /** What the user has searched for and where they have turned to in the lists, by the keys of these. */
  lists?: Record<string, unknown>;
  /** Among the pages, the one that was shown last. */
  pageId?: string;
  /** The line that the visit leads to was shown, and its mark has gone. */
  isLineShown?: boolean;
  /** The plan version that the trip operations view shows, and whether it shows its chart. */
  version?: number | null;
  gantt?: boolean;
}
