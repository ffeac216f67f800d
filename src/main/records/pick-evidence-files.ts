import { basename } from "node:path";
import { keptFileName } from "@main/util/file-name";
import { EVIDENCE_LIMITS, type EvidenceUpload, validEvidenceUploads } from "@shared/records/evidence-files";
import { ensure } from "./zol-read-error";

interface Collaborators {
  /** Asks the user; none when they cancel. */
  pick(): Promise<string[]>;
  /** Refuses a file above the limit, and what isn't a plain file. */
  read(path: string, limit: number): Promise<Buffer>;
  /** What the files are picked for. It throws once that is gone, and changes when another takes its place. */
  scope(): string | Promise<string>;
}

/** Lets the user choose files as evidence. They are only read here; an action sends them later. */
export async function pickEvidenceFiles({ pick, read, scope }: Collaborators): Promise<EvidenceUpload[]> {
  const before = await scope();
  const checkScope = async () => ensure((await scope()) === before, "disconnected");

  const paths = await pick();
  await checkScope();
  ensure(paths.length <= EVIDENCE_LIMITS.count);
  const files: EvidenceUpload[] = [];
  for (const path of paths) {
    const bytes = await read(path, EVIDENCE_LIMITS.file);
    files.push({ name: keptFileName(basename(path)), contentBase64: bytes.toString("base64") });
  }
  ensure(validEvidenceUploads(files));
  await checkScope();
  return files;
}
