import type { ContentReference } from "./workspace-references";

/** A page without its text. */
export interface PageSummary {
  id: string;
  title: string;
  tags: string[];
  isPrompt: boolean;
  /** Set while the page is in the trash. */
  trashRootId?: string | null;
  revision: number;
  updatedAt: number;
}

/** The pages of every visible store. */
export interface ContentLibrary {
  workspaces: { id: string; name: string; pages: PageSummary[] }[];
}

/** One store; a page's `body` is its Markdown text. */
export interface ContentSnapshot {
  pages: (PageSummary & { body: string })[];
}

export const MAX_SEARCH_QUERY_LENGTH = 200;

export interface SearchHit {
  reference: ContentReference;
  label: string;
  breadcrumb: string;
  workspaceName: string;
}

export interface WorkspaceSearchResult {
  items: SearchHit[];
  records: "not-searched" | "ready" | "unavailable" | "disconnected";
}

export type ReferenceResolution =
  | { state: "ready"; workspaceId: string; workspaceName: string; title: string; revision: number }
  | { state: "unavailable" | "ambiguous" | "missing" | "trashed" | "missing-revision" | "missing-block" };
