import { existsSync, readdirSync, statSync, truncateSync } from "node:fs";
import { join } from "node:path";
import type { ExtractedDocument } from "@main/intake/extraction/extraction";
import { damagedFiles } from "@main/storage/damaged-files";
import type { FileCategory } from "@shared/content/content-model";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { overwriteTable } from "@test/support/overwrite-table";
import { tempDir } from "@test/support/sandbox";
import Sqlite from "better-sqlite3";
import { expect, onTestFinished, test, vi } from "vitest";
import { docx, email, encryptedPdf, pdf } from "./documents";
import { HOME, openIntake, upload } from "./open-intake";

const NO_TEXT: ExtractedDocument = { text: "", partial: false, attachments: [] };

const refusal = (code: string) => expect.objectContaining({ code });

test("reads, reviews and files a pile of documents, and finds them by their words", async () => {
  const { start } = await openIntake();
  const { intake, registry, settled, changed } = start();
  const files = [
    upload("scan.pdf", pdf([{ scan: "Harbour ticket" }])),
    upload("letter.docx", docx("The ferry leaves at nine.")),
    upload("locked.pdf", encryptedPdf()),
    upload(`${"a".repeat(200)}.rtf`, "{\\rtf"),
    upload(
      "mail.eml",
      email({ text: "See you soon" }, [
        { name: "a.txt", bytes: Buffer.from("first") },
        { name: "a.txt", bytes: Buffer.from("second") },
        { name: "a.zip", bytes: Buffer.from("PK") },
      ]),
    ),
  ];
  const started = await intake.start("w", { files, destination: HOME });
  expect(started).toMatchObject({ active: true, paused: false, revision: 2, ai: true });
  const read = await settled(started.id);
  expect(
    read.items.map(({ name, status, extraction, error, skipped }) => [
      name,
      status,
      extraction,
      error,
      skipped,
    ]),
  ).toEqual([
    ["scan.pdf", "review", "ready", "ai-unavailable", false],
    ["letter.docx", "review", "ready", "ai-unavailable", false],
    ["locked.pdf", "review", "failed", "unreadable", false],
    [`${"a".repeat(176)}.rtf`, "failed", "pending", "invalid-file", false],
    ["mail.eml", "review", "ready", "ai-unavailable", false],
    ["a.txt", "review", "ready", "ai-unavailable", true],
    ["a.txt", "review", "ready", "ai-unavailable", true],
  ]);
  expect(read.items.at(-1)).toMatchObject({ text: "second", optional: true, parentId: read.items[4]!.id });
  expect(read.items[4]).toMatchObject({
    category: "email",
    fields: expect.arrayContaining(["See you soon"]),
  });
  await expect(intake.save("w", read)).rejects.toEqual(refusal("conflict"));

  const items = read.items.map((item) => ({ ...item, skipped: item.skipped || item.mime === "" }));
  const reviewed = await intake.review("w", { ...read, items });
  const saved = await intake.save("w", reviewed);
  expect(saved.items.map(({ status }) => status)).toEqual([
    "saved",
    "saved",
    "saved",
    "failed",
    "saved",
    "review",
    "review",
  ]);
  expect(await intake.pending("w")).toEqual([]);
  expect(changed).toHaveBeenCalledWith("w", true);

  const found = await intake.privateSearch("w", "ticket harb");
  const stored = registry.get("w").snapshot().items;
  expect(stored.map(({ name, subjectId }) => [name, subjectId])).toEqual([
    ["scan.pdf", "home"],
    ["letter.docx", "home"],
    ["locked.pdf", "home"],
    ["mail.eml", "home"],
  ]);
  expect(found).toEqual([stored[0]!.id]);
  expect(await intake.privateText("w", found[0]!)).toMatch(/Harbour ticket/);
  expect(await intake.privateSearch("w", "!!!")).toEqual([]);
});

