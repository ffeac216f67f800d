import type { ZolFilters } from "@shared/content/saved-views";
import type { ZolReference } from "@shared/content/workspace-references";

/** Asks for some of the rows of a query that the model declares. */
export interface RecordQuery {
  queryId: string;
  modelDigest: string;
  /** The record whose rows are wanted, for a query that has a context. */
  context?: ZolReference | null;
  filters?: ZolFilters;
  sort?: { field: string; direction: "asc" | "desc" } | null;
  search?: string;
  offset?: number;
  limit?: number;
}
