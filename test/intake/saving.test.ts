/*
 * Saves documents through the intake service while something goes wrong: the host dies, replies
 * get lost, the disk is full, the destination changes or the account is switched. Most tests go
 * the same way: `hand` starts a batch and waits for its analysis, the fault strikes during `save`,
 * and `finish` or a second `save` takes the batch up again. What then counts is that the document
 * is there once and nothing is left pending. Two tests also alter the stored batches directly,
 * between two hosts on the same directory.
 */
import { readdirSync } from "node:fs";
import { join } from "node:path";
import { createFileIntakeService } from "@main/intake/file-intake-service";
import type { IntakeDestination } from "@shared/intake/file-intake";
import type { IntakeBatch } from "@shared/intake/intake-batch";
import { contentItem, contentPage, contentSnapshot } from "@test/support/content";
import { openRegistry } from "@test/support/content-registry";
import { createPage } from "@test/support/content-store";
import { createFakeConnections, hostedBinding } from "@test/support/fake-connections";
import { tempDir } from "@test/support/sandbox";
import Sqlite from "better-sqlite3";
import { describe, expect, onTestFinished, test } from "vitest";
import { dieAt } from "../records/journals/interruptions";
import type { Around } from "../records/journals/practice";
import { HOME, openIntake, upload } from "./open-intake";

/**
 * Takes the place of the real extraction, so that no test here waits for a document to be read.
 */
const readDocument = async (name: string) => ({ text: `Text of ${name}`, partial: false, attachments: [] });

type Intake = Awaited<ReturnType<typeof openIntake>>;
type Host = ReturnType<Intake["start"]>;

/**
 * Asks the host for destinations that suit the text and takes the first record among them, so it
 * needs the hosted service.
 */
const trip = async ({ intake }: Host): Promise<IntakeDestination> =>
  (await intake.candidates("w", "Japan in spring")).find(({ kind }) => kind === "shared")!;

/**
 * The bytes derive from the name: another name is another document, and the same name handed in
 * twice is a duplicate.
 */
async function hand(host: Host, name: string, destination: IntakeDestination): Promise<IntakeBatch> {
  const { id } = await host.intake.start("w", {
    files: [upload(name, `Bytes of ${name}`)],
    destination,
    ai: false,
  });
  return host.settled(id);
}

/** As the user does it: resumes the batch, and saves again. */
async function finish({ intake, settled }: Host, id: string): Promise<IntakeBatch> {
  // A restart leaves an unfinished batch paused, so it has to be resumed before it can settle. By
  // then the document may have been saved already, and a second save is left out.
  const { paused } = await intake.read("w", id);
  if (paused) await intake.resume("w", { id, ai: false });
  const batch = await settled(id);
  return batch.items[0]!.status === "saved" ? batch : intake.save("w", batch);
}

/**
 * `choose` gets the host because a record has to be looked up; the pages are fixed.
 */
const PLACES = {
  "a page in the workspace's folder": { isHosted: false, choose: async () => HOME },
  "a hosted page": { isHosted: true, choose: async () => ({ ...HOME, kind: "page" }) as IntakeDestination },
  "a record": { isHosted: true, choose: trip },
};

async function countOf({ registry, records }: Host, { name, destination }: IntakeBatch["items"][number]) {
  // The search takes a name as its text, so the names in a test must not match one another.
  if (destination?.kind === "shared") return (await records.documents("w", { search: name })).total;
  const { items } = await (await registry.store("w")).snapshot();
  return items.filter((item) => item.name === name).length;
}

