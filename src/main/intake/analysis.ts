/*
 * Analyses one intake batch, document by document. The store behind ask hands out the next item
 * and takes its findings; in between, the text is extracted, a destination suggested and
 * duplicates looked up. The suggestion works on the fresh text, and the duplicate search on the
 * suggested destination. All steps share one Analysis object, whose ensureCurrent is called after
 * slow work, so that a paused batch ends with an error instead of stored findings.
 */
import { appLog } from "@main/log/app-log";
import { ensure } from "@main/records/zol-read-error";
import { extensionOf, INTAKE_EXTENSIONS, type IntakeFile } from "@shared/intake/file-intake";
import type { IntakeBatch, IntakeItem } from "@shared/intake/intake-batch";
import { candidates } from "./candidates";
import {
  fileWithDigest,
  type IntakeServices,
  intakeScope,
  type OpenIntake,
  storeOfPages,
} from "./intake-services";
import { sourceValues } from "./source-values";
import type { Findings } from "./store/reading";

const MAX_SEARCH_LENGTH = 100;

interface Analysis {
  services: IntakeServices;
  ask: OpenIntake["ask"];
  batch: IntakeBatch;
  signal: AbortSignal;
  /** Fails once the user paused the batch, or the workspace has another store or connection. Nothing is written then. */
  ensureCurrent(): Promise<void>;
}

/** Reads each document of a batch, and looks for where it belongs and whether it is filed already. */
export async function analyze(
  services: IntakeServices,
  { ask }: OpenIntake,
  batch: IntakeBatch,
  signal: AbortSignal,
): Promise<void> {
  const { id, workspaceId } = batch;
  const scope = await intakeScope(services, workspaceId);
  async function ensureCurrent() {
    await scope.ensureSame();
    // A batch that was begun under another connection fails with the same code as an aborted one.
    ensure(!signal.aborted && scope.connection === batch.connection, "paused");
  }
  const analysis = { services, ask, batch, signal, ensureCurrent };

  await ensureCurrent();
  // Each request asks from one past the last index: after a step with index 3 it asks from 4. No
  // step ends the loop.
  for (
    let step = await ask("beginReading", id, 0);
    step;
    step = await ask("beginReading", id, step.index + 1)
  ) {
    services.changed(workspaceId, false);
    const findings = await study(analysis, step.item);
    await ensureCurrent();
    await ask("finishReading", id, step.item.id, findings);
    services.changed(workspaceId, false);
    await ensureCurrent();
  }
  await ensureCurrent();
  // The false marks a finished analysis; leavePaused in the batch jobs passes true.
  await ask("settle", id, false);
  services.changed(workspaceId, false);
}

async function study(analysis: Analysis, item: IntakeItem): Promise<Findings> {
  // Text that an earlier run extracted is kept, so a resumed batch repeats just the suggestion and
  // the duplicate search for such an item.
  const isRead = item.extraction === "ready" || item.extraction === "partial";
  const read = isRead ? {} : await extract(analysis, item);
  const suggested = await suggest(analysis, { ...item, ...read });
  const duplicates = await findDuplicates(analysis, { ...item, ...suggested });
  return { ...read, ...suggested, ...duplicates };
}

async function extract(
  { services, ask, signal, ensureCurrent }: Analysis,
  item: IntakeItem,
): Promise<Findings> {
  const bytes = await ask("original", item.id);
  // A pause also makes the reader fail and so gives null. The check on the next line must come
  // first, or a paused document would be recorded as unreadable.
  const document = await services.readDocument(item.originalName, bytes, signal).catch(() => null);
  await ensureCurrent();
  if (!document) return { extraction: "failed", error: "unreadable" };
  const { text, preview, partial, attachments } = document;
  const areStaged = await stageAttachments(ask, item.id, attachments);
  await ensureCurrent();
  return {
    text,
    preview,
    fields: sourceValues(text),
    extraction: partial || !areStaged ? "partial" : "ready",
  };
}

/** Answers whether every attachment of a kind that can be filed was taken. */
async function stageAttachments(
  ask: OpenIntake["ask"],
  owner: string,
  files: IntakeFile[],
): Promise<boolean> {
  let areStaged = true;
  for (const file of files) {
    // A kind that can't be filed is passed over without making the item partial. A failed stage
    // call does make it partial, but the loop goes on with the next file.
    if (!INTAKE_EXTENSIONS.includes(extensionOf(file.name))) continue;
    await ask("stage", owner, file).catch(() => {
      areStaged = false;
    });
  }
  return areStaged;
}

async function suggest(analysis: Analysis, item: IntakeItem): Promise<Findings> {
  const { services, batch, signal, ensureCurrent } = analysis;
  if (!batch.ai || !item.text) return {};
  // Two values of 80 characters make 161 with the space between them, and are cut to 100.
  const search = item.fields.slice(0, 2).join(" ").slice(0, MAX_SEARCH_LENGTH);
  // Hits for the search come first, then the list without a search, so a destination can be
  // offered twice.
  const offered = [
    ...(search ? await candidates(services, batch.workspaceId, search) : []),
    ...(await candidates(services, batch.workspaceId)),
  ];
  const suggestion = await services.suggest(item, offered, signal).catch((error) => {
    if (!signal.aborted) appLog.warn("intake", "The judgment service gave no answer", error);
    return null;
  });
  await ensureCurrent();
  // An error that the item already carries is not overwritten.
  if (!suggestion) return { error: item.error ?? "ai-unavailable" };
  const { category, destination, model, confidence, evidence } = suggestion;
  // A category the user chose and a destination already set win over the suggestion; its model,
  // confidence and evidence are kept either way.
  return {
    category: item.categoryChosen ? item.category : category,
    destination: item.destination ?? destination,
    suggestion: { model, confidence, evidence },
  };
}

/** Where one can't look, what was found earlier stands. */
async function findDuplicates({ services, batch }: Analysis, item: IntakeItem): Promise<Findings> {
  const { workspaceId } = batch;
  const { digest, destination, duplicate, privateDuplicateId } = item;
  // The lookups fail independently. A failed record query keeps the earlier duplicate, while an
  // answer without items clears it to null. For the private file, no match counts like a failure:
  // the earlier id stays.
  const [record, file] = await Promise.all([
    services.records.documents(workspaceId, { digest, limit: 1 }).then(
      ({ items }) => items[0] ?? null,
      () => duplicate,
    ),
    storeOfPages(services, workspaceId, destination?.kind)
      .then((store) => fileWithDigest(store, digest))
      .catch(() => undefined),
  ]);
  return { duplicate: record, privateDuplicateId: file?.id ?? privateDuplicateId };
}
