/*
 * Files documents with a hosted service that runs for the test, and checks what becomes of them
 * when answers are lost, records change or names coincide. openAgency prepares a connected
 * workspace and gives helpers that share its id. A document goes through `hand`, which waits until
 * it has been read, then through `decide` for edits and `save` for the filing. Each helper returns
 * the batch as it then stands, and the next one is given that batch, because it carries the
 * revision.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import type { IntakeItemEdit } from "@shared/intake/file-intake";
import type { IntakeBatch } from "@shared/intake/intake-batch";
import { startHost } from "@test/support/host";
import { startHostedService } from "@test/support/hosted-service";
import { freshHome, tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";
import { upload } from "./open-intake";

/**
 * Turns a refusal into a thrown error, so that a test stops at the call that failed. Where a
 * refusal is expected, the reply itself is compared.
 */
function unwrap<Value>(reply: { ok: true; value: Value } | { ok: false; error: string }): Value {
  if (!reply.ok) throw new Error(reply.error);
  return reply.value;
}

/** The workspace of an agency, as its user works in it. */
async function openAgency() {
  freshHome();
  const service = await startHostedService();
  const { bridge, shell } = await startHost();
  const { hosted, intake, workspace } = bridge;
  const { id } = await workspace.create("alpha", tempDir("alpha"));
  await workspace.setActive(id);
  // Connecting takes three steps in this order: the start yields a code, the service approves it,
  // and the poll fetches the outcome.
  const { userCode } = unwrap(await hosted.start(id, service.origin));
  await service.approve(userCode);
  unwrap(await hosted.poll(id));

  // Titles go on after the name, so the first one that begins with the given words is taken. The
  // `!` only quiets the types: without a match the result is undefined.
  const placeOf = async (title: string) =>
    unwrap(await intake.candidates(id, "")).find((place) => place.title.startsWith(title))!;

  /** Hands in a document for a trip, and waits until it has been read. */
  async function hand(name: string, title: string): Promise<IntakeBatch> {
    // The bytes depend on the name alone, so handing in the same name twice gives the same
    // document. The duplicate test rests on this.
    const files = [upload(name, `Bytes of ${name}`)];
    const started = unwrap(await intake.start(id, { files, destination: await placeOf(title), ai: false }));
    const read = async () => unwrap(await intake.read(id, started!.id));
    await expect.poll(read, { timeout: 60_000 }).toMatchObject({ active: false });
    return read();
  }
  // Lays the same edit over every item and sends them all back, which suits the batches of one
  // document used here.
  const decide = async ({ id: batchId, revision, items }: IntakeBatch, edit: Partial<IntakeItemEdit>) =>
    unwrap(
      await intake.review(id, { id: batchId, revision, items: items.map((item) => ({ ...item, ...edit })) }),
    );
  const save = async (batch: IntakeBatch) => unwrap(await intake.save(id, batch));
  return { ...bridge, id, service, shell, placeOf, hand, decide, save };
}

test("an interrupted filing whose trip has changed meanwhile is given back to the user, and can be saved", async () => {
  const { service, hand, save, decide } = await openAgency();
  const batch = await hand("ticket.txt", "trip-japan");
  // The closing request does not get through. The item fails as "offline" but keeps its `request`,
  // with which the next save can go on.
  await service.fault({ path: "/documents/finalize", mode: "drop-before" });
  const interrupted = await save(batch);
  expect(interrupted.items).toMatchObject([{ status: "failed", error: "offline", request: {} }]);

  // The trip changes between the two attempts, so the kept request no longer fits. It is dropped
  // with the conflict, and a new decision can be saved afresh.
  await service.record("trip", "trip-japan", { status: "completed" });
  const refused = await save(interrupted);
  expect(refused.items).toMatchObject([{ status: "failed", error: "conflict" }]);
  expect(refused.items[0]).not.toHaveProperty("request");
  const renamed = await decide(refused, { name: "ferry.txt" });
  expect((await save(renamed)).items).toMatchObject([{ status: "saved", name: "ferry.txt" }]);
});

