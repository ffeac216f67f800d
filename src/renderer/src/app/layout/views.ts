/*
 * Ties the name of each view to the component that draws it and to the rules for its header and
 * lifetime. All views but home are wrapped in `onDemand`, so their modules come by dynamic import.
 * `isView` checks a name against this table, and `codeOf` hands out the loading side of an entry,
 * by which the layout can follow the arrival of a view's code.
 */
import { CalmHome } from "@renderer/frame/home/calm-home";
import { type Loadable, onDemand } from "@renderer/kit/on-demand";
import type { AppView } from "@renderer/store/interface/view-slice";
import type { ComponentType } from "react";

/**
 * Without `kept`, `MainPane` unmounts a view as soon as another is shown. With `once-loaded` it is
 * mounted, hidden, when its code is there, even before the first visit; with `once-visited` only
 * from the first visit on.
 */
interface ViewEntry {
  /** Made with `onDemand`, unless it is the first thing that the user sees. */
  Component: ComponentType | (ComponentType & Loadable);
  /** Otherwise the window puts a plain one above it. */
  ownHeader?: boolean;
  /** A view that holds unsaved work is hidden, not removed, when another one is shown. */
  kept?: "once-loaded" | "once-visited";
}

/**
 * Exported because start-up preloads it in an idle moment, whichever view came first.
 */
export const ChatPanel = onDemand(async () => (await import("@renderer/chat/chat-panel")).ChatPanel);
const CalmWork = onDemand(async () => (await import("@renderer/frame/work/calm-work")).CalmWork);
const Hub = onDemand(async () => (await import("@renderer/hub/workspace-hub")).WorkspaceHub);
/**
 * Shares its module with `Hub`, so the import that fetches one brings the code of the other.
 */
const Settings = onDemand(async () => (await import("@renderer/hub/workspace-hub")).WorkspaceConfiguration);
const Sessions = onDemand(async () => (await import("@renderer/sessions/session-panel")).SessionPanel);
const Timeline = onDemand(async () => (await import("@renderer/timeline/timeline")).Timeline);
const Packages = onDemand(async () => (await import("@renderer/packages/package-browser")).PackageBrowser);
const DiffViewer = onDemand(async () => (await import("@renderer/git/diff-viewer")).DiffViewer);
const Library = onDemand(
  async () => (await import("@renderer/pages/library/content-library-panel")).ContentLibraryPanel,
);
const Skills = onDemand(async () => (await import("@renderer/packages/skills-panel")).SkillsPanel);
const Family = onDemand(async () => (await import("@renderer/family/week/family-panel")).FamilyView);
const Comms = onDemand(async () => (await import("@renderer/comms/comms-panel")).CommsPanel);
const Groceries = onDemand(
  async () => (await import("@renderer/family/groceries/groceries-panel")).GroceriesPanel,
);
const Diagnostics = onDemand(
  async () => (await import("@renderer/diagnostics/diagnostics-panel")).DiagnosticsPanel,
);

/**
 * The `Record` type makes the compiler demand an entry for a newly added `AppView`. `MainPane`
 * draws its slots in the order of these keys.
 */
export const VIEWS: Record<AppView, ViewEntry> = {
  home: { Component: CalmHome },
  project: { Component: Hub, ownHeader: true },
  chat: { Component: ChatPanel, kept: "once-loaded" },
  "mission-control": { Component: CalmWork },
  settings: { Component: Settings, ownHeader: true },
  family: { Component: Family },
  groceries: { Component: Groceries, kept: "once-visited" },
  comms: { Component: Comms },
  sessions: { Component: Sessions },
  timeline: { Component: Timeline },
  packages: { Component: Packages },
  diff: { Component: DiffViewer },
  notes: { Component: Library },
  skills: { Component: Skills },
  diagnostics: { Component: Diagnostics },
};

export function isView(name: string | null): name is AppView {
  // `Object.hasOwn` rather than `in`, which would also accept inherited names: "toString" is no
  // view, "chat" is one.
  return name !== null && Object.hasOwn(VIEWS, name);
}

/** Nothing for a view that comes with the first script. */
export function codeOf(view: AppView): Loadable | undefined {
  const { Component } = VIEWS[view];
  // `codeOf("chat")` gives `ChatPanel`, while `codeOf("home")` gives undefined, as `CalmHome` is
  // imported directly and has nothing to wait for.
  return "preload" in Component ? Component : undefined;
}
