import { hasRuleEdits } from "../settings/settings-slice";
import type { Store } from "../store";
import { projectFocus } from "./project-focus";
import { isGlobalWorkflowOpen } from "./workflow-slice";

export type AppView =
  | "home"
  | "chat"
  | "project"
  | "settings"
  | "sessions"
  | "timeline"
  | "packages"
  | "diff"
  | "notes"
  | "skills"
  | "diagnostics"
  | "comms"
  | "family"
  | "groceries"
  | "mission-control";

type SessionsScope = "all" | "current";

/** The main pane and the panels around it. */
export interface ViewSlice {
  currentView: AppView;
  /** The section the comms panel opens at; the panel resets it. */
  commsLanding: "attention" | "people";
  sessionsScope: SessionsScope;
  sidebarOpen: boolean;
  terminalOpen: boolean;
  /** The terminal takes the focus as soon as it is on view, unless the user turns to something else before. */
  terminalFocusRequested: boolean;
  /** The user has turned to a shell last, and not to a message. */
  typesInShell: boolean;
  /** The workspaces whose terminal covers the conversation. */
  maximizedTerminals: string[];
  reviewOpen: boolean;
  /** The user has opened or closed the review rail; before that it comes and goes with the room for it. */
  reviewChosen: boolean;
  fileSearchOpen: boolean;
  /** A request for the diff panels, which reset it once they have acted. */
  diffShortcutRequest: "review" | "commitPush" | null;

  /** Also brings it out from behind the workflow navigator. Unsaved permission rules are asked about first. */
  setCurrentView(view: AppView): void;
  /** For a project that was just chosen: behind another view, its message could not take the focus. */
  showChat(): void;
  setSessionsScope(scope: SessionsScope): void;
  toggleSidebar(): void;
  toggleTerminal(): void;
  setTerminalMaximized(workspaceId: string, maximized: boolean): void;
  toggleReview(): void;
  toggleFileSearch(): void;
}

export const createViewSlice = ({ get, set }: Store): ViewSlice => ({
  currentView: "home",
  commsLanding: "attention",
  sessionsScope: "all",
  sidebarOpen: true,
  terminalOpen: false,
  terminalFocusRequested: false,
  typesInShell: false,
  maximizedTerminals: [],
  reviewOpen: false,
  reviewChosen: false,
  fileSearchOpen: false,
  diffShortcutRequest: null,

  setCurrentView(view) {
    const show = () => {
      set({ currentView: view });
      if (isGlobalWorkflowOpen(get())) get().setWorkflowPanelOpen(false);
    };
    const leavesSettings = view !== get().currentView && view !== "settings" && hasRuleEdits(get());
    if (!leavesSettings) return show();
    void get()
      .confirmDiscardRuleEdits()
      .then((agreed) => agreed && show());
  },
  showChat() {
    const wasElsewhere = get().currentView !== "chat";
    get().setCurrentView("chat");
    if (wasElsewhere) set(projectFocus(get()));
  },
  setSessionsScope: (sessionsScope) => set({ sessionsScope }),
  toggleSidebar: () => set({ sidebarOpen: !get().sidebarOpen }),
  toggleTerminal() {
    const terminalOpen = !get().terminalOpen;
    set({ terminalOpen, terminalFocusRequested: terminalOpen, typesInShell: terminalOpen });
  },
  setTerminalMaximized(workspaceId, maximized) {
    const others = get().maximizedTerminals.filter((id) => id !== workspaceId);
    set({ maximizedTerminals: maximized ? [...others, workspaceId] : others });
  },
  toggleReview: () => set({ reviewOpen: !get().reviewOpen, reviewChosen: true }),
  toggleFileSearch: () => set({ fileSearchOpen: !get().fileSearchOpen }),
});
