/*
 * Keeps a conversation as a list of entries and mirrors it in a file with one JSON record per
 * line. `create` writes the header and any given entries, `open` rebuilds a session from its file,
 * and `append` adds to both memory and file. For `oru` a new name is one more entry; otherwise it
 * goes into a title line of fixed size at the top, which can be overwritten in place.
 */
import { randomBytes, randomUUID } from "node:crypto";
import { appendFileSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";

const TITLE_SLOT_BYTES = 256;

const toLine = (record) => `${JSON.stringify(record)}\n`;

function titleSlot(name) {
  const letters = [...name].slice(0, TITLE_SLOT_BYTES);
  const slot = (pad) => toLine({ type: "title", title: letters.join(""), pad });
  // The size is measured in bytes after JSON escaping, newline included, and whole characters are
  // dropped until it fits. Padding then makes every slot exactly 256 bytes long.
  while (Buffer.byteLength(slot("")) > TITLE_SLOT_BYTES) letters.pop();
  return slot(" ".repeat(TITLE_SLOT_BYTES - Buffer.byteLength(slot(""))));
}

function parseLine(line) {
  try {
    return [JSON.parse(line)];
  } catch {
    // Adds nothing to the `flatMap` in `open`, as for the empty text after the last newline.
    return [];
  }
}

/** One conversation and its file. Without a file it lives in memory only. */
export class Session {
  /** `file` names the file itself, `directory` the folder in which to make one. */
  static create({ kind, cwd, file, directory, parentSession, entries = [], time = Date.now() }) {
    const header = {
      type: "session",
      version: 1,
      id: randomUUID(),
      timestamp: new Date(time).toISOString(),
      cwd,
    };
    const name = `${header.timestamp.replace(/[:.]/g, "-")}_${header.id}.jsonl`;
    // A given file outranks the directory; with neither, nothing is written.
    const session = new Session(kind, file ?? (directory && join(directory, name)), [header, ...entries]);
    if (session.file) {
      const lines = [{ ...header, parentSession }, ...entries].map(toLine).join("");
      mkdirSync(dirname(session.file), { recursive: true });
      writeFileSync(session.file, kind === "quon" ? titleSlot("") + lines : lines);
    }
    return session;
  }

  static open(kind, file) {
    return new Session(kind, file, readFileSync(file, "utf8").split("\n").flatMap(parseLine));
  }

  constructor(kind, file, records) {
    this.kind = kind;
    this.file = file;
    this.id = records.find(({ type }) => type === "session")?.id ?? randomUUID();
    this.entries = records.filter(({ type }) => type !== "session" && type !== "title");
    const title = records.find(({ type }) => type === "title")?.title;
    // The latest `session_info` entry outranks the title line, and an empty name becomes null.
    this.name = (this.latest("session_info")?.name ?? title) || null;
  }

  latest(type) {
    return this.entries.findLast((entry) => entry.type === type);
  }

  /** The entries from the first to the latest; a file keeps abandoned branches too. */
  branch() {
    const unvisited = new Map(this.entries.map((entry) => [entry.id, entry]));
    const chain = [];
    // Walks from the last entry back through its parents. If b and c both have the parent a and c
    // came last, the result is a, c. Visited entries leave the map, so a loop of parents ends the
    // walk.
    for (let entry = this.entries.at(-1); entry; entry = unvisited.get(entry.parentId)) {
      unvisited.delete(entry.id);
      chain.push(entry);
    }
    return chain.reverse();
  }

  messageEntries() {
    return this.branch().filter(({ type }) => type === "message");
  }

  append(type, fields, time = Date.now()) {
    const id = randomBytes(4).toString("hex");
    // The new entry continues from the last one in the list; the first has no parent.
    const parentId = this.entries.at(-1)?.id ?? null;
    const entry = { type, id, parentId, timestamp: new Date(time).toISOString(), ...fields };
    this.entries.push(entry);
    if (this.file) appendFileSync(this.file, toLine(entry));
  }

  rename(name) {
    this.name = name || null;
    if (this.kind === "oru") return this.append("session_info", { name });
    if (!this.file) return;
    const content = readFileSync(this.file, "utf8");
    const hasSlot = content.startsWith('{"type":"title"');
    // `r+` writes from the start without cutting the file. An existing slot has the same length,
    // so the records behind it stay untouched; without one, the old content is written again after
    // the new slot.
    writeFileSync(this.file, titleSlot(name) + (hasSlot ? "" : content), { flag: "r+" });
  }
}
