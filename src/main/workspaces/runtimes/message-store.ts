import { appendFile, readdir, readFile, rm, stat } from "node:fs/promises";
import { join } from "node:path";
import { appLog } from "@main/log/app-log";
import { getGuiDataPath } from "@main/storage/app-data-paths";
import { writeFileAtomic } from "@main/storage/atomic-write";
import { readJsonFile, writeJsonFile } from "@main/storage/json-file";
import { type HandedMessage, handedMessageSchema, type SentMessage } from "@shared/engine/sent-message";
import { createKeyedQueue } from "@shared/util/serial-queue";
import { z } from "zod";
import { findSaid, saidSince } from "./said-messages";

const FOLDER = "sent-messages";
/** The ids of those that ended well, a line for each: a page may have ended before it heard of one. */
const SETTLED = "settled.txt";

const recordSchema = handedMessageSchema.omit({ runtimeId: true }).extend({
  workspaceId: z.string(),
  sentAt: z.number(),
  /** The conversation that is to hold it, and the size of its file before. Without one, no engine has seen it. */
  place: z.object({ sessionPath: z.string(), size: z.number() }).optional(),
  /** It goes back, whatever the file says. */
  isReturned: z.boolean().optional(),
});

export type MessageRecord = z.infer<typeof recordSchema>;

const fileOf = (id: string) => join(getGuiDataPath(FOLDER), `${id}.json`);
const settledPath = () => join(getGuiDataPath(FOLDER), SETTLED);

const readSettled = () =>
  readFile(settledPath(), "utf8").then(
    (text) => text.split("\n"),
    () => [],
  );

const sizeOf = (path: string) =>
  stat(path).then(
    ({ size }) => size,
    () => 0,
  );

async function readRecords(): Promise<MessageRecord[]> {
  const names = await readdir(getGuiDataPath(FOLDER)).catch(() => []);
  const files = names.filter((name) => name.endsWith(".json"));
  const stored = await Promise.all(files.map((name) => readJsonFile(join(getGuiDataPath(FOLDER), name))));
  return stored
    .flatMap((value) => recordSchema.safeParse(value).data ?? [])
    .sort((a, b) => a.sentAt - b.sentAt);
}

/** Those of the messages that their session files hold. */
export async function saidInSessions(messages: readonly MessageRecord[]): Promise<Set<MessageRecord>> {
  const paths = new Set(messages.flatMap(({ place }) => place?.sessionPath ?? []));
  const said = [...paths].map(async (path) => {
    const own = messages.filter(({ place }) => place?.sessionPath === path);
    const size = Math.min(...own.map(({ place }) => place?.size ?? 0));
    return [...findSaid(own, await saidSince(path, size))];
  });
  return new Set((await Promise.all(said)).flat());
}

/** The messages that the host owns, a file for each, until they are in their conversation or the page has them back. */
export class MessageStore {
  private readonly returned = new Map<string, SentMessage>();
  /** Also those long settled: the page may ask for one after its reload. */
  private readonly known = new Set<string>();
  private readonly inTurn = createKeyedQueue();
  private leftOver?: Promise<void>;

  create({ id, text, draft }: HandedMessage, workspaceId: string): MessageRecord {
    this.known.add(id);
    return { id, workspaceId, text, draft, sentAt: Date.now() };
  }

  /** A full disk holds no message up: the agent may be asked to make room. */
  async keepFor(record: MessageRecord, sessionPath: string | null): Promise<void> {
    record.place = sessionPath ? { sessionPath, size: await sizeOf(sessionPath) } : undefined;
    await this.write(record).catch((error) => {
      appLog.warn("workspaces", "Could not keep a sent message", error);
    });
  }

  /** It is in its conversation, or done. */
  settle(id: string): void {
    void this.noteSettled(id).then(() => this.forget(id));
  }

  /** The same, but its record stays until it is forgotten. */
  noteSettled(id: string): Promise<void> {
    return this.inTurn(SETTLED, () => appendFile(settledPath(), `${id}\n`)).catch((error) =>
      appLog.warn("workspaces", "Could not note a settled message", error),
    );
  }

  async settledWritten(): Promise<void> {
    await this.inTurn(SETTLED, () => {});
  }

  /** The page has it back. */
  forget(id: string): void {
    this.returned.delete(id);
    this.inTurn(id, () => rm(fileOf(id), { force: true })).catch((error) => {
      appLog.warn("workspaces", "Could not forget a sent message", error);
    });
  }

  giveBack(record: MessageRecord, reason?: string): void {
    record.isReturned = true;
    const { id, workspaceId, text, sentAt, draft, place } = record;
    const returned = { draft, reason, sessionPath: place?.sessionPath };
    this.returned.set(id, { id, workspaceId, text, sentAt, returned });
    // Where the disk refuses, the session file will tell as much.
    this.write(record).catch(() => {});
  }

  /** Undefined once the page has stored it. */
  returnedMessage(id: string): SentMessage | undefined {
    return this.returned.get(id);
  }

  /** For a page that has just started: all that goes back, and which of the given ids never reached the host. */
  async recover(ids: readonly string[]) {
    const unknown = ids.filter((id) => !this.known.has(id));
    this.leftOver ??= this.settleLeftOver(ids);
    await this.leftOver;
    return {
      returned: [...this.returned.values()].sort((a, b) => a.sentAt - b.sentAt),
      unknown: unknown.filter((id) => !this.known.has(id)),
    };
  }

  /** No engine will say any more what an earlier run of the application left. */
  private async settleLeftOver(ids: readonly string[]): Promise<void> {
    const left = (await readRecords()).filter(({ id }) => !this.known.has(id));
    const settled = new Set(await readSettled());
    for (const id of [...settled, ...left.map((record) => record.id)]) this.known.add(id);
    const said = await saidInSessions(left.filter(({ isReturned }) => !isReturned));
    for (const record of left) {
      if (settled.has(record.id)) this.forget(record.id);
      else if (said.has(record)) this.settle(record.id);
      else this.giveBack(record);
    }
    // The page will never ask for the others.
    if (settled.size > ids.length) void this.dropSettled(ids);
  }

  private async dropSettled(wanted: readonly string[]): Promise<void> {
    await this.inTurn(SETTLED, async () => {
      const kept = (await readSettled()).filter((id) => wanted.includes(id));
      await writeFileAtomic(settledPath(), kept.map((id) => `${id}\n`).join(""));
    }).catch((error) => appLog.warn("workspaces", "Could not drop the settled messages", error));
  }

  private write(record: MessageRecord): Promise<void> {
    return this.inTurn(record.id, () => writeJsonFile(fileOf(record.id), record));
  }
}
