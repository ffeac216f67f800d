import { readFileSync } from "node:fs";
import { basename } from "node:path";
import { readDocument } from "@main/comms/index/documents";
import { readMessageDetail } from "@main/comms/index/message-rows";
import { sha256, shortDigest } from "@main/util/digest";
import { insertRows } from "../index/schema";
import { ago } from "../index/times";
import type { Commands, Tool } from "./tool";

const PAGES = [{ page: 1, text: "This agreement ends on 30 June. Either side may extend it by a month." }];
const HIGHLIGHTS = [{ page: 1, excerpt: "This agreement ends on 30 June." }];

interface Origin {
  source_kind: string;
  source_ref: string;
  name: string;
  /** Of the file's bytes. */
  sha256: string;
}

/** Whatever the file holds, it reads the same. */
function inspect({ index, reads }: Tool, origin: Origin) {
  const id = `document:${shortDigest(JSON.stringify(origin))}`;
  index.db.prepare("DELETE FROM documents WHERE id = ?").run(id);
  insertRows(index.db, "documents", [
    {
      id,
      ...origin,
      page_count: PAGES.length,
      extracted_at: ago(0),
      pages: PAGES,
      highlights: HIGHLIGHTS,
    },
  ]);
  return readDocument(reads, id);
}

export const documentCommands: Commands = {
  "document show {id} --json": ({ reads }, { id }) => readDocument(reads, id!),
  "document local {path} --json": (tool, { path }) =>
    inspect(tool, {
      source_kind: "local",
      source_ref: path!,
      name: basename(path!),
      sha256: sha256(readFileSync(path!)),
    }),
  "document gmail {id} {name} --json"(tool, { id, name }) {
    const { attachments } = readMessageDetail(tool.reads, id!);
    if (!attachments.some((file) => (file as { name?: string }).name === name))
      throw new Error("The message has no such attachment.");
    return inspect(tool, { source_kind: "gmail", source_ref: id!, name: name!, sha256: sha256(name!) });
  },
};
