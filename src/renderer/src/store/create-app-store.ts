/*
 * Builds the renderer's single state object by spreading the slices into one Zustand store. Every
 * slice creator gets the same `Store` object, so slices reach each other's fields and actions
 * through `get()` and share the bridge, the environment and one `memory`. An action typically
 * calls the bridge, then writes with `set`; `followChanges` then sees the state before and after
 * that write.
 */
import type { OruDesktop } from "@shared/bridge/oru-desktop";
import { create } from "zustand";
import type { AppState } from "./app-state";
import { createChatSlice } from "./chat/chat-slice";
import { createComposerSlice } from "./chat/composer-slice";
import { createPromptSlice } from "./chat/prompt-slice";
import { createTimelineSlice } from "./chat/timeline-slice";
import { createCouncilSlice } from "./council/council-slice";
import { createEngineSlice } from "./engine/engine-slice";
import { createExtensionUiSlice } from "./engine/extension-ui-slice";
import { createModelSlice } from "./engine/model-slice";
import { createSubagentSlice } from "./engine/subagent-slice";
import { createConfirmSlice } from "./interface/confirm-slice";
import { createDialogSlice } from "./interface/dialog-slice";
import { createNoteSlice } from "./interface/note-slice";
import { createPreviewSlice } from "./interface/preview-slice";
import { createUpdateSlice } from "./interface/update-slice";
import { createViewSlice } from "./interface/view-slice";
import { createWorkflowSlice } from "./interface/workflow-slice";
import { createMemory } from "./memory";
import { createPackageSlice } from "./packages/package-slice";
import { createArchiveSlice } from "./sessions/archive-slice";
import { createBranchSlice } from "./sessions/branch-slice";
import { createSessionListSlice } from "./sessions/session-list-slice";
import { createSessionSlice } from "./sessions/session-slice";
import { createTagSlice } from "./sessions/tag-slice";
import { createModelsFileSlice } from "./settings/models-file-slice";
import { createSettingsSlice } from "./settings/settings-slice";
import type { Store, StoreEnvironment } from "./store";
import { followChanges } from "./subscriptions";
import { createActivitySlice } from "./workspaces/activity-slice";
import { createProjectTabSlice } from "./workspaces/project-tab-slice";
import { createWorkspaceSlice } from "./workspaces/workspace-slice";

/**
 * Each call makes an independent store with its own `memory`, so two stores share nothing but the
 * bridge and environment they were given.
 */
export function createAppStore(bridge: OruDesktop, env: StoreEnvironment) {
  // The empty first call is Zustand's curried form: it fixes the state type while the rest is
  // still inferred.
  return create<AppState>()((set, get, { subscribe }) => {
    // `memory` is held beside the state, not in it, so changing it notifies no subscriber and
    // draws nothing anew.
    const store: Store = { bridge, env, get, set, memory: createMemory() };
    // Subscribing here does not report the initial state, as Zustand assigns that without
    // notifying; the first call comes with the first `set` that changes something. A `set` made
    // inside `followChanges` runs it again, so its reactions must come to rest.
    subscribe((state, previous) => followChanges(store, state, previous));
    // Until this object is returned `get()` yields undefined, so a slice creator may call it only
    // inside its actions. Field names must be unique across slices: on a clash the later spread
    // silently wins.
    return {
      ...createChatSlice(store),
      ...createComposerSlice(store),
      ...createPromptSlice(store),
      ...createTimelineSlice(store),
      ...createCouncilSlice(store),
      ...createEngineSlice(store),
      ...createExtensionUiSlice(store),
      ...createModelSlice(store),
      ...createSubagentSlice(store),
      ...createConfirmSlice(store),
      ...createDialogSlice(store),
      ...createNoteSlice(store),
      ...createPreviewSlice(store),
      ...createUpdateSlice(store),
      ...createViewSlice(store),
      ...createWorkflowSlice(store),
      ...createPackageSlice(store),
      ...createArchiveSlice(store),
      ...createBranchSlice(store),
      ...createSessionListSlice(store),
      ...createSessionSlice(store),
      ...createTagSlice(store),
      ...createModelsFileSlice(store),
      ...createSettingsSlice(store),
      ...createActivitySlice(store),
      ...createProjectTabSlice(store),
      ...createWorkspaceSlice(store),
    };
  });
}
