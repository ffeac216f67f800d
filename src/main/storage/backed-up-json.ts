import { readFile } from "node:fs/promises";
import { parseJson } from "@shared/util/json";
import { createSerialQueue } from "@shared/util/serial-queue";
import type { z } from "zod";
import { writeFileAtomic } from "./atomic-write";
import { writeJsonFile } from "./json-file";

/** A JSON state file with its last good version beside it, under the same name with ".bak" appended. */
export class BackedUpJsonFile<Content> {
  private readonly inTurn = createSerialQueue();
  private readonly backupPath: string;

  constructor(
    private readonly path: string,
    private readonly schema: z.ZodType<Content>,
  ) {
    this.backupPath = `${path}.bak`;
  }

  /** The file's content, else the backup's, else null. */
  async read(): Promise<Content | null> {
    const good = (await this.readIfGood(this.path)) ?? (await this.readIfGood(this.backupPath));
    return good?.content ?? null;
  }

  /** Writes never overlap, and each asks for its content only when its turn has come. */
  write(content: () => Content): Promise<void> {
    return this.inTurn(async () => {
      // A damaged file must not replace the backup: were the write below to fail, nothing good would be left.
      const previous = await this.readIfGood(this.path);
      if (previous) await writeFileAtomic(this.backupPath, previous.text);
      await writeJsonFile(this.path, content(), (stored) => this.schema.safeParse(stored).success);
    });
  }

  private async readIfGood(path: string): Promise<{ text: string; content: Content } | null> {
    const text = await readFile(path, "utf8").catch(() => "");
    const parsed = this.schema.safeParse(parseJson(text));
    return parsed.success ? { text, content: parsed.data } : null;
  }
}
