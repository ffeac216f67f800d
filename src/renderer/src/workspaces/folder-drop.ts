import { useAppStore } from "@renderer/store/app-store";

/** A drag from the operating system, as opposed to one inside the page. */
export function isFileDrag(transfer: DataTransfer | null): transfer is DataTransfer {
  return transfer?.types.includes("Files") ?? false;
}

/** Some drag sources don't tell what an item is; those get the benefit of the doubt. */
export function mayBeFolderDrag(transfer: DataTransfer | null): transfer is DataTransfer {
  return isFileDrag(transfer) && !Array.from(transfer.items).some((item) => item.webkitGetAsEntry()?.isFile);
}

/** Confirmed folders first, then the items of unknown kind. */
export function droppedFolderCandidates(
  transfer: DataTransfer,
  pathOf: (file: File) => string | undefined,
): string[] {
  const folders: string[] = [];
  const unknowns: string[] = [];
  for (const item of Array.from(transfer.items)) {
    if (item.kind !== "file") continue;
    const entry = item.webkitGetAsEntry();
    if (entry && !entry.isDirectory) continue;
    const file = item.getAsFile();
    const path = file && pathOf(file);
    if (path) (entry ? folders : unknowns).push(path);
  }
  return [...folders, ...unknowns];
}

async function findFolder(candidates: string[]): Promise<string | undefined> {
  for (const path of candidates) {
    const kind = await oruDesktop.system.pathKind(path).catch(() => null);
    if (kind?.isDirectory) return path;
  }
  return undefined;
}

/** Without any folder the first candidate is opened all the same, so that the user reads why it can't be. */
export async function openFirstDroppedFolder(candidates: string[]): Promise<void> {
  const path = (await findFolder(candidates)) ?? candidates[0];
  if (path) await useAppStore.getState().openFolderAsWorkspace(path);
}
