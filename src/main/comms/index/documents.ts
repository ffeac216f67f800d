/*
 * Reads one stored document by its id and turns its loosely typed columns into a reply of fixed
 * shape, with the limits of the extraction attached.
 */
import { isString } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";
import type { CommsDatabase } from "./comms-database";

const LIMITS = [
  "Text extraction only; highlights are source excerpts, not legal findings.",
  "Scanned image pages may have no text; no OCR or document comparison was performed.",
];

/**
 * A column that isn't text, or whose JSON yields nothing, becomes null, so one bad column doesn't
 * fail the whole reply.
 */
const storedValue = (text: unknown): unknown => (isString(text) ? (parseJson(text) ?? null) : null);

/** The text that the comms tool took from a document when it was inspected. */
export function readDocument(db: CommsDatabase, id: string) {
  const row = db.get<Record<string, unknown>>("SELECT * FROM documents WHERE id = ?", id);
  if (!row) throw new Error("No inspected document matches that ID.");
  // A null column reads as an empty string, so these fields are strings in every reply.
  const text = (column: string) => String(row[column] ?? "");
  return {
    schema_version: 1 as const,
    operation: "document",
    id: text("id"),
    source_kind: text("source_kind"),
    source_ref: text("source_ref"),
    name: text("name"),
    sha256: text("sha256"),
    extracted_at: text("extracted_at"),
    page_count: Number(row.page_count),
    pages: storedValue(row.pages),
    highlights: storedValue(row.highlights),
    limits: LIMITS,
  };
}
