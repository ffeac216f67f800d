/*
 * Draws the button that names the shown workspace, with a line of facts below the name. A click
 * mounts the switcher dialog, and onClose unmounts it again. A right click offers another folder,
 * if the workspace's record in the store allows that.
 */
import { blueprintFacts, compactBlueprintVersionText } from "@renderer/content/blueprint-version-text";
import { isFamilyWorkspace } from "@renderer/content/family-workspace";
import type { ShownWorkspace } from "@renderer/content/shown-workspace";
import { useHostedConnection } from "@renderer/hosted/use-hosted-connection";
import { cx } from "@renderer/kit/class-names";
import { useContextMenu } from "@renderer/kit/context-menu";
import { dialogOnDemand } from "@renderer/kit/on-demand";
import { useAppStore } from "@renderer/store/app-store";
import type { ZolModel } from "@shared/records/zol-model";
import { canChangeFolder, type WorkspaceRecord } from "@shared/workspaces/workspace";
import { FolderOpen, Layers } from "lucide-react";
import { type MouseEvent, useState } from "react";
import { useTranslation } from "react-i18next";
import styles from "./workspace-sidebar.module.css";

/**
 * Loaded on demand, so the switcher's code isn't part of the sidebar's own import.
 */
const WorkspaceSwitcher = dialogOnDemand(
  async () => (await import("../switcher/workspace-switcher")).WorkspaceSwitcher,
);

interface SwitchButtonProps {
  workspace: ShownWorkspace;
  model: ZolModel | null;
  onRename(workspace: WorkspaceRecord): void;
}

/** Names the shown workspace and opens the switcher. Its context menu points the workspace to another folder. */
export function SwitchButton({ workspace, model, onRename }: SwitchButtonProps) {
  const { t } = useTranslation();
  const [open, setOpen] = useState(false);
  const { connection } = useHostedConnection(workspace.id);
  // The shown workspace is not a full record, so the store's one is looked up by id. It can be
  // undefined, and the context menu then stays away.
  const record = useAppStore((state) => state.workspaces.find(({ id }) => id === workspace.id));
  const { show, ContextMenuComponent } = useContextMenu();
  const facts = [t("workspaceHub.currentWorkspace")];
  // Family workspaces show the first fact alone. Others, also those whose model is null, add the
  // blueprint text, and the two are joined with a dot between them.
  if (!model || !isFamilyWorkspace(model))
    facts.push(compactBlueprintVersionText(blueprintFacts(model, connection), t));

  function showMenu(event: MouseEvent) {
    // Returning before show leaves the right click without a menu of this component. The check
    // runs at each click, against the record of the latest render.
    if (!record || !canChangeFolder(record)) return;
    const label = t("sidebar.workspaceMenu.changeFolder");
    // The action is read from the store when the item is chosen, so the component needs no
    // subscription to it.
    const action = () => useAppStore.getState().chooseWorkspaceFolder(record.id);
    show(event, [{ id: "change-folder", label, icon: FolderOpen, action }]);
  }

  return (
    <>
      <button
        type="button"
        className={cx("row", styles.sidebarSwitch)}
        aria-haspopup="dialog"
        aria-expanded={open}
        onClick={() => setOpen(true)}
        onContextMenu={showMenu}
      >
        <span className={styles.sidebarTile}>
          <Layers className="icon" />
        </span>
        <span className="grid min-w-0">
          <strong className="strong cut">{workspace.name}</strong>
          <span className="small quiet cut">{facts.join(" · ")}</span>
        </span>
      </button>
      {ContextMenuComponent}
      {open && (
        <WorkspaceSwitcher
          currentId={workspace.id}
          currentModel={model}
          onClose={() => setOpen(false)}
          rename={onRename}
        />
      )}
    </>
  );
}
