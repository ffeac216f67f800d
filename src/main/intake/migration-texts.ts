import { existsSync } from "node:fs";
import { INTAKE_LIMITS } from "@shared/intake/file-intake";
import Sqlite from "better-sqlite3";
import { databaseFile } from "./intake-services";

interface Backup {
  state: { items: { id: string; digest: string }[] };
}

/** Adds to the backup of a local store the texts of its files, for the hosted store that takes them over. */
export function withExtractedTexts(directory: string, workspaceId: string, backup: string): string {
  const file = databaseFile(directory, workspaceId);
  if (!existsSync(file)) return backup;
  const db = new Sqlite(file, { readonly: true });
  try {
    const hasTexts = db.prepare("SELECT 1 FROM sqlite_master WHERE name = 'private_documents'").get();
    if (!hasTexts) return backup;
    const textOf = db
      .prepare<[string, string], string>("SELECT text FROM private_documents WHERE id = ? AND digest = ?")
      .pluck();
    const contents: Backup = JSON.parse(backup);
    const extractedFiles = contents.state.items.flatMap(({ id, digest }) => {
      const text = textOf.get(id, digest);
      return text ? { id, digest, text: text.slice(0, INTAKE_LIMITS.text) } : [];
    });
    return JSON.stringify({ ...contents, extractedFiles });
  } finally {
    db.close();
  }
}
