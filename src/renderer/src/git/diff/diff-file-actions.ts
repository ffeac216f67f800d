import { useAppStore } from "@renderer/store/app-store";
import { openFilePreview } from "@renderer/store/interface/open-file-preview";
import { type Checkout, isActiveCheckout, withGitOperation } from "@renderer/store/workspaces/git-operation";
import { panelRoot } from "@renderer/store/workspaces/panel-root";
import { joinWorkspacePath, workspaceRelativeGitPath } from "@renderer/util/workspace-path";
import { t } from "@shared/i18n/translate";
import { type DiffFile, type OpenableFile, openableDiffPath, pathsOf } from "./diff-model";

const store = useAppStore.getState;

function assertEditorSaved(): void {
  if (store().editorDirty) throw new Error(t("diff.discard.saveEditor"));
}

function confirmDiscard(files: DiffFile[]): Promise<boolean> {
  const count = files.length;
  return store().requestConfirm({
    title: t("diff.discard.title", { count }),
    message: t("diff.discard.message", { count, files: files.map(({ label }) => label).join("\n") }),
    confirmLabel: t("diff.discard.confirm"),
    cancelLabel: t("common.cancel"),
    danger: true,
  });
}

async function closePreviewOf(files: DiffFile[], gitPrefix: string): Promise<void> {
  const { editorDirty, previewTarget, setPreviewTarget } = store();
  const isShown = (path: string) => workspaceRelativeGitPath(path, gitPrefix) === previewTarget?.relativePath;
  if (!editorDirty && files.flatMap(pathsOf).some(isShown)) await setPreviewTarget(null);
}

/** False when nothing was done: the user declined, or went elsewhere meanwhile. */
export async function discardDiffFiles(
  checkout: Checkout,
  files: DiffFile[],
  gitPrefix: string,
): Promise<boolean> {
  if (files.length === 0 || !isActiveCheckout(checkout)) return false;
  assertEditorSaved();
  if (!(await confirmDiscard(files)) || !isActiveCheckout(checkout)) return false;
  assertEditorSaved();
  const patches = files.map(({ patch }) => patch);
  await withGitOperation(() => oruDesktop.files.discardDiff(checkout.workspaceId, patches));
  if (isActiveCheckout(checkout)) await closePreviewOf(files, gitPrefix);
  return true;
}

export async function openDiffFile(file: OpenableFile, gitPrefix: string): Promise<void> {
  const root = panelRoot();
  const relativePath = openableDiffPath(file, gitPrefix);
  if (!root || !relativePath) return;
  const name = relativePath.slice(relativePath.lastIndexOf("/") + 1);
  await openFilePreview({ name, path: joinWorkspacePath(root, relativePath), relativePath });
}
