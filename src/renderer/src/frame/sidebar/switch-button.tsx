import { compactBlueprintVersionText } from "@renderer/content/blueprint-version-text";
import type { ShownWorkspace } from "@renderer/content/shown-workspace";
import { useHostedConnection } from "@renderer/content/use-hosted-connection";
import { isFamilyWorkspace } from "@renderer/content/workspace-experience";
import { cx } from "@renderer/kit/class-names";
import { FaultGuard } from "@renderer/kit/fault-guard";
import type { ZolModel } from "@shared/hosted/zol-model";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { Layers } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { WorkspaceSwitcher } from "../switcher/workspace-switcher";
import styles from "./workspace-sidebar.module.css";

interface SwitchButtonProps {
  workspace: ShownWorkspace;
  model: ZolModel | undefined;
  onRename(workspace: WorkspaceRecord): void;
}

/** Names the shown workspace and opens the switcher. */
export function SwitchButton({ workspace, model, onRename }: SwitchButtonProps) {
  const { t } = useTranslation();
  const [open, setOpen] = useState(false);
  const { connection } = useHostedConnection(workspace.id);
  const facts = [t("workspaceHub.currentWorkspace")];
  if (!model || !isFamilyWorkspace(model)) facts.push(compactBlueprintVersionText(model, connection, t));

  return (
    <>
      <button
        type="button"
        className={cx("row", styles.sidebarSwitch)}
        aria-haspopup="dialog"
        aria-expanded={open}
        onClick={() => setOpen(true)}
      >
        <span className={styles.sidebarTile}>
          <Layers className="icon" />
        </span>
        <span className="grid min-w-0">
          <strong className="strong cut">{workspace.name}</strong>
          <span className="small quiet cut">{facts.join(" · ")}</span>
        </span>
      </button>
      {open && (
        <FaultGuard shape="dialog" onClose={() => setOpen(false)}>
          <WorkspaceSwitcher
            currentId={workspace.id}
            currentModel={model}
            close={() => setOpen(false)}
            rename={onRename}
          />
        </FaultGuard>
      )}
    </>
  );
}