describe.each(Object.entries(PLACES))("Filing on %s", (_name, { isHosted, choose }) => {
  test("happens once when the host dies before or after any of its steps", { timeout: 200_000 }, async () => {
    const { start } = await openIntake({ isHosted, readDocument });
    // Moment 0, 1, 2 and so on, until a save gets through before its moment comes. The number of
    // steps needn't be known, and a step added later is covered too.
    for (let moment = 0, outcome = "dead"; outcome === "dead"; moment++) {
      let around: Around = async (call) => call();
      // Looks up `around` at each call. The analysis thus runs undisturbed, and the deadly one
      // takes over just before the save.
      const host = start((call) => around(call));
      const batch = await hand(host, `death-${moment}.txt`, await choose(host));
      const dying = dieAt(moment);
      around = dying.around;
      // The save of a dead host may never settle, so its death has to end the wait as well.
      outcome = await Promise.race([host.intake.save("w", batch).then(() => "finished"), dying.death]);
      host.stop();

      const next = start();
      const { items } = await finish(next, batch.id);
      expect(items, `${moment}`).toMatchObject([{ status: "saved", saved: { indexState: "ready" } }]);
      expect(await countOf(next, items[0]!), `${moment}`).toBe(1);
      expect(await next.intake.pending("w")).toEqual([]);
      // The hosted connection keeps requests of its own, which must be used up too.
      if (isHosted) expect(await next.hosted.pendingRequests("w")).toEqual([]);
      next.stop();
    }
  });
});

test("a filing whose reply is lost is sent again unchanged", async () => {
  const { start, service } = await openIntake({ isHosted: true, readDocument });
  const host = start();
  const destination = await trip(host);
  const paths = ["/documents/stage", "/documents/upload/*", "/documents/finalize"];
  for (const path of paths) {
    for (const mode of ["drop-before", "drop-after"] as const) {
      // Mode and path are in the name, so each of the six rounds counts its own document.
      const batch = await hand(host, `${mode} ${paths.indexOf(path)}.txt`, destination);
      await service!.fault({ path, mode });
      const failed = await host.intake.save("w", batch);
      expect(failed).toMatchObject({
        active: false,
        paused: false,
        items: [{ status: "failed", error: "offline" }],
      });
      const { request } = failed.items[0]!;
      // The request is kept to be sent again unchanged, but without a second copy of the bytes.
      expect(request).not.toHaveProperty("contentBase64");
      // What is on its way can't be changed any more.
      const reviewed = await host.decide(failed, { name: "other.txt", skipped: true });
      const { items } = await host.intake.save("w", reviewed);
      // The same request and "saved": neither the new name nor the skipping has taken effect. One
      // document in the end, whether the call was dropped before or after.
      expect(items).toMatchObject([{ status: "saved", request }]);
      expect(await countOf(host, items[0]!)).toBe(1);
    }
  }
});

/** Changes the stored batches behind the host's back; answers what they were, the one changed last at the end. */
function changeStored(directory: string, sql: string): string[] {
  const [folder] = readdirSync(join(directory, "file-intake"));
  const db = new Sqlite(join(directory, "file-intake", folder!, "intake.sqlite"));
  // Read before `sql` runs, so a caller sees what the host had left, not its own change.
  const data = db.prepare<[], string>("SELECT data FROM batches ORDER BY rowid").pluck().all();
  db.exec(sql);
  db.close();
  return data;
}

test("the bytes of a filed document are kept once, and a finished batch is never read for a list", async () => {
  const { start, directory } = await openIntake({ isHosted: true, readDocument });
  const host = start();
  await host.intake.save("w", await hand(host, "a.txt", await trip(host)));
  host.stop();

  // What earlier versions left.
  const kept = changeStored(
    directory,
    `DROP TABLE finished_batches;
    UPDATE batches SET data = json_set(data, '$.items[0].request.contentBase64', 'eA==')`,
  );
  // The rows from before the change: the present host has stored no bytes in the request.
  expect(kept[0]).not.toContain("contentBase64");
  // The first run has to clear out the bytes and note the batch as finished. Its data then becomes
  // "unread", which isn't JSON, so the second run would stumble if it read the batch for its list.
  for (let run = 0; run < 2; run++) {
    const next = start();
    expect(await next.intake.pending("w")).toEqual([]);
    next.stop();
    expect(changeStored(directory, "UPDATE batches SET data = 'unread'")[0]).not.toContain("contentBase64");
  }
});

