import { basename } from "node:path";
import { readPicked } from "@main/content/picked-files";
import { ensure } from "@main/records/zol-read-error";
import type { Shell } from "@main/shell/shell";
import { INTAKE_EXTENSIONS, INTAKE_LIMITS, type IntakeFile } from "@shared/intake/file-intake";

const DOCUMENTS = { name: INTAKE_EXTENSIONS.join(" / "), extensions: [...INTAKE_EXTENSIONS] };

/**
 * Lets the user choose documents; null when they cancel. `ensureSame` fails when, with the dialog open, the workspace
 * was left or has another connection.
 */
export async function pickDocuments(
  { dialogs }: Pick<Shell, "dialogs">,
  ensureSame: () => Promise<void>,
): Promise<IntakeFile[] | null> {
  const paths = await dialogs.open({ kind: "files", filters: [DOCUMENTS] });
  if (paths.length === 0) return null;
  await ensureSame();
  ensure(paths.length <= INTAKE_LIMITS.files);
  const files: IntakeFile[] = [];
  let size = 0;
  for (const path of paths) {
    const bytes = await readPicked(path, INTAKE_LIMITS.file);
    size += bytes.length;
    ensure(size <= INTAKE_LIMITS.batch);
    files.push({ name: basename(path), contentBase64: bytes.toString("base64") });
  }
  return files;
}
