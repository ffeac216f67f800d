import { WorkspaceContentError } from "@main/content/content-error";

/** Refuses a change that was made on top of another revision. */
export function expectRevision(actual: number, wanted: number): void {
  if (actual !== wanted) throw new WorkspaceContentError("conflict");
}
