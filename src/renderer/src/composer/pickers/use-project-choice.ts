import { useAppStore } from "@renderer/store/app-store";
import { requestComposerFocus } from "@renderer/store/interface/composer-focus";
import { quietly } from "@renderer/store/quietly";
import { t } from "@shared/i18n/translate";
import { useEffect, useState } from "react";
import { draftKey } from "../composer-state";

const HOME_WORKSPACE_NAME = "Home";

const store = useAppStore.getState;
const askHomePath = () => oruDesktop.system.getPath("home");

/** The project picker's state and choices. Failures are the store's to report. */
export function useProjectChoice() {
  const [open, setOpen] = useState(false);
  const [busy, setBusy] = useState(false);
  const [homePath, setHomePath] = useState("");

  useEffect(() => void quietly(askHomePath().then(setHomePath)), []);

  async function apply(choice: () => Promise<unknown>) {
    setOpen(false);
    setBusy(true);
    const from = draftKey(store());
    await quietly(choice());
    // The composer has saved its text as it left.
    store().moveComposerDraft(from, draftKey(store()));
    setBusy(false);
    requestComposerFocus();
  }

  async function activateHome() {
    const home = homePath || (await askHomePath());
    setHomePath(home);
    const workspace = await store().workspaceWithFolder(home, HOME_WORKSPACE_NAME);
    await (workspace ? store().activateWorkspace(workspace.id) : store().startOru());
  }

  async function openFolder() {
    const folder = await quietly(oruDesktop.system.openDialog({ title: t("dialogs.openFolder.title") }));
    if (folder) await apply(() => store().activateFolder(folder));
  }

  return {
    open,
    setOpen,
    busy,
    homePath,
    chooseNoProject: () => apply(activateHome),
    chooseWorkspace: (id: string) => apply(() => store().activateWorkspace(id)),
    openFolder,
  };
}
