/*
 * Shows the permission mode in force as a button and opens a menu with an entry for each mode in
 * PERMISSION_MODES. The component holds no state of its own: useModeChoice gives the button its
 * two modes, and the menu its open state, check marks and select handlers. A choice goes from the
 * menu item through that hook to the caller's `onChange`. `compact` alters the button and the
 * menu's alignment, while the entries stay the same.
 */
import { useEngineLabel } from "@renderer/engine/use-engine-label";
import { cx } from "@renderer/kit/class-names";
import { Menu, MenuItem } from "@renderer/kit/menu";
import { PERMISSION_MODES } from "@shared/permissions/permission-mode";
import { ChevronDown } from "lucide-react";
import { useTranslation } from "react-i18next";
import { getPermissionModeDescription, PERMISSION_MODE_ICONS } from "./permission-mode-options";
import styles from "./permission-selector.module.css";
import { type ModeControlProps, useModeChoice } from "./use-mode-choice";

interface PermissionSelectorProps extends ModeControlProps {
  /** The label alone, in the shape of a field. */
  compact?: boolean;
  /** The id of the text that says what is chosen here; the button's name is the mode. */
  describedBy?: string;
}

/** The permission mode with its explanation. */
export function PermissionSelector({ compact, describedBy, ...control }: PermissionSelectorProps) {
  const { t } = useTranslation();
  const agent = useEngineLabel();
  // With `running` "a" and `value` "b", `current` is "a" and `next` is "b", so the button names
  // "a" and the extra line announces "b". When both agree, or no turn runs, `next` is undefined
  // and that line is left out.
  const { current, next, menuProps, itemProps } = useModeChoice(control);
  const Icon = PERMISSION_MODE_ICONS[current];

  // The compact form drops the explanation but keeps the notice about the next message, since the
  // label alone would hide that another mode has been chosen.
  const trigger = (
    <button
      type="button"
      className={compact ? cx("field short", styles.compact) : styles.permissionSelector}
      aria-describedby={describedBy}
      data-permission-selector
    >
      <Icon className={cx("icon", current === "trusted" && "text-warn")} />
      <span className={compact ? "cut flex-1" : "strong"}>{t(`permissionMode.${current}.label`)}</span>
      <ChevronDown className={cx("icon", compact && "tiny", styles.arrow)} />
      {!compact && <span className="small quiet">{getPermissionModeDescription(t, current, agent)}</span>}
      {next && (
        <span className="small warn">
          {t("permissionMode.fromNextMessage", { mode: t(`permissionMode.${next}.label`) })}
        </span>
      )}
    </button>
  );
  return (
    <Menu
      trigger={trigger}
      align={compact ? "end" : undefined}
      className={styles.permissionOptions}
      {...menuProps}
    >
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
