import { useEngineLabel } from "@renderer/engine/use-engine-label";
import { cx } from "@renderer/kit/class-names";
import { Menu, MenuItem } from "@renderer/kit/menu";
import { PERMISSION_MODES } from "@shared/permissions/permission-mode";
import { ChevronDown } from "lucide-react";
import { useTranslation } from "react-i18next";
import { getPermissionModeDescription, PERMISSION_MODE_ICONS } from "./permission-mode-options";
import styles from "./permission-selector.module.css";
import { type ModeControlProps, useModeChoice } from "./use-mode-choice";

/** The permission mode with its explanation; `compact` shows the label alone. */
export function PermissionSelector({ compact, ...control }: ModeControlProps & { compact?: boolean }) {
  const { t } = useTranslation();
  const agent = useEngineLabel();
  const { current, menuProps, itemProps } = useModeChoice(control);
  const Icon = PERMISSION_MODE_ICONS[current];

  const trigger = (
    <button type="button" className={styles.permissionSelector} data-permission-selector>
      <Icon className={cx("icon", current === "trusted" && "text-warn")} />
      <span className="strong">{t(`permissionMode.${current}.label`)}</span>
      <ChevronDown className="icon" />
      {!compact && <span className="small quiet">{getPermissionModeDescription(t, current, agent)}</span>}
    </button>
  );
  return (
    <Menu trigger={trigger} className={styles.permissionOptions} {...menuProps}>
      {PERMISSION_MODES.map((mode) => (
        <MenuItem
          key={mode}
          icon={PERMISSION_MODE_ICONS[mode]}
          label={t(`permissionMode.${mode}.label`)}
          description={getPermissionModeDescription(t, mode, agent)}
          {...itemProps(mode)}
        />
      ))}
    </Menu>
  );
}
