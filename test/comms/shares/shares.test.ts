import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { CommsBridge } from "@main/comms/comms-bridge";
import { CommsClientShareService } from "@main/comms/shares/comms-client-share-service";
import { HostedError } from "@main/hosted/hosted-error";
import { createSecureCodec } from "@main/hosted/secure-codec";
import { CONVERSATIONS, messageId, startComms } from "@test/support/comms";
import { createFakeShell } from "@test/support/fake-shell";
import { openConnections, signIn } from "@test/support/hosted-connection";
import { startHostedService } from "@test/support/hosted-service";
import { setEnv } from "@test/support/stand-ins";
import Sqlite from "better-sqlite3";
import { expect, onTestFinished, test } from "vitest";

const PATH = "/api/v2/enterprise/client-conversations";
const AGENCY = "agency";
const DUNN = "p_dunn";

/** The sample's conversations, read by the host itself, and the service that they are shared over. */
async function connected() {
  const { indexPath } = startComms();
  setEnv({ MORLEX_ORU_COMMS_ENGINE: "ts" });
  const service = await startHostedService();
  const { secrets } = createFakeShell();
  const { hosted, directory } = openConnections(undefined, secrets);
  const { binding } = await signIn(hosted, service, "office", AGENCY);
  const bridge = new CommsBridge();
  const db = new Sqlite(indexPath);
  onTestFinished(() => {
    bridge.dispose();
    db.close();
  });
  const codec = createSecureCodec(secrets, () => new HostedError("storage"));
  return {
    service,
    hosted,
    db,
    account: binding.accountId,
    storePath: join(directory, "client-conversation-shares.v1.bin"),
    codec,
    shares: new CommsClientShareService(directory, codec, hosted, bridge),
    shared: async () => (await service.state(AGENCY)).sharedConversations,
    /** The sizes of the batches so far, by the messages in each. */
    batches: async () =>
      (await service.log())
        .filter(({ path }) => path.endsWith("/batches"))
        .map(({ body }) => (body as { messages: unknown[] }).messages.length),
  };
}

test("a conversation is shared whole, signed and in batches, and renewed by each sync", async () => {
  const { shares, shared, batches, account, storePath, db } = await connected();
  const preview = await shares.preview(CONVERSATIONS.family);
  expect(preview).toMatchObject({
    conversationId: CONVERSATIONS.family,
    provider: "whatsapp",
    chatName: "Dunn Family",
    sourceAccountId: "phone",
    count: 45,
    senders: expect.arrayContaining(["Mara", "Tom"]),
    coverageNote: "Linked-device local index; full phone history is unverified.",
  });
  expect(await shares.hasShares(account)).toBe(false);

  const attached = await shares.attach("office", CONVERSATIONS.family, DUNN);
  expect(attached).toEqual({ shareId: expect.any(String), preview, syncPending: false });
  const [conversation] = await shared();
  expect(conversation).toMatchObject({
    id: attached.shareId,
    partnerId: DUNN,
    coverageFirstAt: preview.firstAvailableAt,
    coverageLastAt: preview.lastAvailableAt,
    lastSyncAt: expect.any(String),
  });
  expect(conversation!.messages).toHaveLength(45);
  expect(await batches()).toEqual([20, 20, 5, 0]);
  expect(await shares.hasShares(account)).toBe(true);
  expect(await shares.hasShares("somebody else")).toBe(false);
  expect(readFileSync(storePath, "latin1")).not.toContain("whatsapp");

  db.prepare("UPDATE messages SET text = 'Changed' WHERE id = ?").run(messageId("W1"));
  expect(await shares.syncAll(account)).toEqual({ attempted: 1, failed: 0 });
  const [renewed] = await shared();
  expect(renewed!.messages.map(({ text }) => text)).toContain("Changed");

  await shares.detach("office", attached.shareId);
  expect(await shared()).toEqual([]);
  expect(await shares.hasShares(account)).toBe(false);
});

test("long messages are sent in batches that the service takes", async () => {
  const { shares, shared, batches, db } = await connected();
  db.prepare("UPDATE messages SET text = ? WHERE chat_id LIKE 'whatsapp:%'").run("\u0001é".repeat(10_000));
  const { syncPending } = await shares.attach("office", CONVERSATIONS.family, DUNN);
  expect(syncPending).toBe(false);
  expect((await shared())[0]!.messages).toHaveLength(48);
  expect(Math.max(...(await batches()))).toBe(6);
});

