// One file in the preview, from reading it to saving it. Others write it too, above all the agent.
import { useAppStore } from "@renderer/store/app-store";
import type { PreviewTarget } from "@renderer/store/interface/preview-slice";
import { sha256 } from "@renderer/util/sha256";
import type { EditableFile } from "@shared/files/types";
import { t } from "@shared/i18n/translate";
import { createStaleGuard } from "@shared/util/stale-guard";
import { flushSync } from "react-dom";
import { createStore } from "zustand";
import { shallow } from "zustand/shallow";
import { toEditorText, toFileContent } from "../editor/file-text";
import { savedFile } from "../saved-file";
import { createDebouncedBuffer } from "./debounced-buffer";
import { createEditKeeper } from "./edit-keeper";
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
  /** What the disk has by now, while unsaved edits keep it from being shown. */
  newer: EditableFile | null;
  /** The edits were made in an earlier window, which ended before they were saved. */
  isResumed: boolean;
  /** Another number for every content that the disk is known to have had. */
  diskVersion: number;
}

const LOADING: DocumentState = {
  status: "loading",
  text: "",
  savedText: "",
  isUtf8: true,
  error: null,
  justSaved: false,
  newer: null,
  isResumed: false,
  diskVersion: 0,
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
  const reads = createStaleGuard();
  const keeper = createEditKeeper(path);
  // Drawn at once: a key typed between the commit and the drawing would be replaced by the older text.
  const buffer = createDebouncedBuffer(EDITOR_INPUT_DEBOUNCE_MS, (text) => flushSync(() => set({ text })));
  let isOpen = false;
  /** The saved text as the disk has it, with its own line ends. */
  let savedContent = "";
  let badgeTimer: ReturnType<typeof setTimeout> | undefined;
  let isDirty = false;
  /** Asked for while another save was under way, which has an older text. */
  let savesAgain = false;
  let stopHeeding = () => {};

  function reportDirty(text: string): void {
    isDirty = text !== get().savedText;
    useAppStore.getState().setEditorDirty(isDirty);
    if (isDirty) keeper.keep(text, savedContent);
    else keeper.forget();
  }

  const nextVersion = () => get().diskVersion + 1;

  function show(file: EditableFile): void {
    buffer.cancel();
    if (file.kind === "text") {
      savedContent = file.content;
      const text = toEditorText(file.content);
      const read = { text, savedText: text, isUtf8: file.isUtf8, diskVersion: nextVersion() };
      flushSync(() => set({ ...LOADING, status: "ready", ...read }));
    } else set({ ...LOADING, status: "unreadable", error: { key: `files.preview.${file.kind}` } });
    reportDirty(get().text);
  }

  /** Brings back the edits of an earlier window. Where the disk has changed since they began, the next save asks. */
  function resume(text: string, file: EditableFile, isBehind: boolean): void {
    const content = file.kind === "text" ? file.content : "";
    const savedText = toEditorText(content);
    const isResumed = text !== savedText;
    const newer = isResumed && isBehind ? file : null;
    savedContent = newer ? toFileContent(text, content) : content;
    const read = { text, savedText, newer, isResumed, diskVersion: nextVersion() };
    flushSync(() => set({ ...LOADING, status: "ready", ...read }));
    // So that they are forgotten if the disk has them by now.
    keeper.keep(text, savedContent);
    reportDirty(text);
  }

  async function load(): Promise<void> {
    const isLatest = reads.begin();
    isOpen = true;
    stopHeeding();
    stopHeeding = heedDiscard();
    set(LOADING);
    try {
      const file = await oruDesktop.files.readEditable(path);
      const kept = await oruDesktop.files.readEdits(path).catch(() => null);
      const digest = kept && file.kind === "text" ? await sha256(file.content) : null;
      if (!isLatest()) return;
      if (kept) resume(kept.text, file, digest !== kept.savedDigest);
      else show(file);
    } catch (error) {
      if (isLatest())
        set({ status: "unreadable", error: toPreviewLoadError(error, "files.preview.readFailed") });
    }
  }

  /** Shows what the disk has by now, or only tells of it where that would cost the user's edits. */
  async function follow(): Promise<void> {
    if (["loading", "saving"].includes(get().status)) return;
    const isLatest = reads.begin();
    // What can't be asked for now, such as a file of a workspace that was left, stays as it is.
    const file = await oruDesktop.files.readEditable(path).catch(() => null);
    if (!file || !isLatest()) return;
    const isShown = get().status === "ready" && file.kind === "text" && file.content === savedContent;
    const newer = isShown ? null : file;
    const hasEdits = (buffer.flush() ?? get().text) !== get().savedText;
    if (newer && !hasEdits) show(newer);
    else if (!shallow(newer, get().newer)) set({ newer, diskVersion: nextVersion() });
  }

  /** The agent edits the same files; what it wrote since this one was read goes only with the user's leave. */
  async function mayWrite(content: string): Promise<boolean> {
    const onDisk = await oruDesktop.files.readEditable(path);
    if (onDisk.kind === "text" && [savedContent, content].includes(onDisk.content)) return true;
    return isOpen && confirmOverwrite(name, onDisk.kind === "missing");
  }

  async function save(): Promise<void> {
    const text = buffer.flush() ?? get().text;
    savesAgain = get().status === "saving";
    if (get().status !== "ready" || !get().isUtf8 || text === get().savedText) return;
    const content = toFileContent(text, savedContent);
    clearTimeout(badgeTimer);
    // A look at the disk that is under way may see it before or after this.
    reads.begin();
    set({ status: "saving", error: null, justSaved: false });
    try {
      if (!(await mayWrite(content))) return;
      // The agent may have moved the whole folder away.
      await oruDesktop.files.write(path, content, true);
      savedFile.emit(path, content);
      if (!isOpen) return;
      savedContent = content;
      set({ savedText: text, justSaved: true, newer: null, isResumed: false, diskVersion: nextVersion() });
      reportDirty(buffer.flush() ?? get().text);
      badgeTimer = setTimeout(() => set({ justSaved: false }), SAVED_BADGE_MS);
    } catch (error) {
      set({ error: toPreviewLoadError(error, "files.preview.saveFailed") });
    } finally {
      set({ status: "ready" });
    }
    if (savesAgain && isOpen) await save();
  }

  /** To what the disk has, which may be newer than what the edits began from. */
  function revert(): void {
    const { newer, savedText } = get();
    if (newer) show(newer);
    else {
      buffer.cancel();
      set({ text: savedText, error: null, isResumed: false });
      reportDirty(savedText);
    }
    void follow();
  }

  /** Drops the edits that the user gives up on the way to another view, which only hides this one. */
  function heedDiscard(): () => void {
    return useAppStore.subscribe(({ editorDirty }) => {
      if (isDirty && !editorDirty && get().status === "ready") revert();
    });
  }

  return {
    store,
    load,
    follow,
    save,
    edit(text: string): void {
      buffer.push(text);
      reportDirty(text);
    },
    revert,
    close(): void {
      isOpen = false;
      stopHeeding();
      reads.begin();
      buffer.cancel();
      // Whoever closes it has asked first. After a fault of the view the edits wait for the next time.
      if (!useAppStore.getState().editorDirty) keeper.forget();
      useAppStore.getState().setEditorDirty(false);
    },
  };
}