test("refuses a start as a whole, and stores nothing of it", async () => {
  const { start, directory } = await openIntake();
  const { intake } = start();
  const small = upload("a.txt", "a");
  const large = upload("a.txt", Buffer.alloc(20_971_520, "a"));
  const refused = [
    { files: [] },
    { files: Array(21).fill(small) },
    { files: [...Array(5).fill(large), small] },
    { files: [small, { name: "b.txt", contentBase64: "YQ" }] },
    { files: [small], destination: { kind: "page", pageId: "a.b", title: "" } },
    { files: [small], ai: 1 },
    null,
  ];
  for (const input of refused) await expect(intake.start("w", input)).rejects.toEqual(refusal("invalid"));
  expect(await intake.pending("w")).toEqual([]);
  const [folder] = readdirSync(join(directory, "file-intake"));
  const db = new Sqlite(join(directory, "file-intake", folder!, "intake.sqlite"), { readonly: true });
  expect(
    db.prepare("SELECT (SELECT count(*) FROM batches) + (SELECT count(*) FROM originals)").pluck().get(),
  ).toBe(0);
  db.close();
});

test("a paused batch keeps what it has, and goes on when it is resumed", async () => {
  const readDocument = vi.fn(async (name: string, _bytes: Uint8Array, signal: AbortSignal) => {
    if (name === "slow.txt" && readDocument.mock.calls.length < 3)
      await new Promise((_resolve, reject) =>
        signal.addEventListener("abort", () => reject(new Error("paused"))),
      );
    return { ...NO_TEXT, text: `Text of ${name}` };
  });
  const suggest = vi.fn(async () => null);
  const { start } = await openIntake({ readDocument, suggest });
  const { intake, settled } = start();
  const { id } = await intake.start("w", { files: [upload("a.txt", "a"), upload("slow.txt", "b")] });
  await expect.poll(async () => (await intake.read("w", id)).items[1]!.status).toBe("reading");
  await expect(intake.resume("w", { id, ai: true })).rejects.toEqual(refusal("conflict"));
  await expect(intake.review("w", { ...(await intake.read("w", id)) })).rejects.toEqual(refusal("conflict"));

  const paused = await intake.pause("w", id);
  expect(paused).toMatchObject({ active: false, paused: true });
  expect(paused.items.map(({ status, extraction }) => [status, extraction])).toEqual([
    ["review", "ready"],
    ["review", "pending"],
  ]);
  await expect(intake.save("w", paused)).rejects.toEqual(refusal("conflict"));
  await intake.resume("w", { id, ai: false });
  const read = await settled(id);
  expect(read).toMatchObject({ paused: false, ai: false });
  expect(read.items.map(({ text }) => text)).toEqual(["Text of a.txt", "Text of slow.txt"]);
  expect(suggest).toHaveBeenCalledOnce();
});

test("the next run of the host finds an interrupted batch paused", async () => {
  const { start } = await openIntake({ readDocument: () => new Promise(() => {}) });
  const first = start();
  const { id } = await first.intake.start("w", { files: [upload("a.txt", "a")] });
  await expect.poll(async () => (await first.intake.read("w", id)).items[0]!.status).toBe("reading");
  first.stop();
  const { intake } = start();
  expect(await intake.pending("w")).toMatchObject([
    { id, active: false, paused: true, items: [{ status: "queued" }] },
  ]);
  await expect(intake.read("w", "a".repeat(101))).rejects.toEqual(refusal("invalid"));
  await expect(intake.read("w", "nobody")).rejects.toEqual(refusal("unavailable"));
});

test("a type that the user has given stays, whatever is suggested later", async () => {
  let category: FileCategory = "receipt";
  const { start, directory } = await openIntake({
    readDocument: async () => ({ ...NO_TEXT, text: "Paid" }),
    suggest: async () => ({ category, destination: null, model: "ziv", confidence: 1, evidence: "" }),
  });
  const first = start();
  const files = ["first", "second", "neither"].map((name) => upload(`${name}.txt`, name));
  const { id } = await first.intake.start("w", { files, ai: false });
  await first.settled(id);
  const give = async ({ intake }: typeof first, index: number, given: FileCategory) => {
    const batch = await intake.read("w", id);
    batch.items[index]!.category = given;
    await intake.review("w", batch);
  };
  const resumed = async ({ intake, settled }: typeof first) => {
    await intake.resume("w", { id, ai: true });
    return (await settled(id)).items.map((item) => item.category);
  };
  await give(first, 0, "contract");
  first.stop();

  const next = start();
  expect(await resumed(next)).toEqual(["contract", "receipt", "receipt"]);
  await give(next, 1, "invoice");
  await give(next, 1, "receipt");
  category = "quote";
  expect(await resumed(next)).toEqual(["contract", "receipt", "quote"]);

  // The version before didn't note who had given it.
  await give(next, 2, "other");
  next.stop();
  const [folder] = readdirSync(join(directory, "file-intake"));
  const db = new Sqlite(join(directory, "file-intake", folder!, "intake.sqlite"));
  db.exec(
    `UPDATE batches SET data = replace(replace(data, '"categoryChosen":true,', ''), '"categoryChosen":false,', '')`,
  );
  db.close();
  expect(await resumed(start())).toEqual(["contract", "receipt", "quote"]);
});