test("a share whose making was interrupted is made again with its key", async () => {
  const { service, shares, shared, account } = await connected();
  await service.fault({ mode: "drop-after", method: "POST", path: PATH });
  await expect(shares.attach("office", CONVERSATIONS.family, DUNN)).rejects.toThrow("offline");
  expect(await shares.hasShares(account)).toBe(false);
  // The service has the first key already, and would refuse another.
  await service.fault({ mode: "drop-before", path: `${PATH}/*` });
  expect(await shares.attach("office", CONVERSATIONS.family, DUNN)).toMatchObject({ syncPending: true });
  expect(await shared()).toHaveLength(1);
  expect(await shares.syncAll(account)).toEqual({ attempted: 1, failed: 0 });

  const { id } = (await shared())[0]!;
  await service.fault({ mode: "refuse", method: "DELETE", path: `${PATH}/${id}`, status: 403 });
  await expect(shares.detach("office", id)).rejects.toThrow("access-denied");
  expect(await shares.hasShares(account)).toBe(true);
});

test("a share that was removed elsewhere can be put away, and is no failed sync until then", async () => {
  const { service, hosted, shares, shared, account } = await connected();
  const { shareId } = await shares.attach("office", CONVERSATIONS.family, DUNN);
  const other = await shares.attach("office", CONVERSATIONS.ben, DUNN);
  const body = JSON.stringify({ confirmShareId: shareId });
  await hosted.enterpriseCommsRequest("office", `${PATH}/${shareId}`, "DELETE", body);
  expect(await shares.syncAll(account)).toEqual({ attempted: 2, failed: 0 });
  await service.fault({ mode: "refuse", method: "GET", path: PATH, status: 503 });
  await expect(shares.detach("office", shareId)).rejects.toThrow("access-denied");
  await shares.detach("office", shareId);
  expect(await shares.syncAll(account)).toEqual({ attempted: 1, failed: 0 });

  await service.fault({ mode: "drop-after", method: "DELETE", path: `${PATH}/*` });
  await shares.detach("office", other.shareId);
  expect([await shared(), await shares.hasShares(account)]).toEqual([[], false]);
});

test("sharing and removing at once lose nothing", async () => {
  const { shares, shared, account } = await connected();
  const { shareId } = await shares.attach("office", CONVERSATIONS.family, DUNN);
  await Promise.all([
    shares.attach("office", CONVERSATIONS.ben, DUNN),
    shares.attach("office", CONVERSATIONS.ben, DUNN),
    shares.attach("office", CONVERSATIONS.mail, "p_moreau"),
    shares.detach("office", shareId),
  ]);
  expect((await shared()).map(({ provider }) => provider).sort()).toEqual(["email", "imessage"]);
  expect(await shares.syncAll(account)).toEqual({ attempted: 2, failed: 0 });
});

test("only a conversation that is what it says can be shared, and only with its client", async () => {
  const { service, hosted, shares, db, codec, storePath } = await connected();
  await signIn(hosted, service, "travel");
  const attach = (workspace: string, conversation: string, partner: string) => () =>
    shares.attach(workspace, conversation, partner);
  const change =
    (sql: string, conversation = CONVERSATIONS.family) =>
    () => {
      db.exec(
        `BEGIN; UPDATE messages SET ${sql} WHERE account || ':' || chat_id = '${conversation}'; COMMIT`,
      );
      return shares.preview(conversation);
    };
  const elsewhere = "Switch Oru to a connected Morlex Enterprise workspace first";
  const mismatch = "A source message did not match the selected conversation";
  const refusals: [act: () => Promise<unknown>, message: string][] = [
    [attach("unknown", CONVERSATIONS.family, DUNN), elsewhere],
    [attach("travel", CONVERSATIONS.family, DUNN), elsewhere],
    [attach("office", CONVERSATIONS.family, "dunn"), "Invalid client record"],
    [attach("office", CONVERSATIONS.family, "p_unknown"), "Assign a client team first"],
    [
      attach("office", CONVERSATIONS.family, "p_moreau"),
      "The selected WhatsApp group does not match this client",
    ],
    [() => shares.detach("office", "../other"), "Invalid share"],
    [() => shares.preview("x".repeat(257)), "Invalid conversation"],
    [change("source_id = 'short'"), mismatch],
    [change("source_id = 'long-enough', sender = ''"), mismatch],
    [change("sender = 'Mara', at = 'soon'"), mismatch],
    [
      change("at = '2026-05-01T10:00:00.000Z', text = printf('%.20001c', 'x')"),
      "A source message is too long to share",
    ],
    [change("channel = 'signal'", CONVERSATIONS.ben), "Choose one indexed conversation"],
  ];
  for (const [act, message] of refusals) await expect(act(), message).rejects.toThrow(message);
  expect((await service.state(AGENCY)).sharedConversations).toEqual([]);

  // A notice that never ends as one does must not hold up the host.
  const started = performance.now();
  expect(await change(`text = 'Reacted' || printf('%.19000c', ' ') || 'x'`)()).toMatchObject({ count: 48 });
  expect(performance.now() - started).toBeLessThan(2_000);

  writeFileSync(storePath, await codec.encrypt(JSON.stringify([{ shareId: "x" }])));
  await expect(shares.hasShares("x")).rejects.toThrow("Saved client conversation shares are unavailable");
});
