import { StoreFullError } from "@main/content/content-error";
import { appLog } from "@main/log/app-log";
import { ensure, ZolReadError } from "@main/records/zol-read-error";
import type { IntakeBatch, IntakeItem } from "@shared/intake/intake-batch";
import { type IntakeServices, intakeScope, openIntake } from "../intake-services";
import { fileOnPage } from "./file-on-page";
import { fileOnRecord } from "./file-on-record";
import { type Filed, type Saving, updateItem } from "./filing";

/** Files every document of a reviewed batch that isn't skipped. One that fails says so itself. */
export async function saveBatch(
  services: IntakeServices,
  workspaceId: string,
  input: unknown,
): Promise<IntakeBatch> {
  const { id, revision } = Object(input) as Record<string, unknown>;
  const { ask, owner } = await openIntake(services, workspaceId);
  const scope = await intakeScope(services, workspaceId);
  const batch = await ask("beginSave", id, revision, scope.connection);
  services.changed(workspaceId, false);
  const saving = { services, ask, scope, workspaceId, batchId: batch.id };

  /** Another owner's workspace shows nothing of this batch, so the rest of it waits for the old one. */
  const hasSameOwner = () =>
    openIntake(services, workspaceId).then(
      (now) => now.owner === owner,
      () => false,
    );
  try {
    for (const { id: itemId, skipped, status } of batch.items) {
      if (skipped || status === "saved") continue;
      if (!(await hasSameOwner())) break;
      await saveItem(saving, itemId);
    }
  } catch (error) {
    await ask("settle", batch.id, false);
    throw error;
  }
  const isSameOwner = await hasSameOwner();
  const settled = await ask("settle", batch.id, !isSameOwner);
  ensure(isSameOwner, "disconnected");
  services.changed(workspaceId, false);
  return settled;
}

async function saveItem(saving: Saving, itemId: string): Promise<void> {
  const { services, ask, scope, workspaceId, batchId } = saving;
  try {
    await scope.ensureSame();
    const item = await ask("beginFiling", batchId, itemId);
    services.changed(workspaceId, false);
    const filed = await file(saving, item);
    await updateItem(saving, itemId, { ...filed, status: "saved", error: undefined });
    services.changed(workspaceId, true);
  } catch (error) {
    const isFull = error instanceof StoreFullError;
    const code = error instanceof ZolReadError ? error.code : isFull ? "full" : "storage";
    if (code === "storage") appLog.warn("intake", "A document could not be filed", error);
    await updateItem(saving, itemId, { status: "failed", error: code });
  }
}

async function file(saving: Saving, item: IntakeItem): Promise<Filed> {
  const { destination } = item;
  ensure(destination !== null);
  return destination.kind === "shared"
    ? fileOnRecord(saving, item, destination)
    : fileOnPage(saving, item, destination);
}
