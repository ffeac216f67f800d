import { Button } from "@renderer/kit/button";
import { cx } from "@renderer/kit/class-names";
import { Menu, MenuItem } from "@renderer/kit/menu";
import { useAppStore } from "@renderer/store/app-store";
import { ChevronDown, FolderOpen, House, Layers } from "lucide-react";
import { useTranslation } from "react-i18next";
import { chatProjectSelection } from "./pickers/chat-project-selection";
import styles from "./pickers/pickers.module.css";
import { useProjectChoice } from "./pickers/use-project-choice";

/** Under the composer of an empty chat: the workspace that the next conversation will use. */
export function ChatProjectPicker() {
  const { t } = useTranslation();
  const workspaces = useAppStore((state) => state.workspaces);
  const activeWorkspace = useAppStore((state) => state.activeWorkspace);
  const { open, setOpen, busy, homePath, chooseNoProject, chooseWorkspace, openFolder } = useProjectChoice();
  const selected = chatProjectSelection(activeWorkspace, homePath);
  const noProject = t("chat.projectPicker.noProject");

  const trigger = (
    <Button
      variant="bare"
      size="short"
      className="mt-2 max-w-72"
      disabled={busy}
      data-tooltip={selected?.path ?? (homePath || t("chat.projectPicker.noProjectHomeDirectory"))}
    >
      <Layers className="icon text-dim" style={{ color: selected?.color }} />
      <span className="cut">{selected?.name ?? noProject}</span>
      <ChevronDown className={cx("icon tiny", styles.pickerChevron)} />
    </Button>
  );
  return (
    <Menu trigger={trigger} side="bottom" className={styles.projectMenu} open={open} onOpenChange={setOpen}>
      <MenuItem
        icon={House}
        label={noProject}
        description={homePath || t("chat.projectPicker.yourHomeDirectory")}
        checked={selected === null}
        onSelect={chooseNoProject}
      />
      {workspaces.length > 0 && <hr />}
      {workspaces
        .toSorted((a, b) => b.lastActiveAt - a.lastActiveAt)
        .map(({ id, name, path, color }) => (
          <MenuItem
            key={id}
            icon={Layers}
            iconColor={color}
            label={name}
            description={path}
            checked={id === selected?.id}
            onSelect={() => chooseWorkspace(id)}
          />
        ))}
      <hr />
      <MenuItem
        icon={FolderOpen}
        label={t("chat.projectPicker.openFolder")}
        staysOpen
        onSelect={openFolder}
      />
    </Menu>
  );
}
