import { useAppStore } from "@renderer/store/app-store";
import { tellDiscarded } from "@renderer/util/open-forms";

/** The user has given up what they were asked about as they quit: of several unsaved things, the first. */
export function discardReported(): void {
  const { editorDirty, groceryDraftDirty, formTyped } = useAppStore.getState();
  if (editorDirty) return;
  if (groceryDraftDirty) tellDiscarded("groceries");
  else if (formTyped) tellDiscarded("form");
}
