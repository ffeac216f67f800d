import { CalmHome } from "@renderer/frame/home/calm-home";
import { HubPlaceholder } from "@renderer/frame/hub-placeholder";
import { CalmWork } from "@renderer/frame/work/calm-work";
import type { AppView } from "@renderer/store/interface/view-slice";
import type { TextKey } from "@shared/i18n/translate";
import type { ComponentType } from "react";
import { LateChat } from "./late-chat";

interface ViewEntry {
  label: TextKey;
  /** Null shows the placeholder. Wrap a large view in `lazy`, to keep it out of the first load. */
  Component: ComponentType | null;
  /** Takes the place of the plain placeholder while there is no component. */
  Placeholder?: ComponentType;
  /** A view that holds unsaved work is hidden, not removed, when another one is shown. */
  kept?: "always" | "once-visited";
}

export const VIEWS: Record<AppView, ViewEntry> = {
  home: { label: "calm.home", Component: CalmHome },
  project: { label: "calm.project", Component: null, Placeholder: HubPlaceholder },
  chat: { label: "calm.conversation", Component: LateChat, kept: "always" },
  "mission-control": { label: "workspaceHub.agentRuns", Component: CalmWork },
  settings: { label: "calm.settings", Component: null },
  family: { label: "family.title", Component: null },
  groceries: { label: "groceries.title", Component: null, kept: "once-visited" },
  comms: { label: "commsView.title", Component: null },
  sessions: { label: "calm.allConversations", Component: null },
  timeline: { label: "calm.timeline", Component: null },
  packages: { label: "calm.plugins", Component: null },
  diff: { label: "calm.changes", Component: null },
  notes: { label: "calm.library", Component: null },
  skills: { label: "calm.skills", Component: null },
  diagnostics: { label: "calm.diagnostics", Component: null },
};

export function isView(name: string | null): name is AppView {
  return name !== null && Object.hasOwn(VIEWS, name);
}

export function isViewBuilt(view: AppView): boolean {
  return VIEWS[view].Component !== null;
}
