/*
 * Tells why the engine didn't start and offers ways on: a retry, and a link to choose another
 * folder if the active workspace's own is gone. Reason and workspace come from the app store, and
 * both actions go back to it. Whether the folder is there isn't in the store, so
 * `ChangeMissingFolder` asks the host.
 */
import { LinkButton } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import { useAppStore } from "@renderer/store/app-store";
import { requestComposerFocus } from "@renderer/store/interface/composer-focus";
import { canChangeFolder, type WorkspaceRecord } from "@shared/workspaces/workspace";
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";

function startAgain(): void {
  requestComposerFocus();
  void useAppStore.getState().startOru();
}

/** Why the engine didn't start, in the host's words: they also say how to install it. */
export function StartFailure() {
  const { t } = useTranslation();
  // False in any status but `error`, so a reason left in the store isn't shown once the engine
  // gets going again.
  const reason = useAppStore((state) => state.oruStatus === "error" && state.oruError);
  const workspace = useAppStore((state) => state.activeWorkspace);
  if (!reason) return null;

  // Keyed by path, so that the result for one folder isn't carried over to the next while that is
  // being checked.
  const actions = (
    <>
      {workspace && canChangeFolder(workspace) && (
        <ChangeMissingFolder key={workspace.path} workspace={workspace} />
      )}
      <LinkButton className="flex-none font-medium" onClick={startAgain}>
        {t("common.retry")}
      </LinkButton>
    </>
  );
  return (
    <Notice className="mb-4 whitespace-pre-wrap" action={actions}>
      {reason}
    </Notice>
  );
}

function ChangeMissingFolder({ workspace: { id, path } }: { workspace: WorkspaceRecord }) {
  const { t } = useTranslation();
  const [missing, setMissing] = useState(false);
  // The link stays away until the host has said that the path isn't a directory, which includes a
  // path that leads to a file. If the check itself fails, `missing` remains false and only the
  // retry is offered.
  useEffect(() => {
    oruDesktop.system.pathKind(path).then(
      ({ isDirectory }) => setMissing(!isDirectory),
      () => {},
    );
  }, [path]);
  if (!missing) return null;
  return (
    <LinkButton
      className="flex-none font-medium"
      onClick={() => useAppStore.getState().chooseWorkspaceFolder(id).then(requestComposerFocus)}
    >
      {t("sidebar.workspaceMenu.changeFolder")}
    </LinkButton>
  );
}
