import { useEngineLabel } from "@renderer/engine/use-engine-label";
import { Button } from "@renderer/kit/button";
import { cx } from "@renderer/kit/class-names";
import { Menu, MenuGroup, MenuItem } from "@renderer/kit/menu";
import { getPermissionModeDescription } from "@renderer/permissions/permission-mode-options";
import { type ModeControlProps, useModeChoice } from "@renderer/permissions/use-mode-choice";
import { PERMISSION_MODES } from "@shared/permissions/permission-mode";
import { ChevronUp } from "lucide-react";
import { useTranslation } from "react-i18next";
import composerStyles from "../composer.module.css";
import styles from "./pickers.module.css";

const FINAL_FULL_STOP = /[.。]$/;

export function ComposerPermissionMenu(control: ModeControlProps) {
  const { t } = useTranslation();
  const agent = useEngineLabel();
  const { current, next, menuProps, itemProps } = useModeChoice(control);

  const trigger = (
    <Button
      variant="bare"
      size="short"
      className={cx(current === "trusted" && "bg-(--tint-warn) text-warn")}
      data-tooltip={getPermissionModeDescription(t, current, agent).replace(FINAL_FULL_STOP, "")}
    >
      <span className={composerStyles.whenWide}>{t(`permissionMode.${current}.label`)}</span>
      <span className={composerStyles.whenNarrow}>{t(`permissionMode.${current}.shortLabel`)}</span>
      {next && (
        <span className="small cut quiet">
          {t("permissionMode.fromNextMessage", { mode: t(`permissionMode.${next}.shortLabel`) })}
        </span>
      )}
      <ChevronUp className={cx("icon tiny", styles.pickerChevron)} />
    </Button>
  );
  return (
    <Menu trigger={trigger} side="top" {...menuProps}>
      <MenuGroup heading={t("composer.permissionMenu.title")}>
        {PERMISSION_MODES.map((mode) => (
          <MenuItem key={mode} label={t(`permissionMode.${mode}.label`)} {...itemProps(mode)} />
        ))}
      </MenuGroup>
    </Menu>
  );
}
