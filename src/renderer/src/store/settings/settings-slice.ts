import { pathsEqual } from "@shared/files/path-compare";
import { t } from "@shared/i18n/translate";
import { isWiderMode, type PermissionMode } from "@shared/permissions/permission-mode";
import type { PermissionRule, PermissionRulesScope } from "@shared/permissions/permission-rules";
import { type AppSettings, DEFAULT_SETTINGS } from "@shared/settings/default-settings";
import { isWorking } from "@shared/workspaces/session-runtime";
import { discardQuestion } from "../interface/confirm-slice";
import { quietly } from "../quietly";
import type { Store } from "../store";
import { offerToStopTurns } from "./exceeding-turns";
import type { DraftedSettings } from "./form-settings";

type Draft = Partial<AppSettings>;

export interface SettingsSlice {
  /** As the host last returned them. */
  settings: AppSettings | null;
  /** Unsaved edits of the settings panel. */
  settingsDraft: Draft;
  /** Unsaved rule edits; null where there is none. */
  permissionRulesDrafts: Record<PermissionRulesScope, PermissionRule[] | null>;
  /** What the files held when those edits began. */
  permissionRulesOpened: Record<PermissionRulesScope, PermissionRule[]>;

  /** Loads the settings and applies theme, font and language. */
  loadSettings(): Promise<void>;
  /** Reads the user's theme files anew, and paints nothing. */
  loadUserThemes(): Promise<void>;
  setSettingsDraft(change: Partial<DraftedSettings>): void;
  /** Without `opened`, the edits go on. */
  setPermissionRulesDraft(
    scope: PermissionRulesScope,
    rules: PermissionRule[] | null,
    opened?: PermissionRule[],
  ): void;
  clearSettingsDraft(): void;
  /** To be asked before the user leaves the settings: they may rely on rules that they forgot to save. True to go on. */
  confirmDiscardRuleEdits(): Promise<boolean>;
  /** Rejects when the save fails, and then leaves the draft as it is. */
  saveSettings(change: Partial<AppSettings>): Promise<void>;
  /** For controls that don't wait for Save: the change shows meanwhile, and is taken back when this rejects. */
  saveSettingsAtOnce(change: Partial<AppSettings>): Promise<void>;
  /** Rejects when the save fails. A running turn goes on in its mode, unless the user has it stopped. */
  setPermissionMode(mode: PermissionMode): Promise<void>;
  /** Asks whether to stop what still runs with the trust that was just taken from a folder. */
  offerToStopTrustedTurns(folder: string): Promise<void>;
  /** Rejects when the save fails. */
  toggleSessionGroupCollapsed(projectPath: string): Promise<void>;
}

/** The value in force: an unsaved edit shows at once, as a live preview. */
export function effectiveSetting<Key extends keyof AppSettings>(
  { settings, settingsDraft }: Pick<SettingsSlice, "settings" | "settingsDraft">,
  key: Key,
): AppSettings[Key] {
  const drafted: AppSettings[Key] | undefined = settingsDraft[key];
  return drafted === undefined ? (settings ?? DEFAULT_SETTINGS)[key] : drafted;
}

type Edits = Pick<SettingsSlice, "settings" | "settingsDraft" | "permissionRulesDrafts">;

export function isModeUnsaved({ settings, settingsDraft }: Omit<Edits, "permissionRulesDrafts">): boolean {
  const { permissionMode } = settingsDraft;
  return permissionMode !== undefined && permissionMode !== settings?.permissionMode;
}

export function hasRuleEdits({ permissionRulesDrafts: { global, workspace } }: Edits): boolean {
  return Boolean(global ?? workspace);
}

export function hasSettingsEdits(state: Edits): boolean {
  const { settings, settingsDraft } = state;
  const keys = Object.keys(settingsDraft) as (keyof Draft)[];
  return hasRuleEdits(state) || keys.some((key) => settingsDraft[key] !== settings?.[key]);
}

/** Older edits of the saved keys leave the draft, or the panel's next Save would bring them back. */
export async function saveSettings(store: Store, change: Partial<AppSettings>): Promise<void> {
  const { bridge, get, set } = store;
  const { settingsDraft: older, settings: before } = get();
  const settings = await bridge.settings.save(change);
  set({ settings, settingsDraft: withoutEdits(get().settingsDraft, older, change) });
  const { permissionMode } = settings;
  if (change.permissionMode && permissionMode !== before?.permissionMode)
    void offerToStopTurns(store, "narrowedMode", ({ mode }) => isWiderMode(mode, permissionMode));
}

