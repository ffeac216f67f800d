// One file in the preview, from reading it to saving it.
import { useAppStore } from "@renderer/store/app-store";
import type { PreviewTarget } from "@renderer/store/interface/preview-slice";
import { t } from "@shared/i18n/translate";
import { createStaleGuard } from "@shared/util/stale-guard";
import { flushSync } from "react-dom";
import { createStore } from "zustand";
import { toEditorText, toFileContent } from "../editor/file-text";
import { createDebouncedBuffer } from "./debounced-buffer";
import { type PreviewError, toPreviewLoadError } from "./preview-error";

const EDITOR_INPUT_DEBOUNCE_MS = 150;
const SAVED_BADGE_MS = 2000;

interface DocumentState {
  status: "loading" | "unreadable" | "ready" | "saving";
  /** Follows the editor after a pause, so that a keystroke redraws nothing else. */
  text: string;
  savedText: string;
  isUtf8: boolean;
  /** Why the file couldn't be read, or why the last save failed. */
  error: PreviewError | null;
  justSaved: boolean;
  saveCount: number;
}

const LOADING: DocumentState = {
  status: "loading",
  text: "",
  savedText: "",
  isUtf8: true,
  error: null,
  justSaved: false,
  saveCount: 0,
};

function confirmOverwrite(fileName: string, isMissing: boolean): Promise<boolean> {
  return useAppStore.getState().requestConfirm({
    title: t("files.overwrite.title"),
    message: t(isMissing ? "files.overwrite.missing" : "files.overwrite.changed", { fileName }),
    confirmLabel: t("files.overwrite.confirm"),
    cancelLabel: t("editorGuard.keepEditing"),
    danger: true,
  });
}

export type OpenDocument = ReturnType<typeof createOpenDocument>;

export function createOpenDocument({ path, name }: PreviewTarget) {
  const store = createStore(() => LOADING);
  const { getState: get, setState: set } = store;
  const guard = createStaleGuard();
  // Drawn at once: a key typed between the commit and the drawing would be replaced by the older text.
  const buffer = createDebouncedBuffer(EDITOR_INPUT_DEBOUNCE_MS, (text) => flushSync(() => set({ text })));
  let isOpen = () => false;
  /** The saved text as the disk has it, with its own line ends. */
  let savedContent = "";
  let badgeTimer: ReturnType<typeof setTimeout> | undefined;

  const reportDirty = (text: string) => useAppStore.getState().setEditorDirty(text !== get().savedText);

  async function load(): Promise<void> {
    const isLatest = guard.begin();
    isOpen = isLatest;
    set(LOADING);
    try {
      const file = await oruDesktop.files.readEditable(path);
      if (!isLatest()) return;
      if (file.kind !== "text")
        return set({ status: "unreadable", error: { key: `files.preview.${file.kind}` } });
      savedContent = file.content;
      const text = toEditorText(file.content);
      set({ status: "ready", text, savedText: text, isUtf8: file.isUtf8 });
    } catch (error) {
      if (isLatest())
        set({ status: "unreadable", error: toPreviewLoadError(error, "files.preview.readFailed") });
    }
  }

  /** The agent edits the same files; what it wrote since this one was read goes only with the user's leave. */
  async function mayWrite(content: string): Promise<boolean> {
    const onDisk = await oruDesktop.files.readEditable(path);
    if (onDisk.kind === "text" && [savedContent, content].includes(onDisk.content)) return true;
    return isOpen() && confirmOverwrite(name, onDisk.kind === "missing");
  }

  async function save(): Promise<void> {
    const text = buffer.flush() ?? get().text;
    if (get().status !== "ready" || !get().isUtf8 || text === get().savedText) return;
    const content = toFileContent(text, savedContent);
    clearTimeout(badgeTimer);
    set({ status: "saving", error: null, justSaved: false });
    try {
      if (!(await mayWrite(content))) return;
      await oruDesktop.files.write(path, content);
      if (!isOpen()) return;
      savedContent = content;
      set({ savedText: text, justSaved: true, saveCount: get().saveCount + 1 });
      reportDirty(buffer.flush() ?? get().text);
      badgeTimer = setTimeout(() => set({ justSaved: false }), SAVED_BADGE_MS);
    } catch (error) {
      set({ error: toPreviewLoadError(error, "files.preview.saveFailed") });
    } finally {
      set({ status: "ready" });
    }
  }

  return {
    store,
    load,
    save,
    edit(text: string): void {
      buffer.push(text);
      reportDirty(text);
    },
    revert(): void {
      buffer.cancel();
      set({ text: get().savedText, error: null });
      reportDirty(get().savedText);
    },
    close(): void {
      guard.begin();
      buffer.cancel();
      useAppStore.getState().setEditorDirty(false);
    },
  };
}
