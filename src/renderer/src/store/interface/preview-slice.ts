import { t } from "@shared/i18n/translate";
import { createEmitter } from "@shared/util/emitter";
import type { Store } from "../store";
import { discardQuestion } from "./confirm-slice";

export interface PreviewTarget {
  kind: "code" | "image";
  name: string;
  path: string;
  /** The path inside the workspace. */
  relativePath: string;
}

type ChatSidePanel = "files" | "diff" | "tasks" | null;

/** These panels take the whole side slot and unmount the file preview. */
export function sidePanelHidesPreview(panel: ChatSidePanel): boolean {
  return panel === "diff" || panel === "tasks";
}

const kept = createEmitter();

/** For the open file, which the user goes on editing. */
export const onKeepEditing = kept.on;

/** What stands beside the chat, and the guard of its unsaved edits. */
export interface PreviewSlice {
  chatSidePanel: ChatSidePanel;
  previewTarget: PreviewTarget | null;
  editorDirty: boolean;
  /** Written by the grocery plan editor alone. */
  groceryDraftDirty: boolean;
  /** A grocery that is typed there, and not in the draft yet. */
  groceryTyped: boolean;
  /** An open form holds what the user typed. */
  formTyped: boolean;

  /** False when the user chose to keep editing. */
  setChatSidePanel(panel: ChatSidePanel): Promise<boolean>;
  /** False when the user chose to keep editing. */
  setPreviewTarget(target: PreviewTarget | null): Promise<boolean>;
  setEditorDirty(dirty: boolean): void;
  /** To be asked before anything that unmounts the preview's editor, or the settings; true to go ahead. */
  confirmDiscardEditorChanges(): Promise<boolean>;
}

export const createPreviewSlice = ({ get, set }: Store): PreviewSlice => {
  async function leaveEditor(change: Partial<PreviewSlice>) {
    if (get().editorDirty && !(await get().confirmDiscardEditorChanges())) return false;
    set({ ...change, editorDirty: false });
    return true;
  }

  return {
    chatSidePanel: null,
    previewTarget: null,
    editorDirty: false,
    groceryDraftDirty: false,
    groceryTyped: false,
    formTyped: false,

    async setChatSidePanel(chatSidePanel) {
      if (sidePanelHidesPreview(chatSidePanel)) return leaveEditor({ chatSidePanel });
      set({ chatSidePanel });
      return true;
    },

    async setPreviewTarget(previewTarget) {
      const shown = get().previewTarget;
      const editorStays =
        previewTarget?.kind === "code" && shown?.kind === "code" && previewTarget.path === shown.path;
      if (!editorStays) return leaveEditor({ previewTarget });
      set({ previewTarget });
      return true;
    },

    setEditorDirty(editorDirty) {
      if (editorDirty === get().editorDirty) return;
      // The calm chat shows the editor in spite of such a panel, which would replace it when the details come back.
      const wouldBeHidden = editorDirty && sidePanelHidesPreview(get().chatSidePanel);
      set({ editorDirty, ...(wouldBeHidden && { chatSidePanel: null }) });
    },

    async confirmDiscardEditorChanges() {
      if (!(await get().confirmDiscardRuleEdits())) return false;
      const { editorDirty, previewTarget, requestConfirm } = get();
      if (!editorDirty) return true;
      const question = previewTarget && t("editorGuard.discardFile", { fileName: previewTarget.name });
      const ask = { ...discardQuestion(question ?? undefined), afterRefusal: kept.emit };
      if (!(await requestConfirm(ask))) return false;
      // The editor drops its edits with this: another view only hides it.
      set({ editorDirty: false });
      return true;
    },
  };
};
