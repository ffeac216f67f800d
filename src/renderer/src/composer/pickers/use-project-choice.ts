import { useAppStore } from "@renderer/store/app-store";
import { requestComposerFocus } from "@renderer/store/interface/composer-focus";
import { quietly } from "@renderer/store/quietly";
import { pathsEqual } from "@shared/files/path-compare";
import { t } from "@shared/i18n/translate";
import { isLiveRuntime } from "@shared/workspaces/session-runtime";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { useEffect, useState } from "react";
import { draftKey } from "../composer-state";

const HOME_WORKSPACE_NAME = "Home";

const store = useAppStore.getState;
const askHomePath = () => oruDesktop.system.getPath("home");

/** The conversations that the user left for another project, before the first message. */
const leftUnused = new Set<string | null>();

function isUnused(sessionPath: string): boolean {
  const { sessionRuntimes, sessionList } = store();
  const holds = (path: string | null) => path !== null && pathsEqual(path, sessionPath);
  const tab = Object.values(sessionRuntimes).find((runtime) => holds(runtime.sessionPath));
  if (!tab || !isLiveRuntime(tab) || tab.activity !== null) return false;
  return leftUnused.has(tab.runtimeId) && !sessionList.some(({ path }) => holds(path));
}

/** The message that is being written begins a conversation: it isn't meant for the project's last one. */
async function beginIn({ id, path }: WorkspaceRecord): Promise<void> {
  if (!(await store().activateWorkspace(id, { awaitingSession: true }))) return;
  const last = await quietly(oruDesktop.session.resumeTarget(path));
  if (store().activeWorkspace?.id !== id) return;
  await (last && !isUnused(last) ? store().createNewSession() : store().openLastSession());
}

/** The project picker's state and choices. Failures are the store's to report. */
export function useProjectChoice() {
  const [open, setOpen] = useState(false);
  const [busy, setBusy] = useState(false);
  const [homePath, setHomePath] = useState("");

  useEffect(() => void quietly(askHomePath().then(setHomePath)), []);

  async function apply(choose: () => Promise<WorkspaceRecord | undefined>) {
    setOpen(false);
    setBusy(true);
    const from = draftKey(store());
    leftUnused.add(store().activeSessionRuntimeId);
    const chosen = await quietly(choose());
    if (chosen && chosen.id !== from) await quietly(beginIn(chosen));
    // The composer has saved its text as it left.
    store().moveComposerDraft(from, draftKey(store()));
    setBusy(false);
    requestComposerFocus();
  }

  async function homeWorkspace() {
    const home = homePath || (await askHomePath());
    setHomePath(home);
    const workspace = await store().workspaceWithFolder(home, HOME_WORKSPACE_NAME);
    if (!workspace) await store().startOru();
    return workspace;
  }

  async function openFolder() {
    const folder = await quietly(oruDesktop.system.openDialog({ title: t("dialogs.openFolder.title") }));
    if (folder) await apply(() => store().workspaceWithFolder(folder));
  }

  return {
    open,
    setOpen,
    busy,
    homePath,
    chooseNoProject: () => apply(homeWorkspace),
    chooseWorkspace: (id: string) =>
      apply(async () => store().workspaces.find((workspace) => workspace.id === id)),
    openFolder,
  };
}
