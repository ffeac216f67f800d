import { useAppStore } from "@renderer/store/app-store";
import { useConversationPresentation } from "@renderer/store/interface/conversation-presentation";
import { isChatVisible } from "@renderer/store/interface/visibility";
import { isGlobalWorkflowOpen } from "@renderer/store/interface/workflow-slice";
import { sessionTabs } from "@renderer/store/sessions/session-tabs";
import { projectTabs } from "@renderer/store/workspaces/project-tab-order";
import { isFormOpen } from "@renderer/util/open-forms";
import { sendVoiceShortcut } from "@renderer/voice/voice-shortcuts";
import type { ShortcutAction } from "@shared/shortcuts/keyboard-shortcuts";

const store = useAppStore.getState;

/** The calm chat has neither the panels nor the model selector. */
function showTechnicalChat(): void {
  const { technicalDetails, toggleTechnicalDetails } = useConversationPresentation.getState();
  store().setCurrentView("chat");
  if (!technicalDetails) toggleTechnicalDetails();
}

/** Closes a panel only when the user can see it; otherwise the press brings it on screen. */
function togglePanel(isOpen: boolean, toggle: () => unknown): void {
  const inSight = useConversationPresentation.getState().technicalDetails && isChatVisible(store());
  showTechnicalChat();
  if (inSight || !isOpen) toggle();
}

function toggleSidePanel(panel: "files" | "diff"): void {
  const isOpen = store().chatSidePanel === panel;
  togglePanel(isOpen, () => store().setChatSidePanel(isOpen ? null : panel));
}

/** The tab `step` places from the current one, wrapping around; none when that is the current one again. */
function neighbour<Tab>(tabs: Tab[], isCurrent: (tab: Tab) => boolean, step: 1 | -1): Tab | undefined {
  const current = tabs.findIndex(isCurrent);
  if (current === -1) return tabs.at(step === 1 ? 0 : -1);
  return tabs.length > 1 ? tabs.at((current + step) % tabs.length) : undefined;
}

async function cycleProject(step: 1 | -1): Promise<void> {
  const { workspaces, projectTabOrder, activeWorkspace, activateWorkspace } = store();
  const next = neighbour(
    projectTabs(workspaces, projectTabOrder),
    ({ id }) => id === activeWorkspace?.id,
    step,
  );
  if (next && (await activateWorkspace(next.id, { staysInShell: true }))) store().showChat();
}

async function cycleSession(step: 1 | -1): Promise<void> {
  const { sessionRuntimes, activeSessionRuntimeId, activeWorkspace, switchSession } = store();
  if (!activeWorkspace) return;
  const tabs = sessionTabs(sessionRuntimes, activeWorkspace.id);
  const next = neighbour(tabs, ({ runtimeId }) => runtimeId === activeSessionRuntimeId, step);
  if (!next || !(await store().confirmDiscardRuleEdits())) return;
  store().setCurrentView("chat");
  await switchSession(next.sessionPath, activeWorkspace.path);
}

/** The first press shows the changes; only a second one, with them in sight, asks to commit. */
function reviewThenCommit(): void {
  const state = store();
  const inPanel =
    isChatVisible(state) &&
    state.chatSidePanel === "diff" &&
    useConversationPresentation.getState().technicalDetails;
  const onPage = state.currentView === "diff" && !isGlobalWorkflowOpen(state);
  // A request for the review that still waits means that the viewer has not appeared yet.
  const reviewing = (inPanel || onPage) && state.diffShortcutRequest !== "review";
  if (!inPanel) store().setCurrentView("diff");
  useAppStore.setState({ diffShortcutRequest: reviewing ? "commitPush" : "review" });
}

/** Not over an open form: a chosen prompt would put the chat in its place. */
function toggleNotePicker(): void {
  const { notePickerOpen, setNotePickerOpen } = store();
  if (notePickerOpen || !isFormOpen()) setNotePickerOpen(!notePickerOpen);
}

export const SHORTCUT_HANDLERS: Record<ShortcutAction, () => unknown> = {
  modelSelector: () => {
    showTechnicalChat();
    store().requestModelSelectorOpen();
  },
  sidebar: () => store().toggleSidebar(),
  files: () => toggleSidePanel("files"),
  diff: () => toggleSidePanel("diff"),
  terminal: () => {
    togglePanel(store().terminalOpen, store().toggleTerminal);
    // Also when it was open already, and only out of sight.
    const { terminalOpen } = store();
    useAppStore.setState({ terminalFocusRequested: terminalOpen, typesInShell: terminalOpen });
  },
  review: () => togglePanel(store().reviewOpen, store().toggleReview),
  newSession: async () => {
    if (!(await store().confirmDiscardRuleEdits())) return;
    store().setCurrentView("chat");
    return store().createNewSession();
  },
  previousProject: () => cycleProject(-1),
  nextProject: () => cycleProject(1),
  previousSession: () => cycleSession(-1),
  nextSession: () => cycleSession(1),
  commitPush: reviewThenCommit,
  settings: () => store().setCurrentView("settings"),
  commandPalette: () => store().setCommandPalette(true),
  notes: toggleNotePicker,
  pushToTalk: () => sendVoiceShortcut("hold"),
  globalDictation: () => sendVoiceShortcut("toggle"),
};
