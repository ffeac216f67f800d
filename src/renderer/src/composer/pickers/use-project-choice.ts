import { useAppStore } from "@renderer/store/app-store";
import { requestComposerFocus } from "@renderer/store/interface/composer-focus";
import { quietly } from "@renderer/store/quietly";
import { pathsEqual } from "@shared/files/path-compare";
import { t } from "@shared/i18n/translate";
import { workspaceNameFromFolderPath } from "@shared/workspaces/folder-name";
import { useEffect, useState } from "react";

const HOME_WORKSPACE_NAME = "Home";

const store = useAppStore.getState;
const askHomePath = () => oruDesktop.system.getPath("home");

/** Makes the folder's workspace if need be. False when that failed. */
async function activateFolder(folder: string, name: string): Promise<boolean> {
  const find = () => store().workspaces.find(({ path }) => pathsEqual(path, folder));
  if (!find()) await store().createWorkspace(name, folder);
  const workspace = find();
  if (workspace) await store().activateWorkspace(workspace.id);
  return workspace !== undefined;
}

/** The project picker's state and choices. Failures are the store's to report. */
export function useProjectChoice() {
  const [open, setOpen] = useState(false);
  const [busy, setBusy] = useState(false);
  const [homePath, setHomePath] = useState("");

  useEffect(() => void quietly(askHomePath().then(setHomePath)), []);

  async function apply(choice: () => Promise<unknown>) {
    setOpen(false);
    setBusy(true);
    await quietly(choice());
    setBusy(false);
    requestComposerFocus();
  }

  async function activateHome() {
    const home = homePath || (await askHomePath());
    setHomePath(home);
    if (!(await activateFolder(home, HOME_WORKSPACE_NAME))) await store().startOru();
  }

  async function openFolder() {
    const folder = await quietly(oruDesktop.system.openDialog({ title: t("dialogs.openFolder.title") }));
    if (folder) await apply(() => activateFolder(folder, workspaceNameFromFolderPath(folder)));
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
