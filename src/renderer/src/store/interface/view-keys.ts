import type { TextKey } from "@shared/i18n/translate";
import type { AppView } from "./view-slice";

/** What each view is called. */
export const VIEW_KEYS: Record<AppView, TextKey> = {
  home: "calm.home",
  project: "calm.project",
  chat: "calm.conversation",
  "mission-control": "workspaceHub.agentRuns",
  settings: "calm.settings",
  family: "family.title",
  groceries: "groceries.title",
  comms: "commsView.title",
  sessions: "calm.allConversations",
  timeline: "calm.timeline",
  packages: "calm.plugins",
  diff: "calm.changes",
  notes: "calm.library",
  skills: "calm.skills",
  diagnostics: "calm.diagnostics",
};
