import { resolve } from "node:path";
import { realpathDeepest } from "@main/util/realpath-deepest";
import { isAtOrBelow } from "@main/util/workspace-paths";
import { isPathWithin } from "@shared/files/path-within";

interface AttachmentSources {
  workspaceRoot: string | null;
  /** What the user picked in the attachment dialog. */
  approvedPaths: ReadonlySet<string>;
}

/** Keeps the page from reading any file it likes; a link in the workspace doesn't open what lies outside. */
export async function isAuthorizedAttachmentPath(
  candidate: string,
  { workspaceRoot, approvedPaths }: AttachmentSources,
): Promise<boolean> {
  const path = resolve(candidate);
  if (approvedPaths.has(path)) return true;
  if (!workspaceRoot || !isPathWithin(workspaceRoot, path)) return false;
  return isAtOrBelow(await realpathDeepest(workspaceRoot), await realpathDeepest(path));
}
