/*
 * Runs the memory path against a fake hosted service: messages read from a bridge are turned into
 * text records, pushed to the account's personal memory, or kept in an encrypted outbox file when
 * the push can't get through. The helpers build one host on a folder and a keyring, and a restart
 * is a second host on that same pair. Most tests sign in first, set a fault on the memory path,
 * and then compare what the service holds with what the outbox still holds.
 */
import { readFileSync } from "node:fs";
import { rename, rm, writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import { CommsMemoryOutbox } from "@main/comms/memory/comms-memory-outbox";
import { CommsMemoryPushService } from "@main/comms/memory/comms-memory-push-service";
import { previewMemory } from "@main/comms/memory/conversation-memories";
import { rememberMessages } from "@main/comms/memory/remember-messages";
import { CommsOwnerGuard } from "@main/comms/owner-guard";
import { HostedError } from "@main/hosted/hosted-error";
import { createSecureCodec } from "@main/hosted/secure-codec";
import { PERSONAL_CONTENT_WORKSPACE_ID as PERSONAL } from "@shared/content/content-model";
import { createFakeShell } from "@test/support/fake-shell";
import { openConnections, signIn } from "@test/support/hosted-connection";
import { type HostedService, startHostedService } from "@test/support/hosted-service";
import { expect, test, vi } from "vitest";

const MEMORY_PATH = "/api/v1/oru/personal-memory";
const CHAT = "mac:imessage:ben";
/**
 * Ids are 64 characters long, so "1" stands for sixty-four ones. The same digit becomes the day in
 * message(), which makes a higher digit a later message.
 */
const id = (digit: string) => digit.repeat(64);
const message = (digit: string, text: string, sender = "Ben") => ({
  id: id(digit),
  at: `2026-05-0${digit}T10:00:00.000Z`,
  sender,
  text,
});

/** Reads one page with these messages. */
function pageOf(items: object[], conversation: object = { name: "Ben Carter", chat_id: "imessage:ben" }) {
  // The reply is the same whatever is asked, so a test that cares about the request has to check
  // the mock's calls.
  const request = vi.fn(async () => ({
    schema_version: 2 as const,
    operation: "indexed_conversation",
    conversation: { ...conversation, items },
  }));
  return { request };
}

/** The host's memory services; on the same folder and keyring again, the host after a restart. */
function openMemory({
  directory,
  secrets,
}: {
  directory?: string;
  secrets?: ReturnType<typeof createFakeShell>["secrets"];
} = {}) {
  // The codec seals the outbox with this keyring. A restart therefore has to pass on both the
  // folder and the keyring, or the new host could not open what the old one wrote.
  const keyring = secrets ?? createFakeShell().secrets;
  const { hosted, directory: folder } = openConnections(directory, keyring);
  const path = join(folder, "comms-memory-outbox.json");
  const codec = createSecureCodec(keyring, () => new HostedError("storage"));
  const memories = new CommsMemoryPushService(hosted);
  const outbox = new CommsMemoryOutbox(path, codec, memories, hosted);
  const guard = new CommsOwnerGuard(folder);
  // The page has only the messages 1 and 2, so "9" serves as the id of a message that isn't
  // indexed.
  const bridge = pageOf([message("1", "The first thing"), message("2", "The second thing")]);
  return {
    hosted,
    guard,
    outbox,
    memories,
    path,
    codec,
    remember: (...digits: string[]) =>
      rememberMessages({ bridge, hosted, guard, memories, outbox }, CHAT, digits.map(id)),
    restart: () => openMemory({ directory: folder, secrets: keyring }),
  };
}

async function connected() {
  const service = await startHostedService();
  const host = openMemory();
  await signIn(host.hosted, service, PERSONAL, "personal");
  return { service, ...host };
}

/** Until the service is reset. */
const goOffline = (service: HostedService) =>
  service.fault({ mode: "drop-before", path: MEMORY_PATH, times: 100 });
/**
 * Takes the text behind the first ": ", so "Note: a" gives "a". The colons in a timestamp have no
 * space after them and don't split, but a message text with ": " in it would be cut short.
 */
const remembered = async (service: HostedService) =>
  (await service.state()).memories.map(({ value }) => value.split(": ")[1]);

test("a preview shows what would be remembered of the newest messages", async () => {
  // Each message covers one case: white space of any kind, also the non-breaking space, that
  // shrinks to single spaces; a text too slight to be remembered, which gives no record; and a
  // very long text without a sender.
  const items = [
    message("1", " Two\t\n words\u00a0here "),
    message("2", "ok "),
    message("3", "x".repeat(5_000), ""),
  ];
  const bridge = pageOf(items);
  const { conversation, records } = (await previewMemory(bridge, CHAT)) as unknown as {
    conversation: object;
    records: { value: string }[];
  };
  expect(bridge.request).toHaveBeenCalledWith({ kind: "conversationPage", id: CHAT, limit: 8 });
  expect(conversation).toEqual({ id: CHAT, name: "Ben Carter" });
  expect(records).toHaveLength(2);
  expect(records[0]).toEqual({
    id: id("1"),
    at: "2026-05-01T10:00:00.000Z",
    sender: "Ben",
    value: "Ben Carter · 2026-05-01T10:00:00.000Z · Ben: Two words here",
  });
  // The limit of 4,000 counts the whole value. The name, the separator, the time and the ": " take
  // 39 characters, which leaves 3,961 of the 5,000 x's. Without a sender, the text follows the
  // time directly.
  expect(records[1]!.value).toMatch(/^Ben Carter · 2026-05-03T10:00:00\.000Z: x+$/);
  expect(records[1]!.value).toHaveLength(4_000);
  // Without a name the conversation is reported with an empty one, while the remembered text
  // starts with a general word, so that it still reads as a sentence of its own.
  expect(await previewMemory(pageOf(items, {}), CHAT)).toMatchObject({
    conversation: { name: "" },
    records: [{ value: expect.stringMatching(/^Conversation · /) }, {}],
  });
});

test("picked messages are remembered once, however often they are sent", async () => {
  const { service, remember } = await connected();
  // The unknown "9" is left out without an error, as two others remain. The order of picking
  // doesn't matter either: the first memory stored is message 1, though 2 was named first.
  const first = await remember("2", "1", "9");
  expect(first).toEqual({
    schema_version: 2,
    operation: "memory_pushed",
    count: 2,
    memoryIds: expect.any(Array),
  });
  // Equal down to the memory ids, so the service has recognised both messages and handed back the
  // memories it already had.
  expect(await remember("1", "2")).toEqual(first);
  const { memories } = await service.state();
  expect(memories).toHaveLength(2);
  expect(memories[0]).toMatchObject({ kind: "comms", evidence: `message:${id("1")}` });
  // Here nothing is left of the selection, and that is an error rather than a push of zero
  // messages.
  await expect(remember("9")).rejects.toThrow("Select at least one indexed message to remember.");
});

test("what can't be sent now waits, encrypted, also over a restart", async () => {
  const { service, remember, path, restart, outbox } = await connected();
  await goOffline(service);
  expect(await remember("1")).toEqual({ schema_version: 2, operation: "memory_queued", count: 1, queued: 1 });
  expect(await remember("2")).toMatchObject({ queued: 2 });
  // A flush that can't reach the service resolves with the count of what remains. It doesn't
  // reject, and it drops nothing.
  expect(await outbox.flush()).toEqual({ pushed: 0, remaining: 2 });
  // Latin-1 turns each byte into one character, so the sealed bytes can be searched as text
  // without any being lost in decoding.
  expect(readFileSync(path, "latin1")).not.toContain("thing");

  // The new host shares only the file and the keyring with the old one, so what it sends can only
  // come from disk.
  const next = restart();
  await service.reset();
  expect(await next.outbox.flush()).toEqual({ pushed: 2, remaining: 0 });
  expect(await remembered(service)).toEqual(["The first thing", "The second thing"]);
  // An emptied outbox leaves no file behind.
  expect(() => readFileSync(path)).toThrow("ENOENT");
});

test("a refusal that won't pass by itself is told, and nothing waits", async () => {
  // This host was never signed in, so there is no account to queue for, and the call rejects
  // instead of waiting.
  await expect(openMemory().remember("1")).rejects.toThrow("Reconnect personal access to remember in Sefa");
  const { service, remember, outbox } = await connected();
  await service.fault({ mode: "refuse", path: MEMORY_PATH, status: 403 });
  await expect(remember("1")).rejects.toThrow("access-denied");
  // A success status is not enough: the receipt speaks of two memories for one message and lists
  // none, so it counts as a failure.
  await service.fault({
    mode: "refuse",
    path: MEMORY_PATH,
    status: 200,
    body: { data: { count: 2, memories: [] } },
  });
  await expect(remember("1")).rejects.toThrow("Personal memory push returned an incomplete receipt.");
  expect(await outbox.load()).toEqual([]);
});

test("a lost answer leaves one memory", async () => {
  const { service, remember, outbox } = await connected();
  // The service stores the memory and only its answer is lost. To the host this looks like being
  // offline, so the message is queued and sent a second time, and the service must know it again.
  await service.fault({ mode: "drop-after", path: MEMORY_PATH });
  expect(await remember("1")).toMatchObject({ operation: "memory_queued" });
  // The test calls no flush here: the outbox empties by itself once the message is queued.
  await vi.waitFor(async () => expect(await outbox.load()).toEqual([]));
  expect(await remembered(service)).toEqual(["The first thing"]);
});

test("what one account was to remember never reaches another", async () => {
  const { service, remember, outbox, path, restart } = await connected();
  // The connections have a folder of their own beside the outbox file. Moving that folder away
  // changes the account while the outbox stays where it is.
  const connections = join(dirname(path), "hosted-connections");
  await goOffline(service);
  await remember("1");
  // A call to flush joins one that is running, so awaiting it lets a send that is under way end
  // before the folder is moved.
  await outbox.flush();
  await rename(connections, `${connections}-of-ada`);

  const next = restart();
  const other = await startHostedService();
  await signIn(next.hosted, other, PERSONAL, "personal");
  // The second account is offline too, so its message lands in the same file as the first one's.
  // The flush after the reset then has both to choose from, sends its own one and leaves the
  // other.
  await goOffline(other);
  await next.remember("2");
  await next.outbox.flush();
  await other.reset();
  expect(await next.outbox.flush()).toEqual({ pushed: 1, remaining: 1 });
  expect(await remembered(other)).toEqual(["The second thing"]);

  // With the first account's connections back in place, the entry that was passed over goes out to
  // the service it was meant for.
  await rm(connections, { recursive: true });
  await rename(`${connections}-of-ada`, connections);
  await service.reset();
  expect(await restart().outbox.flush()).toEqual({ pushed: 1, remaining: 0 });
  expect(await remembered(service)).toEqual(["The first thing"]);
});

test("messages that belong to one account are not put into the memory of another", async () => {
  const { service, guard, remember, outbox } = await connected();
  // Claims the folder for another user id before anything is remembered, so the signed-in account
  // is refused at the guard. The message is neither sent nor queued.
  await guard.assert("user-bob");
  await expect(remember("1")).rejects.toThrow("Private Comms belongs to another Oru account on this Mac");
  expect(await remembered(service)).toEqual([]);
  expect(await outbox.load()).toEqual([]);
});

test("what is queued during a flush is sent by it", async () => {
  const { service, hosted, outbox } = await connected();
  const identity = (await hosted.identity(PERSONAL))!;
  const queue = (name: string) =>
    outbox.enqueue([{ value: `Note: ${name}`, idempotencyKey: name }], identity);
  await queue("a");
  // The delay holds back the answer, so "a" is already stored while its flush still runs. That is
  // the moment in which the others are queued.
  await service.fault({ mode: "delay", path: MEMORY_PATH, ms: 300 });
  const flush = outbox.flush();
  await vi.waitFor(async () => expect(await remembered(service)).toEqual(["a"]));
  // Both are queued at the same time, and the total of three shows that neither write to the file
  // overwrites the other.
  await Promise.all([queue("b"), queue("c")]);
  // While a flush runs, a further call gets the same promise, so two flushes can't send the same
  // entry side by side.
  expect(outbox.flush()).toBe(flush);
  expect(await flush).toEqual({ pushed: 3, remaining: 0 });
  // One request for each call of enqueue: entries are sent singly and not joined into one push.
  expect((await service.log()).filter(({ path }) => path === MEMORY_PATH)).toHaveLength(3);
});

test("a damaged outbox is refused and left as it is; a damaged entry is left out", async () => {
  const { hosted, outbox, path, codec } = await connected();
  const identity = (await hosted.identity(PERSONAL))!;
  const record = { value: "x", idempotencyKey: "k" };
  // Seals with the host's own codec, so the file decrypts and what is tested is the check of its
  // contents.
  const store = async (value: unknown) => writeFile(path, await codec.encrypt(JSON.stringify(value)));

  await writeFile(path, "no seal");
  const unreadable = "The private memory outbox could not be read.";
  // Adding a record has to read the file first. If it took an unreadable file for an empty one, it
  // would overwrite what is waiting there.
  await expect(outbox.enqueue([record], identity)).rejects.toThrow(unreadable);
  await expect(outbox.flush()).rejects.toThrow(unreadable);
  expect(readFileSync(path, "utf8")).toBe("no seal");
  // This one decrypts well but has another version, which gives a different message than a file
  // that can't be opened.
  await store({ version: 2, entries: [] });
  await expect(outbox.load()).rejects.toThrow("The private memory outbox is invalid.");

  // Entry "0" has too many records with 101, and entry "2" has a record with an empty value. Only
  // "1" is kept, so one bad entry doesn't cost the others.
  const entries = [Array(101).fill(record), [record], [{ ...record, value: "" }]].map((records, n) => ({
    id: `${n}`,
    records,
  }));
  await store({ version: 1, entries });
  expect((await outbox.load()).map((entry) => entry.id)).toEqual(["1"]);
});
