import { t } from "@shared/i18n/translate";
import type { AppState } from "./app-state";
import { showWaitingPlan } from "./council/council-slice";
import { turnToMessage } from "./interface/project-focus";
import { hasSettingsEdits } from "./settings/settings-slice";
import type { Store } from "./store";

/** Runs after every change of the store. */
export function followChanges(store: Store, state: AppState, previous: AppState): void {
  reportUnsavedWork(store, state, previous);
  dropChatRequestsOutsideChat(store, state);
  turnToMessage(store, state, previous);
  showWaitingPlan(store, state, previous);
  followEngineWithModelsFile(state, previous);
}

const UNSAVED = [
  "editorDirty",
  "groceryDraftDirty",
  "groceryTyped",
  "formTyped",
  "settingsDraft",
  "permissionRulesDrafts",
  "customModelsEdited",
] as const;

/** The host asks before the window closes while something is unsaved. */
function reportUnsavedWork({ bridge }: Store, state: AppState, previous: AppState): void {
  if (UNSAVED.every((each) => state[each] === previous[each])) return;
  const { editorDirty, groceryDraftDirty, groceryTyped, formTyped, previewTarget } = state;
  if (editorDirty) bridge.ui.setEditorDirty(true, previewTarget?.name ?? null);
  else if (groceryDraftDirty || groceryTyped) bridge.ui.setEditorDirty(true, t("groceries.title"));
  else if (formTyped) bridge.ui.setEditorDirty(true, null);
  // The settings panel keeps its edits while other views show, but not beyond the window.
  else if (state.customModelsEdited || hasSettingsEdits(state))
    bridge.ui.setEditorDirty(true, t("calm.settings"));
  else bridge.ui.setEditorDirty(false, null);
}

/** A request made for the chat must not fire later, on coming back from another view. */
function dropChatRequestsOutsideChat({ set }: Store, state: AppState): void {
  const { currentView, composerFocusRequested, terminalFocusRequested, modelPickerOpen } = state;
  if (currentView !== "chat" && (composerFocusRequested || terminalFocusRequested || modelPickerOpen)) {
    set({ composerFocusRequested: false, terminalFocusRequested: false, modelPickerOpen: false });
  }
}

/** The host serves the models file of the engine that these values select. */
const modelsEngineInputs = (state: AppState) => [
  state.activeWorkspace?.id,
  state.activeSessionRuntimeId,
  state.oruEngine,
  state.settings?.oruEngine,
  state.settings?.oruExecutablePath,
];

function followEngineWithModelsFile(state: AppState, previous: AppState): void {
  // The page's start reads the file itself, once all this is known.
  if (state.customModelsEdited || !previous.workspacesLoaded) return;
  const before = modelsEngineInputs(previous);
  if (modelsEngineInputs(state).some((value, index) => value !== before[index]))
    void state.loadCustomModels();
}
