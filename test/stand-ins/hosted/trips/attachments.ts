/*
 * Gathers the files of an action into one list of attachments, uploads first and then the records
 * named by id, storing the uploads on the way.
 */
import type { EvidenceAttachment, EvidenceUpload } from "@shared/records/evidence-files";
import { addFile, storedFile } from "../records/files";
import { findRow, type Row, referenceTo } from "../records/records";
import { insist, insistFound } from "../refusal";
import type { Workspace } from "../service";

const attachmentOf = (workspace: Workspace, { id, values }: Row): EvidenceAttachment => ({
  reference: referenceTo(workspace, "file", id),
  name: String(values.name),
  ...storedFile(workspace, id),
});

/** The files of an action: those sent with it become records, the others are some already. */
export function attachmentsOf(workspace: Workspace, values: Record<string, unknown>): EvidenceAttachment[] {
  const uploads = (values.attachments ?? []) as EvidenceUpload[];
  const ids = (values.attachmentIds ?? []) as string[];
  // Uploads and ids count together, so three of each is refused. The check comes before anything
  // is stored.
  insist(uploads.length + ids.length <= 5, "too_many_files");
  return [
    ...uploads.map(({ name, contentBase64 }) =>
      addFile(workspace, name, Buffer.from(contentBase64, "base64")),
    ),
    ...ids.map((id) => insistFound(findRow(workspace, "file", id))),
  ].map((row) => attachmentOf(workspace, row));
}
