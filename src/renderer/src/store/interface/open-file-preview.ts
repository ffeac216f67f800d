import { useAppStore } from "../app-store";
import { type PreviewTarget, sidePanelHidesPreview } from "./preview-slice";

export const IMAGE_EXTENSIONS = ["png", "jpg", "jpeg", "gif", "webp", "avif", "bmp", "ico", "svg"];

function isImagePath(name: string): boolean {
  return IMAGE_EXTENSIONS.some((extension) => name.toLowerCase().endsWith(`.${extension}`));
}

/** Shows a file beside the chat, whatever is on screen. False when the user kept an unsaved editor. */
export async function openFilePreview({
  name,
  path,
  relativePath,
}: Omit<PreviewTarget, "kind">): Promise<boolean> {
  const store = useAppStore.getState;
  const kind = isImagePath(name) ? "image" : "code";
  if (!(await store().setPreviewTarget({ kind, name, path, relativePath }))) return false;
  if (sidePanelHidesPreview(store().chatSidePanel)) await store().setChatSidePanel(null);
  if (store().currentView !== "chat") store().setCurrentView("chat");
  // Docked, too, the workflow navigator would cover the file.
  store().setWorkflowPanelOpen(false);
  return true;
}
