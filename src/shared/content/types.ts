import type { HostedBinding } from "@shared/hosted/hosted-workspace";
import type { ContentCommand } from "./content-command";
import type { BuiltInBlock, FileCategory } from "./content-model";
import type { ContentSource } from "./content-source";
import type { LibraryBinding } from "./library-binding";
import type { PageDocument } from "./page-document";
import type { PageLayout } from "./page-layout";
import type { RecordPin } from "./record-pins";
import type { SavedZolView, ZolViewInstance } from "./saved-views";
import type { TravelSection } from "./travel-section";
import type { ContentReference, ZolReference } from "./workspace-references";

/** Whether the plain file still holds what the store last wrote. */
export type FileState = "ready" | "conflict" | "missing";

/** "page-json" holds the block document too. */
type PageFormat = "page-json" | "markdown";

/** Times are in milliseconds; 0 when unknown. */
export interface ContentPage {
  /** "home" for the home page. */
  id: string;
  parentId: string | null;
  /** Set while the page is in the trash: the page that was put there, which may be an ancestor. */
  trashRootId: string | null;
  revision: number;
  title: string;
  /** The Markdown text, which the editor writes together with the document. */
  body: string;
  document: PageDocument | null;
  blocks: BuiltInBlock[];
  /** When absent, the page's travel role decides. */
  layout?: PageLayout;
  format: PageFormat;
  tags: string[];
  isPrompt: boolean;
  isTemplate: boolean;
  createdAt: number;
  updatedAt: number;
  source: ContentSource | null;
  libraryBinding?: LibraryBinding | null;
  /** The hosted record that this page, and no other, belongs to. */
  recordBinding?: ZolReference | null;
  operational?: TravelSection | null;
  queryViews?: ZolViewInstance[];
  fileState: FileState;
}

/** A file. */
export interface ContentItem {
  id: string;
  revision: number;
  name: string;
  /** The file's name when it was filed. */
  originalName?: string;
  kind: "asset";
  /** "confirmation" for the PDF of a booking. */
  type: "file" | "confirmation";
  category: FileCategory;
  /** The page or booking that the file belongs to. */
  subjectId: string | null;
  /** Further pages that it was filed to. */
  relatedPageIds?: string[];
  state: "inbox" | "placed";
  /** Relative to the store's folder. */
  path: string;
  digest: string;
  size: number;
  createdAt: number;
  updatedAt: number;
  trashed: boolean;
  fileState: FileState;
  /** Of hosted stores only. */
  original?: { id: string; name: string; mime: string };
  /** Of hosted stores only: "ready" once the text can be searched. */
  indexState?: string;
}

export interface ContentBooking {
  id: string;
  revision: number;
  name: string;
  /** Written as "2026-02-28". */
  date: string;
  status: "planned" | "confirmed";
}

/** The simulated status feed of a travel store. */
export interface ContentWidget {
  enabled: boolean;
  scenario: "normal" | "stale" | "failure";
  checkedAt: number | null;
  observedAt: number | null;
  nextAt: number | null;
  sequence: number;
  error: boolean;
}

/** All of a store. */
export interface ContentSnapshot {
  /** The id by which the application knows the workspace. */
  workspaceId: string;
  /** The id by which references know the store; null before it is initialised. */
  contentWorkspaceId: string | null;
  root: string;
  initialized: boolean;
  /** The pages lie in the folder, but not the database that knows them. Such a store only takes a backup. */
  isDatabaseLost?: boolean;
  /** The database can't be read. A backup, or a new store, takes its place. */
  isDatabaseDamaged?: boolean;
  starter: "blank" | "travel";
  /** Counts the accepted changes. */
  revision: number;
  /** The home page, which is also among the pages. */
  page: ContentPage | null;
  /** Subpages stand in the order of this list. */
  pages: ContentPage[];
  items: ContentItem[];
  bookings: ContentBooking[];
  widget: ContentWidget | null;
  pageFileState: FileState;
  /** Every revision of every view, oldest first. */
  savedViews: SavedZolView[];
  recordPins: RecordPin[];
  /** Absent on a store of this machine. */
  hosted?: HostedBinding;
}

/** A page without its text. */
export type PageSummary = Omit<ContentPage, "body" | "document" | "blocks">;

export interface LibraryEntry {
  id: string;
  name: string;
  personal: boolean;
  contentWorkspaceId: string | null;
  status: "ready" | "uninitialized" | "unavailable";
  /** Why the store is unavailable. */
  error?: string;
  pages: PageSummary[];
  files: ContentItem[];
}

/** How far the notes of older versions have become pages. */
export interface NotesMigrationState {
  imported: number;
  /** The notes that could not be moved; the error is a code. */
  pending: { id: string; title: string; scope: string; error: string }[];
  /** What stopped the whole run. */
  error: string | null;
}

/** The pages and files of every visible store. */
export interface ContentLibrary {
  migration: NotesMigrationState;
  workspaces: LibraryEntry[];
}

/** A page or file as one revision has it, beside its plain file of today. */
export interface ContentReadResult {
  format: PageFormat | "file";
  /** Null for a file that is no text. */
  body: string | null;
  diskBody: string | null;
  diskDigest: string | null;
  imageDataUrl?: string;
}

export interface RevisionEntry {
  revision: number;
  at: number;
  source: "user" | "external";
  digest: string;
  format: PageFormat | "file";
  /** Of hosted stores only. */
  actor?: string;
  /** Of hosted stores only. */
  metadata?: { name?: string };
}

/** What one page was and became in a run, with the pages it stood before. */
export interface PageEffect {
  before: ContentPage | null;
  after: ContentPage;
  beforeNextId: string | null;
  afterNextId: string | null;
}

/** Commands that take effect together or not at all. */
export interface ChangeRun {
  commands: ContentCommand[];
  effects: PageEffect[];
  digest: string;
}

export const MAX_SEARCH_QUERY_LENGTH = 200;

export interface ReferenceMatch {
  reference: ContentReference;
  label: string;
  breadcrumb: string;
  workspaceName: string;
}

export interface WorkspaceSearchResult {
  items: ReferenceMatch[];
  records: "not-searched" | "ready" | "unavailable" | "disconnected";
}

interface ResolvedTarget {
  state: "ready";
  workspaceId: string;
  workspaceName: string;
  title: string;
  /** Absent for a record. */
  revision?: number;
  /** Empty when there is a document; absent for a file. */
  body?: string;
  /** The part of the page that is meant, cut to the size of a preview. */
  document?: PageDocument;
  truncated?: boolean;
  /** The page that belongs to the record. */
  boundPageId?: string;
}

export type ReferenceResolution =
  | ResolvedTarget
  | { state: "unavailable" | "ambiguous" | "missing" | "trashed" | "missing-revision" | "missing-block" };

export interface Backlink {
  /** The block that points at the target. */
  reference: ContentReference;
  workspaceName: string;
  /** Of the page that holds the block. */
  title: string;
  snippet: string;
  /** The reference's place among the block's inline items. */
  ordinal: number;
}

export interface BacklinkList {
  items: Backlink[];
  /** Some stores could not be read, or the list was cut. */
  incomplete: boolean;
}
