/*
 * Measures the intake of documents at three points: reading one document, taking in a batch
 * through the app, and asking the store when it is full. Reading is compared with a script that
 * uses the libraries alone, so its limit is a ratio. The batch is watched from both sides, with
 * the longest block of the host and the longest frame of the window. The store is filled directly
 * through SQLite and then asked through a client of its own, as that many documents would take
 * long to bring in.
 */
import { execFile } from "node:child_process";
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { promisify } from "node:util";
import { readIntakeDocument } from "@main/intake/extraction/read-document";
import { databaseFile } from "@main/intake/intake-services";
import { createStoreClient } from "@main/intake/store/store-client";
import type { IntakeBatch, IntakeItem } from "@shared/intake/intake-batch";
import { launchApp } from "@test/support/app";
import { tempDir } from "@test/support/sandbox";
import Sqlite from "better-sqlite3";
import { expect, it, onTestFinished } from "vitest";
import { pdf, scan } from "../test/intake/documents";
import { bestOf, hostBlockMs, longestFrame, MEASURED_HOST, median, millisecondsOf } from "./timing";

const LINE = "The sailing leaves the harbour at nine in the morning. ";
const SETTLED_MS = 5000;
const run = promisify(execFile);

it.for([
  ["a PDF of 100 pages", "long.pdf", () => pdf(Array(100).fill(LINE.repeat(20)))],
  ["a scanned page", "scan.png", () => scan("The harbour at nine", "png", { width: 1_240, height: 1_754 })],
] as const)("reading %s", async ([label, name, make]) => {
  const bytes = make();
  const path = join(tempDir(), name);
  writeFileSync(path, bytes);
  // Each run starts a new Node process, whose start is part of the bare figure. A reader that
  // exits with an error rejects the promise and fails the test.
  const bareMs = await bestOf(() =>
    run(process.execPath, [join(import.meta.dirname, "bare-reader.mjs"), path]),
  );
  const { signal } = new AbortController();
  const ownMs = await bestOf(() => readIntakeDocument(name, Buffer.from(bytes), signal));
  console.info(`${label}: ${ownMs.toFixed(0)} ms, ${(ownMs / bareMs).toFixed(2)} times the libraries alone`);
  expect(ownMs / bareMs).toBeLessThan(1.3);
});

it("a batch of 20 files and 100 MiB", async () => {
  const app = await launchApp({ workspace: tempDir("harbour"), env: MEASURED_HOST });
  const { page } = app;
  const id = await page.evaluate(async () => (await oruDesktop.workspace.getActive())!.id);
  await page.evaluate((id) => oruDesktop.content.command(id, { type: "initialize", starter: "blank" }), id);
  // Making the documents is no part of it.
  const files = await page.evaluateHandle((line) => {
    // The line has 55 characters, and repeat drops the fraction: 95,325 times make 5,242,875
    // bytes, five short of 5 MiB. The text is plain ASCII, which btoa needs.
    const contentBase64 = btoa(line.repeat(5_242_880 / line.length));
    return Array.from({ length: 20 }, (_, index) => ({ name: `${index}.txt`, contentBase64 }));
  }, LINE);
  // Nor is the start, whose last views are drawn and fetched after the first paint.
  await page.waitForTimeout(SETTLED_MS);
  // Resets the host's figure, so that the start and the settling are not in the one read after the
  // batch.
  await hostBlockMs(app);
  let startMs = 0;
  const frameMs = await longestFrame(page, async () => {
    startMs = await millisecondsOf(() =>
      page.evaluate(
        async ({ id, files }) => {
          const reply = await oruDesktop.intake.start(id, { files, ai: false });
          if (!reply.ok || !reply.value) throw new Error("not started");
          const batchId = reply.value.id;
          // The batch is asked about every 200 ms, so the figure can be late by about that much. A
          // read that fails is simply tried again; a start that fails ends the test.
          for (;;) {
            const batch = await oruDesktop.intake.read(id, batchId);
            if (batch.ok && !batch.value.active) return;
            await new Promise((resolve) => setTimeout(resolve, 200));
          }
        },
        { id, files },
      ),
    );
  });
  const blockedMs = await hostBlockMs(app);
  console.info(
    `20 files, 100 MiB: read in ${(startMs / 1000).toFixed(1)} s; longest block of the host ${blockedMs} ms, longest frame ${frameMs} ms`,
  );
  expect.soft(blockedMs).toBeLessThan(100);
  expect.soft(frameMs).toBeLessThan(100);
});

it("searching 5,000 documents, and listing beside 200 finished batches", async () => {
  const file = databaseFile(tempDir(), "w");
  const { storeAt, close } = createStoreClient();
  onTestFinished(close);
  // The first question makes the client set up the database, whose tables the inserts below need.
  await storeAt(file)("unfinished");
  const db = new Sqlite(file);
  const addText = db.prepare("INSERT INTO private_documents_fts (id, content) VALUES (?, ?)");
  const addBatch = db.prepare("INSERT INTO batches (id, data) VALUES (?, ?)");
  // 110,000 characters. Five such items make a batch of about 550 KB, and the 200 batches some 110
  // MB, which a list that parsed them all could not get through in 10 ms.
  const item = { status: "saved", saved: { localId: "f", indexState: "ready" }, text: LINE.repeat(2_000) };
  // In one transaction, as SQLite would otherwise commit each of the 5,200 rows by itself.
  db.transaction(() => {
    for (let index = 0; index < 5_000; index++) addText.run(`f${index}`, `Offer ${index} ${LINE.repeat(40)}`);
    for (let index = 0; index < 200; index++) {
      const batch: Partial<IntakeBatch> = {
        id: `b${index}`,
        items: Array(5).fill(item as Partial<IntakeItem>),
      };
      addBatch.run(batch.id, JSON.stringify(batch));
    }
  })();
  db.close();

  const next = createStoreClient();
  onTestFinished(next.close);
  const ask = next.storeAt(file);
  // A new client has everything still to open, so its first answer is timed apart. It is printed
  // but has no limit.
  const firstMs = await millisecondsOf(() => ask("unfinished"));
  const times = { search: [] as number[], list: [] as number[] };
  for (let round = 0; round < 20; round++) {
    // Another number in each round, from 4,000 to 4,019, so no search is asked twice.
    times.search.push(await millisecondsOf(() => ask("searchTexts", `offer ${4_000 + round}`)));
    times.list.push(await millisecondsOf(() => ask("unfinished")));
  }
  const [searchMs, listMs] = [median(times.search), median(times.list)];
  console.info(
    `documents: search ${searchMs.toFixed(1)} ms, list ${listMs.toFixed(1)} ms, the first time ${firstMs.toFixed(0)} ms`,
  );
  expect(searchMs).toBeLessThan(10);
  expect(listMs).toBeLessThan(10);
});