test("a list doesn't wait for the many bytes that earlier versions left, and misses no import in the end", async () => {
  const { start, directory } = await openIntake({ isHosted: true, readDocument });
  const host = start();
  const destination = await trip(host);
  const unfinished = await hand(host, "unfinished.txt", destination);
  await host.intake.save("w", await hand(host, "filed.txt", destination));
  host.stop();
  // Without a WHERE, both batches get 34,000,000 characters, since `hex` writes two for each of
  // the 17,000,000 zero bytes. That is enough for the clearing to outlast the first list.
  changeStored(
    directory,
    `DROP TABLE finished_batches;
    UPDATE batches
    SET data = json_set(data, '$.items[0].request', json_object('contentBase64', hex(zeroblob(17000000))))`,
  );

  const next = start();
  // Empty although one import is unfinished: the list is answered before the old batches have been
  // gone through.
  expect(await next.intake.pending("w")).toEqual([]);
  // The one message that they have been. False says that nothing was saved, just that the list is
  // worth reading again.
  await expect.poll(() => next.changed.mock.calls, { timeout: 30_000 }).toEqual([["w", false]]);
  expect(await next.intake.pending("w")).toMatchObject([{ id: unfinished.id, paused: true }]);
  next.stop();
  expect(changeStored(directory, "").join("")).not.toContain("contentBase64");
});

test("what a full disk interrupted can be taken up again", async () => {
  const { start } = await openIntake({ readDocument });
  let isFull = false;
  let refusals = 0;
  // Once the disk is full, each step through `around` fails before it is carried out.
  const host = start(async (call) => {
    if (!isFull) return call();
    refusals++;
    throw new Error("The disk is full.");
  });
  const { intake, changed } = host;
  /** From the step on that tells the page of so many changes. */
  const fillAfter = (changes: number) => {
    // Counts anew for each call: with 2, the first change is still told on a working disk, and the
    // second fills it.
    let count = 0;
    changed.mockImplementation(() => {
      isFull = ++count >= changes;
    });
  };
  const free = () => {
    isFull = false;
    // Takes the counter away as well; otherwise the next change would fill the disk again.
    changed.mockReset();
  };

  fillAfter(2);
  const { id } = await intake.start("w", { files: [upload("a.txt", "a")], destination: HOME, ai: false });
  // More than one refusal means that a further step was tried after the first had failed, so the
  // host couldn't store that failure either.
  await expect.poll(() => refusals).toBeGreaterThan(1);
  free();
  // The pause ends the state in which the batch got stuck, and the resume starts its analysis
  // afresh.
  await intake.pause("w", id);
  await intake.resume("w", { id, ai: false });
  const batch = await host.settled(id);

  fillAfter(2);
  // Two saves of the same batch at once: both must fail, and neither may be left waiting for the
  // other.
  const [saving, again] = await Promise.allSettled([intake.save("w", batch), intake.save("w", batch)]);
  expect([saving.status, again.status]).toEqual(["rejected", "rejected"]);
  free();
  // The document counts as failed, not as still being saved, which is what lets `finish` save it
  // again.
  expect(await intake.pause("w", id)).toMatchObject({ active: false, items: [{ status: "failed" }] });
  expect(await finish(host, id)).toMatchObject({ active: false, items: [{ status: "saved" }] });
});

test("a document that changed places or is there already waits for the user", async () => {
  const { start, service } = await openIntake({ isHosted: true, readDocument });
  const host = start();
  const destination = await trip(host);
  // All three are analysed before the first is filed, so the duplicate can't show until `same` is
  // saved.
  const batch = await hand(host, "a.txt", destination);
  const same = await hand(host, "a.txt", destination);
  const other = await hand(host, "b.txt", destination);
  await host.intake.save("w", batch);

  const refused = await host.intake.save("w", same);
  // Nothing is filed yet: the answer names the duplicate and leaves the choice to the user. With
  // `reuse` set, the next save refers to the existing document by `reuseId`.
  expect(refused.items).toMatchObject([{ error: "conflict", duplicate: { name: "a.txt" }, reuse: false }]);
  const { items } = await host.intake.save("w", await host.decide(refused, { reuse: true }));
  expect(items).toMatchObject([{ status: "saved", request: { reuseId: expect.any(String) } }]);

  // Changes the trip after `other` got it as its destination, so the user's choice rests on an
  // outdated record.
  await service!.record("trip", "trip-japan", { name: "Japan in autumn" });
  expect((await host.intake.save("w", other)).items).toMatchObject([{ status: "failed", error: "conflict" }]);
});

