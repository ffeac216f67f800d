import { readFile } from "node:fs/promises";
import { writeFileAtomic } from "@main/storage/atomic-write";
import { parseJson } from "@shared/util/json";
import type { z } from "zod";

/** A long text behind a line of JSON that tells what it is. As JSON itself, it would hold up everything else. */
export const writeHeadedFile = (path: string, head: object, text: string): Promise<void> =>
  writeFileAtomic(path, `${JSON.stringify(head)}\n${text}`);

/** Null when it is missing or damaged. */
export async function readHeadedFile<Head>(
  path: string,
  headSchema: z.ZodType<Head>,
): Promise<{ head: Head; text: string } | null> {
  const content = await readFile(path, "utf8").catch(() => "");
  const headEnd = content.indexOf("\n");
  const head = headSchema.safeParse(parseJson(content.slice(0, Math.max(headEnd, 0))));
  return head.success ? { head: head.data, text: content.slice(headEnd + 1) } : null;
}
