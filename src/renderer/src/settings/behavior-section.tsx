/*
 * Lays out the behaviour settings: the permission mode, the permission rules and two groups of
 * switches. The mode and the first group go through useSetting, which keeps a draft until the
 * settings are saved. The second group goes through useImmediateSetting and reports a failed save
 * below the switch concerned. The rules come from the parent, which owns their scopes.
 */
import { SettingRow, SwitchRow } from "@renderer/kit/setting-row";
import { NotInForce } from "@renderer/permissions/not-in-force";
import { PermissionRulesEditor } from "@renderer/permissions/permission-rules-editor";
import { PermissionSelector } from "@renderer/permissions/permission-selector";
import type { RuleScopes } from "@renderer/permissions/use-rule-scopes";
import { useAppStore } from "@renderer/store/app-store";
import { isModeUnsaved } from "@renderer/store/settings/settings-slice";
import { useTranslation } from "react-i18next";
import { NotSaved } from "./save-bar";
import { useImmediateSetting, useSetting } from "./use-setting";

/**
 * Each name is a settings key and also part of the text keys, as in "settings.autoScroll.label". A
 * new entry needs a label and a description under its name. The order here is the order on screen.
 */
const DRAFTED_SWITCHES = [
  "showThinking",
  "autoScroll",
  "desktopNotifications",
  "openToHomeOnLaunch",
  "resumeLastSession",
] as const;

/** These change something outside the window, so they can't be a preview. */
const IMMEDIATE_SWITCHES = ["runOnStartup", "minimizeToTrayOnClose"] as const;

export function BehaviorSection({ rules }: { rules: RuleScopes }) {
  const { t } = useTranslation();
  const [mode, draftMode] = useSetting("permissionMode");
  // While the chosen mode is only a draft, the notice below the selector says that it isn't in
  // force yet.
  const modeUnsaved = useAppStore(isModeUnsaved);
  return (
    <>
      <SettingRow label={t("settings.permissionMode.label")} hint={t("settings.permissionMode.description")}>
        {(naming) => (
          <PermissionSelector
            compact
            describedBy={naming["aria-labelledby"]}
            value={mode}
            onChange={draftMode}
          />
        )}
      </SettingRow>
      {modeUnsaved && <NotInForce />}
      <SettingRow
        stacked
        label={t("settings.permissionRules.label")}
        hint={t("settings.permissionRules.description")}
      >
        <PermissionRulesEditor scopes={rules} />
      </SettingRow>
      {DRAFTED_SWITCHES.map((name) => (
        <DraftedSwitch key={name} name={name} />
      ))}
      {IMMEDIATE_SWITCHES.map((name) => (
        <ImmediateSwitch key={name} name={name} />
      ))}
    </>
  );
}

/**
 * A component of its own for each switch, because hooks can't be called inside the map over the
 * names.
 */
function DraftedSwitch({ name }: { name: (typeof DRAFTED_SWITCHES)[number] }) {
  const { t } = useTranslation();
  const [checked, draft] = useSetting(name);
  return (
    <SwitchRow
      label={t(`settings.${name}.label`)}
      hint={t(`settings.${name}.description`)}
      checked={checked}
      onChange={draft}
    />
  );
}

/**
 * Holds its own error, so a failed save is reported under this switch and not under its neighbour.
 */
function ImmediateSwitch({ name }: { name: (typeof IMMEDIATE_SWITCHES)[number] }) {
  const { t } = useTranslation();
  const [checked, save, error] = useImmediateSetting(name);
  return (
    <>
      <SwitchRow
        label={t(`settings.${name}.label`)}
        hint={t(`settings.${name}.description`)}
        checked={checked}
        onChange={save}
      />
      <NotSaved error={error} />
    </>
  );
}