test("takes only a whole review of the batch as it stands", async () => {
  const { start } = await openIntake({ readDocument: async () => NO_TEXT });
  const { intake, settled, decide } = start();
  const { id } = await intake.start("w", { files: [upload("a.txt", "a"), upload("b.txt", "b")], ai: false });
  const batch = await settled(id);
  const [first, second] = batch.items;
  const refused: [change: object, code: string][] = [
    [{ revision: batch.revision - 1 }, "conflict"],
    [{ items: [first] }, "conflict"],
    [{ items: [first, first] }, "conflict"],
    [{ items: [first, { ...second, id: "nobody" }] }, "invalid"],
    [{ items: [first, { ...second, category: "letter" }] }, "invalid"],
  ];
  for (const [change, code] of refused)
    await expect(intake.review("w", { ...batch, ...change })).rejects.toEqual(refusal(code));
  expect(await intake.read("w", id)).toEqual(batch);

  const reviewed = await decide(batch, { category: "receipt", destination: HOME });
  expect(reviewed.items).toMatchObject([{ category: "receipt" }, { category: "receipt" }]);
  await expect(decide(batch, {})).rejects.toEqual(refusal("conflict"));
});

test("files a document that is there already only when the user accepts that one", async () => {
  const { start } = await openIntake({ readDocument: async () => NO_TEXT });
  const { intake, settled, decide, registry } = start();
  async function hand(name: string) {
    const { id } = await intake.start("w", { files: [upload(name, "same")], destination: HOME, ai: false });
    return settled(id);
  }
  const [first, second] = [await hand("a.txt"), await hand("b.txt")];
  await intake.save("w", first);
  const refused = await intake.save("w", second);
  const known = registry.get("w").snapshot().items[0]!.id;
  expect(refused.items).toMatchObject([
    { status: "failed", error: "conflict", privateDuplicateId: known, reuse: false },
  ]);
  await expect(intake.save("w", refused)).rejects.toEqual(refusal("conflict"));
  const accepted = await intake.save("w", await decide(refused, { reuse: true }));
  expect(accepted.items).toMatchObject([
    { status: "saved", name: "a.txt", saved: { localId: known, indexState: "ready" } },
  ]);
  expect((await hand("c.txt")).items).toMatchObject([{ privateDuplicateId: known }]);
  expect(registry.get("w").snapshot().items).toHaveLength(1);
});

test("a lost index entry is made again from the batch, under the file's new name", async () => {
  const { start, directory } = await openIntake({
    readDocument: async () => ({ ...NO_TEXT, text: "harbour" }),
  });
  const { intake, settled, registry } = start();
  const { id } = await intake.start("w", { files: [upload("a.txt", "a")], destination: HOME, ai: false });
  const { items } = await intake.save("w", await settled(id));
  const { localId } = items[0]!.saved as { localId: string };
  const [folder] = readdirSync(join(directory, "file-intake"));
  const db = new Sqlite(join(directory, "file-intake", folder!, "intake.sqlite"));
  db.exec("DELETE FROM private_documents; DELETE FROM private_documents_fts");
  db.close();
  expect(await intake.privateText("w", localId)).toBeNull();

  for (const input of [{}, { localId, reference: {} }, { localId, visibility: "all" }])
    await expect(intake.reindex("w", input)).rejects.toEqual(refusal("invalid"));
  await expect(intake.reindex("w", { localId: "nobody" })).rejects.toEqual(refusal("unavailable"));
  const [file] = registry.get("w").snapshot().items;
  const rename = {
    type: "rename-file",
    id: localId,
    expectedRevision: file!.revision,
    name: "ticket",
  } as const;
  registry.get("w").command(rename);
  await intake.reindex("w", { localId });
  expect(await intake.privateSearch("w", "ticket harb")).toEqual([localId]);
  const backup = intake.localMigrationBackup("w", registry.get("w").backup());
  expect(JSON.parse(backup).extractedFiles).toEqual([{ id: localId, digest: file!.digest, text: "harbour" }]);
  expect(intake.localMigrationBackup("other", "{}")).toBe("{}");
});

