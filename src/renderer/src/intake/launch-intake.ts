import { contentErrorText } from "@renderer/content/content-errors";
import { useAppStore } from "@renderer/store/app-store";
import { readFileAsBase64 } from "@renderer/util/read-file-as-base64";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import type { TextKey } from "@shared/i18n/translate";
import { INTAKE_LIMITS, type IntakeFile, type PageDestination } from "@shared/intake/file-intake";
import { useFileIntake } from "./file-intake";
import { isOfOtherAccount, pageDestination, startingDestination } from "./starting-destination";

/** Spares the user a useless upload: the host would refuse them. */
function checkSizes(files: readonly File[]): void {
  const total = files.reduce((sum, { size }) => sum + size, 0);
  const isWithin =
    files.length <= INTAKE_LIMITS.files &&
    files.every(({ size }) => size <= INTAKE_LIMITS.file) &&
    total <= INTAKE_LIMITS.batch;
  if (!isWithin) throw new RangeError("The files exceed the limits of an import.");
}

/** Bytes that are turned into text at once, which the page can't draw meanwhile. Threes, so that the texts join. */
const SLICE_SIZE = 3 * 2 ** 18;

async function readSlices(file: File): Promise<string> {
  const slices: string[] = [];
  for (let start = 0; start < file.size; start += SLICE_SIZE)
    slices.push(await readFileAsBase64(file.slice(start, start + SLICE_SIZE)));
  return slices.join("");
}

async function readFiles(files: readonly File[]): Promise<IntakeFile[]> {
  checkSizes(files);
  const read: IntakeFile[] = [];
  // One after the other, so that the page never holds more than it must.
  for (const file of files) read.push({ name: file.name, contentBase64: await readSlices(file) });
  return read;
}

/** Only the active workspace has its documents read. False when the user stays in the one that is. */
async function makeActive(workspaceId: string): Promise<boolean> {
  const { activeWorkspace, activateWorkspace } = useAppStore.getState();
  const isReady = workspaceId === activeWorkspace?.id || workspaceId === PERSONAL_CONTENT_WORKSPACE_ID;
  return isReady || activateWorkspace(workspaceId);
}

/** There is no page for the documents, and none could be made. */
class NoPageError extends Error {
  constructor(readonly reason: TextKey) {
    super(reason);
  }
}

/**
 * A folder without pages and records has no place for documents, nor one where their import could be found again. Its
 * first page is made for them, unless the user is at the personal space: they mean no folder then.
 */
async function beginPages(shownId: string, workspaceId: string): Promise<PageDestination | undefined> {
  const store = await oruDesktop.content.get(workspaceId);
  if (!store.ok || store.value.initialized || (await oruDesktop.zol.model(workspaceId)).ok) return undefined;
  if (shownId !== workspaceId) throw new NoPageError("intake.noPages");
  const begun = await oruDesktop.content.command(workspaceId, { type: "initialize", starter: "blank" });
  if (!begun.ok) throw new NoPageError(contentErrorText(begun.error));
  const [home] = begun.value.pages;
  return home && pageDestination(home, begun.value);
}

async function openIntake(workspaceId: string, pageId?: string, files?: readonly File[]): Promise<void> {
  // The personal space has no imports of its own.
  const takerId =
    (workspaceId === PERSONAL_CONTENT_WORKSPACE_ID && useAppStore.getState().activeWorkspace?.id) ||
    workspaceId;
  if (await isOfOtherAccount(workspaceId, takerId)) throw new NoPageError("intake.otherAccount");
  const place = await startingDestination(workspaceId, takerId, pageId);
  if (!(await makeActive(takerId))) return;
  // Pressed twice while that took its time: a second dialog would take the place of the open import.
  if (!files && useFileIntake.getState().request) return;
  const read = files && (await readFiles(files));
  // Whoever picks files presses a button, which stands only where there is a place for them.
  const destination = place ?? (read && (await beginPages(workspaceId, takerId)));
  useFileIntake.getState().open({ workspaceId: takerId, destination, files: read });
}

/**
 * Opens an import, with the place where the user is as its destination. Without files, the user picks them in a dialog
 * of the system. When it can't begin, as with files that are too many, too large or unreadable, the window says why.
 */
export async function launchIntake(...place: Parameters<typeof openIntake>): Promise<void> {
  try {
    await openIntake(...place);
  } catch (error) {
    const [, , files] = place;
    const refusal = error instanceof NoPageError ? error.reason : files ? "intake.limits" : "intake.error";
    useFileIntake.setState({ refusal });
  }
}
