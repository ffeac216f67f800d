import { lstat, readFile } from "node:fs/promises";
import { join } from "node:path";
import { contentErrorCode, WorkspaceContentError } from "@main/content/content-error";
import type { WorkspaceContentService } from "@main/content/store/workspace-content-service";
import { writeFileAtomic } from "@main/storage/atomic-write";
import { sha256 } from "@main/util/digest";
import { validContentCommand } from "@shared/content/content-command";
import { contentId } from "@shared/content/content-id";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import type { NotesMigrationState } from "@shared/content/types";
import { errorCode } from "@shared/util/errors";
import { isObject, isString } from "@shared/util/guards";
import { accepts, digest, wholeFrom } from "@shared/util/shapes";
import * as z from "zod/mini";

/** Written by older versions, which kept all notes in one file. */
const NOTES_FILE = "notes.json";
/** The copy that is migrated; the notes must not change under it. */
const FROZEN_FILE = "notes.migrated.json";
const JOURNAL_FILE = "notes-migration.json";
const MAX_FILE_BYTES = 25_000_000;
const GLOBAL_SCOPE = "global";

const legacyNote = z.looseObject({
  id: z.custom<string>((value) => contentId(value) && value.length <= 90),
  /** "global", or the id of the workspace that the note belonged to. */
  scope: z.string(),
  createdAt: wholeFrom(0),
  updatedAt: wholeFrom(0),
});

type LegacyNote = z.infer<typeof legacyNote>;

const isLegacyNote = accepts(legacyNote);

const journalEntry = z.object({
  /** The workspace that the note goes to. */
  destination: z.string(),
  digest,
  /** The page is there. */
  complete: z.boolean(),
  /** The store that it went to, once known. */
  contentWorkspaceId: z.optional(z.string()),
});

type JournalEntry = z.infer<typeof journalEntry>;

const isJournalEntry = accepts(journalEntry);

interface Migration {
  /** The data folder. */
  folder: string;
  storeOf(workspaceId: string): Promise<WorkspaceContentService>;
  /** Where the user wants one of the notes to go. */
  choice?: { noteId: unknown; destination: unknown };
}

/** Makes a page of every note of older versions. What was done before is only counted, so it can run at every start. */
export async function migrateLegacyNotes(migration: Migration): Promise<NotesMigrationState> {
  const state: NotesMigrationState = { imported: 0, pending: [], error: null };
  try {
    const notes = await readFrozenNotes(migration.folder);
    const journal = notes.length > 0 ? await readJournal(migration.folder) : new Map();
    const seen = new Set<string>();
    for (const note of notes) {
      try {
        if (!isLegacyNote(note) || seen.has(note.id)) throw new WorkspaceContentError("invalid");
        seen.add(note.id);
        await migrateNote(migration, journal, note);
        state.imported++;
      } catch (error) {
        state.pending.push({ ...describeNote(note), error: contentErrorCode(error) });
      }
    }
  } catch (error) {
    state.error = contentErrorCode(error);
  }
  return state;
}

function describeNote(note: unknown) {
  const textOf = (field: string) => (isObject(note) && isString(note[field]) ? note[field] : "");
  return { id: textOf("id"), title: textOf("title"), scope: textOf("scope") };
}

/** Undefined when there is none. */
async function readOwnFile(path: string): Promise<Buffer | undefined> {
  try {
    const status = await lstat(path);
    if (!status.isFile() || status.nlink !== 1 || status.size > MAX_FILE_BYTES) {
      throw new WorkspaceContentError("path");
    }
    return await readFile(path);
  } catch (error) {
    if (errorCode(error) === "ENOENT") return undefined;
    throw error;
  }
}

async function readFrozenNotes(folder: string): Promise<unknown[]> {
  const frozenPath = join(folder, FROZEN_FILE);
  const current = await readOwnFile(join(folder, NOTES_FILE));
  const frozen = await readOwnFile(frozenPath);
  if (frozen) {
    // Somebody still writes notes with an older version: nobody can say which of the two is meant.
    if (current && !current.equals(frozen)) throw new WorkspaceContentError("conflict");
    return parseNotes(frozen);
  }
  if (!current) return [];
  const notes = parseNotes(current);
  await writeFileAtomic(frozenPath, current);
  return notes;
}

function parseNotes(file: Buffer): unknown[] {
  const content: unknown = JSON.parse(file.toString());
  if (isObject(content) && Array.isArray(content.notes)) return content.notes;
  throw new WorkspaceContentError("invalid");
}

/** A map, since a note's id may be a name that every object inherits. */
async function readJournal(folder: string): Promise<Map<string, JournalEntry>> {
  const file = await readOwnFile(join(folder, JOURNAL_FILE));
  const entries = Object.entries(file ? JSON.parse(file.toString()) : {});
  return new Map(
    entries.map(([id, entry]) => {
      if (!isJournalEntry(entry)) throw new WorkspaceContentError("storage");
      return [id, entry];
    }),
  );
}

async function migrateNote(
  { folder, storeOf, choice }: Migration,
  journal: Map<string, JournalEntry>,
  note: LegacyNote,
): Promise<void> {
  const { id, scope, title, body, tags, createdAt, updatedAt } = note;
  const noteDigest = sha256(JSON.stringify(note));
  let recorded = journal.get(id);
  if (recorded && recorded.digest !== noteDigest) throw new WorkspaceContentError("conflict");
  if (recorded?.complete) return;
  const chosen = choice?.noteId === id ? choice.destination : undefined;
  if (chosen !== undefined && !isString(chosen)) throw new WorkspaceContentError("invalid");
  if (recorded && chosen !== undefined && recorded.destination !== chosen) {
    // Only a store that refused the note, as a full one does, leaves it free to go elsewhere.
    const { pages } = (await storeOf(recorded.destination)).snapshot();
    if (pages.some((page) => page.id === id)) throw new WorkspaceContentError("conflict");
    recorded = undefined;
  }

  const destination =
    recorded?.destination ?? chosen ?? (scope === GLOBAL_SCOPE ? PERSONAL_CONTENT_WORKSPACE_ID : scope);
  const store = await storeOf(destination);
  const source = { kind: "legacy-note", id, workspaceId: sha256(folder), digest: noteDigest };
  const command = {
    type: "create-page",
    id,
    parentId: null,
    title,
    body,
    document: null,
    tags,
    isPrompt: true,
    source,
  };
  if (!validContentCommand(command)) throw new WorkspaceContentError("invalid");

  const entry: JournalEntry = { ...recorded, destination, digest: noteDigest, complete: false };
  const record = (changes: Partial<JournalEntry> = {}) => {
    journal.set(id, Object.assign(entry, changes));
    return writeFileAtomic(join(folder, JOURNAL_FILE), JSON.stringify(Object.fromEntries(journal)));
  };
  await record();
  if (!store.snapshot().initialized) store.command({ type: "initialize", starter: "blank" });
  const { contentWorkspaceId } = store.snapshot();
  // The folder holds another store than when this note was begun.
  if (!contentWorkspaceId || (recorded?.contentWorkspaceId ?? contentWorkspaceId) !== contentWorkspaceId) {
    throw new WorkspaceContentError("conflict");
  }
  await record({ contentWorkspaceId });
  // The store knows a command that it carried out already, before a run that was cut short.
  const { pages } = store.command(command, { createdAt, updatedAt });
  const page = pages.find((entry) => entry.id === id);
  if (page?.source?.kind !== "legacy-note" || page.source.digest !== noteDigest) {
    throw new WorkspaceContentError("conflict");
  }
  await record({ complete: true });
}