test("the files of a restored backup are read anew, also after a quit, and found by their words", async () => {
  const readDocument = vi.fn(async () => ({ ...NO_TEXT, text: "harbour" }));
  const { start, projects } = await openIntake({ readDocument });
  const { intake, registry, stop } = start();
  const store = registry.get("w");
  store.ingest("a", "ticket.pdf", pdf(["any"]), "asset", null);
  store.ingest("b", "notes.csv", Buffer.from("any"), "asset", null);
  const { id } = store.snapshot().items.find(({ name }) => name === "ticket.pdf")!;
  projects.push({ id: "copy", name: "copy", path: tempDir() } as WorkspaceRecord);
  registry.get("copy").restore(store.backup());

  const isReading = new Promise<void>((resolve) => {
    readDocument.mockImplementationOnce(() => new Promise(() => resolve()));
  });
  await intake.restored("copy");
  await isReading;
  expect(await intake.privateSearch("copy", "ticket")).toEqual([id]);
  expect(await intake.privateText("copy", id)).toBeNull();
  stop();

  const next = start().intake;
  await expect.poll(() => next.privateSearch("copy", "ticket harb")).toEqual([id]);
  expect(await next.privateText("copy", id)).toBe("harbour");
  expect(readDocument).toHaveBeenCalledTimes(2);

  // The folder has another name, and so is another workspace.
  projects.push({ id: "renamed", name: "renamed", path: projects.at(-1)!.path } as WorkspaceRecord);
  await next.pageFiles("renamed", "");
  await expect.poll(() => next.privateSearch("renamed", "harb")).toEqual([id]);
  expect(readDocument).toHaveBeenCalledTimes(3);
});

test("Chinese is found within a sentence, also in an older index, and names from a Mac by their umlauts", async () => {
  const { start, directory } = await openIntake({
    readDocument: async () => ({ ...NO_TEXT, text: "我们在东京的酒店 Łódź 14.30" }),
  });
  const first = start();
  const files = [upload("München.txt".normalize("NFD"), "a")];
  const { id } = await first.intake.start("w", { files, destination: HOME, ai: false });
  const { items } = await first.intake.save("w", await first.settled(id));
  const { localId } = items[0]!.saved as { localId: string };
  expect(first.registry.get("w").snapshot().items[0]!.name).toBe("München.txt");
  for (const query of ["东京", "东京 酒店", "münch", "münch".normalize("NFD"), "lodz", "14:30"])
    expect(await first.intake.privateSearch("w", query), query).toEqual([localId]);
  expect(await first.intake.privateSearch("w", "京东")).toEqual([]);

  first.stop();
  const [folder] = readdirSync(join(directory, "file-intake"));
  const db = new Sqlite(join(directory, "file-intake", folder!, "intake.sqlite"));
  db.exec("UPDATE private_documents_fts SET content = '我们在东京的酒店'; PRAGMA user_version = 0");
  db.close();
  expect(await start().intake.privateSearch("w", "东京")).toEqual([localId]);
});

test.each([
  ["cut off", (path: string) => truncateSync(path, 5000)],
  ["damaged where only a new import looks", (path: string) => overwriteTable(path, "originals")],
])("a database of imports that is %s is put aside, told of, and holds up no import", async (_, damage) => {
  const { start, directory } = await openIntake();
  const first = start();
  await first.settled(
    (await first.intake.start("w", { files: [upload("a.txt", "one")], destination: HOME })).id,
  );
  first.stop();
  const [file] = readdirSync(directory, { recursive: true, encoding: "utf8" }).filter((name) =>
    /intake.*sqlite$/.test(name),
  );
  const path = join(directory, file!);
  // Closing writes the log into the database, and would mend it.
  await expect.poll(() => existsSync(`${path}-wal`)).toBe(false);
  damage(path);
  const { size } = statSync(path);
  const told = vi.fn();
  onTestFinished(damagedFiles.on(told));

  const { intake, settled } = start();
  const begun = await intake.start("w", { files: [upload("b.txt", "two")], destination: HOME });
  expect((await settled(begun.id)).items).toMatchObject([{ name: "b.txt", status: "review" }]);
  expect(told.mock.calls).toEqual([[path, expect.stringContaining(path)]]);
  expect(statSync(told.mock.calls[0]![1]).size).toBe(size);
});
