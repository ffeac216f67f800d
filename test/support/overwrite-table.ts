/*
 * Overwrites the root page of one SQLite table in the file itself.
 */
import { readFileSync, writeFileSync } from "node:fs";
import Sqlite from "better-sqlite3";

/** Damages one table of a database, which opens as before. */
export function overwriteTable(path: string, name: string): void {
  const db = new Sqlite(path);
  const pageSize = Number(db.pragma("page_size", { simple: true }));
  const root = db.prepare<[string], number>("SELECT rootpage FROM sqlite_master WHERE name = ?").pluck();
  // Pages count from 1: root page 3 of 4096 bytes starts at byte 8192.
  const start = (Number(root.get(name)) - 1) * pageSize;
  db.close();
  writeFileSync(path, readFileSync(path).fill("x", start, start + pageSize));
}
