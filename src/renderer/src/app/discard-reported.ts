import { useAppStore } from "@renderer/store/app-store";
import { tellDiscarded } from "@renderer/util/open-forms";

/** The user has given up what they were asked about as they quit: of several unsaved things, the first. */
export function discardReported(): void {
  const { editorDirty, groceryDraftDirty, groceryTyped, formTyped, setEditorDirty } = useAppStore.getState();
  if (editorDirty) setEditorDirty(false);
  else if (groceryDraftDirty || groceryTyped) tellDiscarded("groceries");
  else if (formTyped) tellDiscarded("form");
  // The host waits for this before it ends the window.
  oruDesktop.ui.setEditorDirty(false, null);
}