/** The draft without the keys of `change`, except those that were edited again since `older`. */
function withoutEdits(draft: Draft, older: Draft, change: Draft): Draft {
  const keys = Object.keys(draft) as (keyof AppSettings)[];
  const kept = keys.filter((key) => !(key in change) || draft[key] !== older[key]);
  return kept.length === keys.length ? draft : Object.fromEntries(kept.map((key) => [key, draft[key]]));
}

const NO_RULE_DRAFTS = { global: null, workspace: null };

export const createSettingsSlice = (store: Store): SettingsSlice => {
  const { get, set } = store;
  return {
    settings: null,
    settingsDraft: {},
    permissionRulesDrafts: NO_RULE_DRAFTS,
    permissionRulesOpened: { global: [], workspace: [] },

    loadSettings: () => quietly(loadSettings(store)),
    loadUserThemes: () => loadUserThemes(store),
    setSettingsDraft: (change) => set({ settingsDraft: { ...get().settingsDraft, ...change } }),
    setPermissionRulesDraft(scope, rules, opened = get().permissionRulesOpened[scope]) {
      set({
        permissionRulesDrafts: { ...get().permissionRulesDrafts, [scope]: rules },
        permissionRulesOpened: { ...get().permissionRulesOpened, [scope]: opened },
      });
    },
    clearSettingsDraft: () => set({ settingsDraft: {}, permissionRulesDrafts: NO_RULE_DRAFTS }),

    async confirmDiscardRuleEdits() {
      if (!hasRuleEdits(get())) return true;
      if (!(await get().requestConfirm(discardQuestion(t("permissionRules.leaveUnsaved"))))) return false;
      set({ permissionRulesDrafts: NO_RULE_DRAFTS });
      return true;
    },

    saveSettings: (change) => saveSettings(store, change),

    async saveSettingsAtOnce(change) {
      set({ settingsDraft: { ...get().settingsDraft, ...change } });
      try {
        await saveSettings(store, change);
      } catch (error) {
        // The host also fails a change that it has stored but could not apply.
        const settings = (await quietly(store.bridge.settings.getAll())) ?? get().settings;
        set({ settings, settingsDraft: withoutEdits(get().settingsDraft, change, change) });
        throw error;
      }
    },

    async setPermissionMode(permissionMode) {
      await saveSettings(store, { permissionMode });
      const { oruStatus, isStreaming, sessionRuntimes, activeSessionRuntimeId } = get();
      const tab = activeSessionRuntimeId ? sessionRuntimes[activeSessionRuntimeId] : undefined;
      // An engine learns the mode only when it starts. The host sees to that before a turn's next message, here and elsewhere.
      const runsTurn = isStreaming || (tab && isWorking(tab));
      if (oruStatus === "running" && !runsTurn) await get().restartOru("this");
    },

    offerToStopTrustedTurns: (folder) =>
      offerToStopTurns(
        store,
        "revokedTrust",
        (rights) => rights.trusted && pathsEqual(rights.folder, folder),
      ),

    toggleSessionGroupCollapsed(projectPath) {
      const collapsed = get().settings?.collapsedSessionGroups ?? [];
      const collapsedSessionGroups = collapsed.includes(projectPath)
        ? collapsed.filter((path) => path !== projectPath)
        : [...collapsed, projectPath];
      return saveSettings(store, { collapsedSessionGroups });
    },
  };
};

async function loadSettings(store: Store): Promise<void> {
  const [settings] = await Promise.all([store.bridge.settings.getAll(), loadUserThemes(store)]);
  store.set({ settings });
  await store.env.applyAppearance(settings, () => effectiveSetting(store.get(), "theme"));
}

async function loadUserThemes({ bridge, env }: Store): Promise<void> {
  try {
    const { themes, warnings } = await bridge.themes.list();
    for (const warning of warnings) console.warn(warning);
    env.setUserThemes(themes);
  } catch (error) {
    console.warn("[settings] user themes unavailable", error);
  }
}
