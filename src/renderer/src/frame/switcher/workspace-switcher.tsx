/*
 * Lets the user search for a workspace and switch to it, open a folder, or connect to or join a
 * hosted one. The catalogue feeds the list, and a chosen row goes to the shared action runner,
 * which closes the switcher on success. Failures of the catalogue and of the actions meet in one
 * flag and show one notice. While an action runs, the controls are disabled and dismissal is
 * ignored.
 */
import type { ConnectMode } from "@renderer/hosted/connect-workspace-dialog";
import { Button } from "@renderer/kit/button";
import { DialogOverlay, DialogSheet } from "@renderer/kit/dialog";
import { IconButton } from "@renderer/kit/icon-button";
import { isImeComposing } from "@renderer/kit/ime-composing";
import { Menu, MenuItem } from "@renderer/kit/menu";
import { Notice } from "@renderer/kit/notice";
import { dialogOnDemand } from "@renderer/kit/on-demand";
import { QueryField } from "@renderer/kit/query-field";
import { useFocusAfterBusy } from "@renderer/kit/use-focus-after-busy";
import { useAppStore } from "@renderer/store/app-store";
import { removalLabel } from "@renderer/store/workspaces/remove-workspace";
import type { ZolModel } from "@shared/records/zol-model";
import { matchesTokens } from "@shared/util/token-search";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { Cloud, Ellipsis, Folder, FolderX, Pencil, Plus, X } from "lucide-react";
import { type KeyboardEvent, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { workspaceEntry } from "./picker-entries";
import { PickerList } from "./picker-list";
import { useHostedCatalog } from "./use-hosted-catalog";
import { useSwitcherActions } from "./use-switcher-actions";

/**
 * Loaded through a dynamic import when first needed; ConnectMode above is a type import, which
 * doesn't pull the module in.
 */
const ConnectWorkspaceDialog = dialogOnDemand(
  async () => (await import("@renderer/hosted/connect-workspace-dialog")).ConnectWorkspaceDialog,
);

interface WorkspaceSwitcherProps {
  currentId: string;
  currentModel: ZolModel | null;
  onClose(): void;
  rename(workspace: WorkspaceRecord): void;
}

export function WorkspaceSwitcher({ currentId, currentModel, onClose, rename }: WorkspaceSwitcherProps) {
  const { t } = useTranslation();
  const [query, setQuery] = useState("");
  const [mode, setMode] = useState<ConnectMode | null>(null);
  const { running, failed, fail, switchTo, openFolder } = useSwitcherActions(onClose);
  // Undefined until the first read succeeds, which shows the loading text unless a failure is set.
  // A later failed read keeps the earlier catalogue, so the list stays up beside the notice.
  const catalog = useHostedCatalog(fail);
  // Undefined when currentId matches no workspace in the store; the options menu is then left out,
  // as it is for hosted workspaces.
  const current = useAppStore((state) => state.workspaces.find(({ id }) => id === currentId));
  const removeWorkspace = useAppStore((state) => state.removeWorkspace);
  const busy = running !== null;
  const field = useFocusAfterBusy<HTMLInputElement>(busy);
  const results = useRef<HTMLDivElement>(null);

  function chooseFirstMatch(event: KeyboardEvent) {
    // Enter with an empty query chooses nothing, so it can't switch by accident. During IME
    // composition, Enter confirms the text being composed and must not pick a row.
    if (event.key !== "Enter" || !query || isImeComposing(event)) return;
    event.preventDefault();
    // Taken from the DOM, the rows come in the order on screen, with hosted entries before
    // folders.
    const rows = [...(results.current?.querySelectorAll("button") ?? [])];
    // Folders are found by their paths, too, and the one of a task's worktree holds the project's name.
    const named = rows.find(({ textContent }) => matchesTokens(query, [textContent]));
    // If the first row matched "app" only by its path and the second shows "app" in its text, the
    // second is clicked. If no row shows the query, the first is taken, and with no rows nothing
    // happens. Going through click keeps to the row's own handler, and a disabled row ignores it.
    (named ?? rows[0])?.click();
  }

  // The switcher is told to close before the action starts, so a rename dialog or a removal
  // doesn't begin underneath it.
  function closeThen(action: () => void) {
    onClose();
    action();
  }

  // For leaving the connect dialog without a finished connection: the switcher stays open and the
  // workspaces are loaded again. A finished connection closes the whole switcher through onClose
  // instead.
  function leaveConnecting() {
    setMode(null);
    void useAppStore.getState().loadWorkspaces();
  }

  // During a switch the overlay is hidden but stays mounted, so the query and the failure flag
  // survive, and a switch that is declined or fails brings the same switcher back.
  return (
    // A switch may ask about unsaved changes; the switcher steps aside for that.
    <DialogOverlay top hidden={running === "switch"} onDismiss={() => busy || onClose()}>
      <DialogSheet className="max-w-136" aria-label={t("onboarding.pickerTitle")}>
        <div className="flex flex-none items-center gap-1 pt-2 pr-2 pl-5">
          <h2 className="strong cut flex-1">{t("onboarding.pickerTitle")}</h2>
          {current && !workspaceEntry(current, catalog ?? []).hosted && (
            <Menu
              align="end"
              trigger={
                <IconButton icon={Ellipsis} label={t("onboarding.workspaceOptions")} disabled={busy} />
              }
            >
              <MenuItem
                icon={Pencil}
                label={t("workspaceRename.title")}
                onSelect={() => closeThen(() => rename(current))}
              />
              <MenuItem
                icon={FolderX}
                label={t(removalLabel(current))}
                onSelect={() => closeThen(() => removeWorkspace(current.id))}
              />
            </Menu>
          )}
          <IconButton icon={X} label={t("common.close")} disabled={busy} onClick={() => onClose()} />
        </div>
        <QueryField
          ref={field}
          placeholder={t("onboarding.search")}
          value={query}
          onChange={(event) => setQuery(event.target.value)}
          onKeyDown={chooseFirstMatch}
        />
        <div ref={results} className="results scroll flex-auto">
          {catalog && (
            <PickerList
              catalog={catalog}
              query={query}
              currentId={currentId}
              currentModel={currentModel}
              disabled={busy}
              onChoose={switchTo}
            />
          )}
          {!catalog && !failed && (
            <p role="status" className="empty">
              {t("onboarding.loading")}
            </p>
          )}
        </div>
        {failed && (
          <Notice variant="bad" className="mx-3 mb-3">
            {t("calm.openError")}
          </Notice>
        )}
        <fieldset
          className="flex flex-none flex-wrap gap-1 border-raised-line border-t p-2 pl-2.5"
          disabled={busy}
        >
          <Button variant="bare" icon={Cloud} onClick={() => setMode("connect")}>
            {t("onboarding.connectTitle")}
          </Button>
          <Button variant="bare" icon={Plus} onClick={() => setMode("invite")}>
            {t("onboarding.join")}
          </Button>
          <Button variant="bare" icon={Folder} onClick={openFolder}>
            {t("onboarding.openFolder")}
          </Button>
        </fieldset>
        {mode && <ConnectWorkspaceDialog mode={mode} onClose={leaveConnecting} onConnected={onClose} />}
      </DialogSheet>
    </DialogOverlay>
  );
}
