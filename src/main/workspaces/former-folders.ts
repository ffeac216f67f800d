import { pathsEqual } from "@shared/files/path-compare";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { z } from "zod";

const MAX_FORMER_FOLDERS = 500;

/**
 * The folder of a removed workspace. What the user left in it, such as unsaved words, an open request or an import, hangs
 * on the workspace's id. So the folder gets the same id when it is opened again.
 */
export const formerFolder = z.object({
  id: z.string(),
  path: z.string(),
  realPath: z.string(),
  earlierFolders: z.array(z.string()).optional(),
});

export type FormerFolder = z.infer<typeof formerFolder>;

/** With a workspace that is just removed. The oldest go at last, so that the list doesn't grow for ever. */
export function withFormer(
  folders: readonly FormerFolder[],
  { id, path, earlierFolders }: WorkspaceRecord,
  realPath: string,
): readonly FormerFolder[] {
  return [...folders.filter((folder) => folder.id !== id), { id, path, realPath, earlierFolders }].slice(
    -MAX_FORMER_FOLDERS,
  );
}

/** A folder may have been listed under its own path and under that of a link, each with an id. */
export function findFormer(
  folders: readonly FormerFolder[],
  path: string,
  realPath: string,
): FormerFolder | undefined {
  const same = folders.filter((folder) => pathsEqual(folder.realPath, realPath));
  return same.findLast((folder) => pathsEqual(folder.path, path)) ?? same.at(-1);
}
