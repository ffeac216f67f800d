import type { ChatSlice } from "./chat/chat-slice";
import type { ComposerSlice } from "./chat/composer-slice";
import type { PromptSlice } from "./chat/prompt-slice";
import type { TimelineSlice } from "./chat/timeline-slice";
import type { CouncilSlice } from "./council/council-slice";
import type { EngineSlice } from "./engine/engine-slice";
import type { ExtensionUiSlice } from "./engine/extension-ui-slice";
import type { ModelSlice } from "./engine/model-slice";
import type { SubagentSlice } from "./engine/subagent-slice";
import type { ConfirmSlice } from "./interface/confirm-slice";
import type { DialogSlice } from "./interface/dialog-slice";
import type { NoteSlice } from "./interface/note-slice";
import type { PreviewSlice } from "./interface/preview-slice";
import type { UpdateSlice } from "./interface/update-slice";
import type { ViewSlice } from "./interface/view-slice";
import type { WorkflowSlice } from "./interface/workflow-slice";
import type { PackageSlice } from "./packages/package-slice";
import type { ArchiveSlice } from "./sessions/archive-slice";
import type { BranchSlice } from "./sessions/branch-slice";
import type { SessionListSlice } from "./sessions/session-list-slice";
import type { SessionSlice } from "./sessions/session-slice";
import type { TagSlice } from "./sessions/tag-slice";
import type { ModelsFileSlice } from "./settings/models-file-slice";
import type { SettingsSlice } from "./settings/settings-slice";
import type { ActivitySlice } from "./workspaces/activity-slice";
import type { ProjectTabSlice } from "./workspaces/project-tab-slice";
import type { WorkspaceSlice } from "./workspaces/workspace-slice";

/**
 * Fields and actions side by side. Views redraw on identity, so nothing in here is changed in place,
 * and an update that changes nothing keeps the very same value.
 */
export interface AppState
  extends ChatSlice,
    ComposerSlice,
    PromptSlice,
    TimelineSlice,
    CouncilSlice,
    EngineSlice,
    ExtensionUiSlice,
    ModelSlice,
    SubagentSlice,
    ConfirmSlice,
    DialogSlice,
    NoteSlice,
    PreviewSlice,
    UpdateSlice,
    ViewSlice,
    WorkflowSlice,
    PackageSlice,
    ArchiveSlice,
    BranchSlice,
    SessionListSlice,
    SessionSlice,
    TagSlice,
    ModelsFileSlice,
    SettingsSlice,
    ActivitySlice,
    ProjectTabSlice,
    WorkspaceSlice {}
