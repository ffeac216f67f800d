/*
 * Carries files between the user's disk and the records: evidence for a trip and a credential come
 * in through an open dialog, a record's file goes out through a save dialog. A dialog can stay
 * open for long, so the evidence and save paths note the connection beforehand and compare it
 * afterwards, failing as "disconnected" if it changed. A cancelled save or credential dialog ends
 * in null.
 */
import { readPicked, savePickedOriginal } from "@main/content/picked-files";
import type { WorkspaceContentRegistry } from "@main/content/registry/workspace-content-registry";
import type { Shell } from "@main/shell/shell";
import { DOCUMENT_TYPES } from "@shared/records/document-types";
import { EVIDENCE_EXTENSIONS, type EvidenceUpload } from "@shared/records/evidence-files";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolReadService } from "./client/zol-read-service";
import { pickEvidenceFiles } from "./pick-evidence-files";
import { ensure } from "./zol-read-error";

const MAX_CREDENTIAL_BYTES = 10_000;
const CREDENTIAL_FILE = { name: "JSON", extensions: ["json"] };
const EVIDENCE_FILE = { name: "PDF / PNG / JPEG / WebP / TXT / EML", extensions: EVIDENCE_EXTENSIONS };

interface Places {
  registry: WorkspaceContentRegistry;
  records: ZolReadService;
  activeWorkspaceId(): string | null;
}

/** The user chooses files for one trip, as long as they still look at its workspace. */
export async function pickTripEvidence(
  shell: Shell,
  { registry, records, activeWorkspaceId }: Places,
  workspaceId: string,
  trip: unknown,
): Promise<EvidenceUpload[]> {
  // The store and the connection of this moment are what every later `scope` call is measured
  // against.
  const store = await registry.store(workspaceId);
  const connection = await records.connectionScope(workspaceId);
  // Returns the same string whenever it returns at all, so for `pickEvidenceFiles` a change shows
  // as a throw from here, not as a different value.
  async function scope(): Promise<string> {
    const holds =
      (await registry.store(workspaceId)) === store &&
      activeWorkspaceId() === workspaceId &&
      (await records.connectionScope(workspaceId)) === connection;
    ensure(holds, "disconnected");
    return connection;
  }

  await scope();
  // Proves that the trip is there and may be read.
  await records.operationRead(workspaceId, { kind: "trip", reference: trip });
  // Reading the trip took time, so the scope is checked once more before a dialog opens.
  await scope();
  return pickEvidenceFiles({
    pick: () => shell.dialogs.open({ kind: "files", filters: [EVIDENCE_FILE] }),
    read: readPicked,
    scope,
  });
}

/** A document may be filed under any name, such as "Guide confirmation", but a saved file opens by its ending. */
function withEnding(name: string, mime: string): string {
  const endings = Object.entries(DOCUMENT_TYPES).flatMap(([ending, type]) =>
    type === mime ? `.${ending}` : [],
  );
  // If the type has the ending "pdf", "Guide confirmation" becomes "Guide confirmation.pdf" and
  // "Scan.PDF" stays as it is. A type that isn't listed has no endings, and the name is left
  // alone.
  return endings.some((ending) => name.toLowerCase().endsWith(ending)) ? name : name + (endings[0] ?? "");
}

export async function saveRecordFile(
  shell: Shell,
  records: ZolReadService,
  workspaceId: string,
  file: unknown,
): Promise<null> {
  const identity = await records.connectionIdentity(workspaceId);
  const { name, mime, bytes } = await records.file(workspaceId, file);
  // Takes the last part of a path: "a/b.txt" gives "b.txt". For "a/" that part is empty, so the
  // whole name is kept and its slash becomes "_" below.
  const fileName = name.split("/").at(-1) || name;
  const path = await shell.dialogs.save({
    defaultPath: withEnding(fileName.replaceAll(/[/\\]/g, "_"), mime),
  });
  if (!path) return null;
  // The bytes were fetched before the dialog; they are not written if the workspace has since
  // changed its connection.
  ensure((await records.connectionIdentity(workspaceId)) === identity, "disconnected");
  await savePickedOriginal(path, Buffer.from(bytes, "base64"));
  return null;
}

/** The user chooses the credential file of a record server on this machine; null when they cancel. */
export async function connectToLocalRecords(
  shell: Shell,
  { registry, records }: Omit<Places, "activeWorkspaceId">,
  workspaceId: string,
): Promise<ZolModel | null> {
  const [path] = await shell.dialogs.open({ kind: "file", filters: [CREDENTIAL_FILE] });
  if (!path) return null;
  // The store itself isn't needed; a failure to get it ends the call before the credential is
  // read.
  await registry.store(workspaceId);
  const credential = await readPicked(path, MAX_CREDENTIAL_BYTES);
  return records.connect(workspaceId, credential.toString("utf8"));
}