test("an interrupted filing whose page has gone to the trash can go to another one", async () => {
  const { start } = await openIntake({ readDocument });
  const host = start();
  const store = host.registry.get("w");
  store.command(createPage("guide", { title: "Guide" }));
  const batch = await hand(host, "a.txt", { kind: "private", pageId: "guide", title: "Guide" });
  const { fileIntake } = store;
  // Fails in place of the filing, so nothing reaches the page, but the item already holds a
  // `privateRequest` for "guide".
  store.fileIntake = () => {
    throw new Error("The disk is full.");
  };
  const interrupted = await host.intake.save("w", batch);
  expect(interrupted.items).toMatchObject([{ status: "failed", privateRequest: {} }]);
  store.fileIntake = fileIntake;
  store.command({ type: "trash-page", id: "guide", expectedPages: [{ id: "guide", revision: 1 }] });

  // The repeated request meets a page in the trash and ends as a conflict. That releases the item:
  // unlike a filing whose reply was lost, it takes a new destination.
  const refused = await host.intake.save("w", interrupted);
  expect(refused.items).toMatchObject([{ status: "failed", error: "conflict" }]);
  const moved = await host.decide(refused, { destination: HOME });
  expect((await host.intake.save("w", moved)).items).toMatchObject([{ status: "saved" }]);
});

test("a save ends where the workspace gets another account, and waits there with its batch", async () => {
  const { registry } = openRegistry("w");
  const { hosted, connect, answer } = createFakeConnections();
  const [mine, other] = [hostedBinding("mine"), hostedBinding("other")];
  registry.configureHosted(hosted, () => "w");
  connect("w", mine);
  const own = contentSnapshot({ contentWorkspaceId: "mine", pages: [contentPage("home")] });
  answer.mockImplementation((method) => {
    if (method !== "fileIntake") return { ok: true, value: own };
    // The account changes while the first filing is under way, and its answer still comes. The
    // first document is therefore filed under "mine", and the save must stop before the second.
    connect("w", other);
    return { ok: true, value: contentItem("filed", { indexState: "ready" }) };
  });
  // Record documents can't be reached in this test, which filing on a page has to do without.
  const records = {
    connectionIdentity: async () => "c",
    documents: () => Promise.reject(new Error("offline")),
  };
  const intake = createFileIntakeService({
    directory: tempDir("data"),
    registry,
    records: records as never,
    changed() {},
    readDocument,
  });
  onTestFinished(intake.close);
  const destination = { ...HOME, kind: "page" };
  const files = [upload("a.txt", "a"), upload("b.txt", "b")];
  const { id } = await intake.start("w", { files, destination, ai: false });
  await expect.poll(() => intake.read("w", id)).toMatchObject({ active: false });
  await expect(intake.save("w", await intake.read("w", id))).rejects.toMatchObject({ code: "disconnected" });
  // The batch belongs to the account it was started with, so it can't be read while the other one
  // is connected.
  await expect(intake.read("w", id)).rejects.toMatchObject({ code: "unavailable" });
  // Back with the first account, the batch is there again and paused: "a.txt" kept as saved,
  // "b.txt" untouched and still in review.
  connect("w", mine);
  expect(await intake.read("w", id)).toMatchObject({
    active: false,
    paused: true,
    items: [{ status: "saved", saved: { localId: "filed" } }, { status: "review" }],
  });
});
