// What the chat can open beside and below itself. None of it is loaded before that.
import { dialogOnDemand, onDemand } from "@renderer/kit/on-demand";

/**
 * The import sits inside the function, so the module is requested only when that function is run.
 * A static import of the same component anywhere in the startup path would load it early again.
 */
export const FileTree = onDemand(async () => (await import("@renderer/files/tree/file-tree")).FileTree);
export const FilePreview = onDemand(
  async () => (await import("@renderer/files/preview/file-preview")).FilePreview,
);
export const ImageViewer = onDemand(
  async () => (await import("@renderer/files/preview/image-viewer")).ImageViewer,
);
export const DiffViewer = onDemand(async () => (await import("@renderer/git/diff-viewer")).DiffViewer);
export const ReviewRail = onDemand(async () => (await import("../review/review-rail")).ReviewRail);
/**
 * useSideContents waits for the same constants that SidePanel draws, so both have to take them
 * from here.
 */
export const TasksPane = onDemand(async () => (await import("./tasks-pane")).TasksPane);
export const TerminalPanel = onDemand(
  async () => (await import("@renderer/terminal/terminal-panel")).TerminalPanel,
);
export const FileSearch = dialogOnDemand(
  async () => (await import("@renderer/files/file-search")).FileSearch,
);