test("people who are called alike are told apart where a document is filed", async () => {
  const { id, intake, service } = await openAgency();
  // Gives a second traveler the name of the first, so that only the e-mail addresses are left to
  // tell them apart.
  await service.record("traveler", "traveler-luis", { name: "Ana Rivera" });
  const found = unwrap(await intake.candidates(id, "Ana Rivera")).map(({ title }) => title);
  expect(found).toEqual(
    expect.arrayContaining(["Ana Rivera · ana@example.com", "Ana Rivera · luis@example.com"]),
  );
});

test("an accepted duplicate stays accepted after a look at another destination", async () => {
  const { hand, save, decide, placeOf } = await openAgency();
  await save(await hand("ticket.txt", "trip-japan"));
  const again = await hand("ticket.txt", "trip-japan");
  expect(again.items).toMatchObject([{ duplicate: { name: "ticket.txt" } }]);
  const looked = await decide(again, { destination: await placeOf("Workspace") });
  // Returns to the first destination and accepts the duplicate in one edit. Without the acceptance
  // holding after the detour, the save would not go through.
  const accepted = await decide(looked, { destination: again.items[0]!.destination, reuse: true });
  expect((await save(accepted)).items).toMatchObject([{ status: "saved" }]);
});

test("a document that was filed without its ending is saved with it", async () => {
  const { id, zol, content, intake, shell, hand, save, decide } = await openAgency();
  // The name holds a dot, but ".30" must not pass for an ending: ".txt" is still added.
  const batch = await decide(await hand("ticket.txt", "trip-japan"), { name: "Ferry 12.30" });
  const { items } = await save(batch);
  // `Object` loosens the type so that the field can be read, and turns a missing `saved` into an
  // empty object.
  await zol.saveFile(id, Object(items[0]!.saved).reference);
  expect(shell.dialogs.save).toHaveBeenCalledWith({ defaultPath: "Ferry 12.30.txt" });

  // A page keeps its file under a `localId` instead of a reference, so the same rule is tried on
  // this second way.
  const destination = unwrap(await intake.candidates(id, "")).find(({ kind }) => kind === "page")!;
  const onPage = await decide(await hand("visa.txt", "trip-japan"), { name: "Visa", destination });
  const [filed] = (await save(onPage)).items;
  await content.open(id, Object(filed!.saved).localId);
  expect(shell.dialogs.save).toHaveBeenLastCalledWith({ defaultPath: "Visa.txt" });
});

test("a booking is offered by its name and its trip, without ids", async () => {
  const { placeOf } = await openAgency();
  // The first three parts are fixed; what follows the last dot is left open.
  expect((await placeOf("Ryokan Hana")).title).toMatch(/^Ryokan Hana · Rivera · Kyoto · /);
});

test("a file that is added again after a lost answer is there once", async () => {
  const { id, content, service, shell } = await openAgency();
  const file = join(tempDir("documents"), "map.txt");
  writeFileSync(file, "Harbour");
  shell.dialogs.open.mockResolvedValue([file]);
  const [page] = unwrap(await content.get(id)).pages;
  const add = () => content.import(id, page!.id);
  // The service takes the file in, but its answer is lost. Adding it again has to find that file
  // and not make a second one.
  await service.fault({ path: "/api/v1/oru/content/agency/rpc/ingest", mode: "drop-after" });
  expect(await add()).toEqual({ ok: false, error: "offline" });
  expect(unwrap(await add()).items.map(({ name }) => name)).toEqual(["map.txt"]);
  // Whoever has seen it there, and adds it once more, wants another one.
  expect(unwrap(await add()).items).toHaveLength(2);

  await service.fault({ path: "/api/v1/oru/content/agency/rpc/ingest", mode: "drop-after" });
  await add();
  // The two files and the one from the lost answer make three, and the trashed one leaves two. The
  // next add must not settle for the file in the trash, so three are left that are not trashed.
  const { id: fileId, revision } = unwrap(await content.get(id)).items.at(-1)!;
  unwrap(await content.command(id, { type: "trash-file", id: fileId, expectedRevision: revision }));
  expect(unwrap(await add()).items.filter(({ trashed }) => !trashed)).toHaveLength(3);
});
