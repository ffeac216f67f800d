/*
 * Loads, edits, imports, exports and saves the permission rules of two scopes, global and
 * workspace, through the desktop host. What was read from the files sits in a small zustand store
 * made for the component that calls useRuleScopes; what the user changed sits as drafts in the app
 * store, and a draft is shown in place of its file. Changes to a list pass through `edit`, which
 * sets or drops the draft. Saving has two steps: prepareSave rereads, checks and merges both
 * scopes, and the function it returns does the writing. Replies that a later read has overtaken
 * don't reach the store.
 */
import { useAppStore } from "@renderer/store/app-store";
import { quietly } from "@renderer/store/quietly";
import { watchWorkspace } from "@renderer/store/workspaces/watch-workspace";
import { t } from "@shared/i18n/translate";
import { replying } from "@shared/ipc/reply";
import type {
  PermissionRule,
  PermissionRulesScope,
  WorkspaceRulesStatus,
} from "@shared/permissions/permission-rules";
import { errorMessage } from "@shared/util/errors";
import { createStaleGuard } from "@shared/util/stale-guard";
import { useEffect, useState } from "react";
import { createStore, useStore } from "zustand";
import { normalizedRules, shouldPersistScope, validateRuleList, withNewerRules } from "./rule-lists";

/** A scope's file as it was last read. Edits are the app store's drafts, which outlive the settings page. */
interface ScopeRulesState {
  rules: PermissionRule[];
  /**
   * False both before the first reply and after a failed read; only `loadError` tells the two
   * apart.
   */
  loaded: boolean;
  loadError: string | null;
  /**
   * Also true after a failed read, so it means a readable file only together with `loaded`.
   */
  exists: boolean;
}

interface RuleScopesState extends Record<PermissionRulesScope, ScopeRulesState> {
  /** The one that shows. */
  scope: PermissionRulesScope;
  actionError: string | null;
  workspaceStatus: WorkspaceRulesStatus | null;
}

/**
 * One write that prepareSave has made ready. `rules` is already merged and trimmed, while `draft`
 * is the very array from the app store, so that the writing step can tell by identity whether the
 * user has edited since.
 */
interface RulesWrite {
  scope: PermissionRulesScope;
  /** What the user has edited, if anything. */
  draft: PermissionRule[] | null;
  rules: PermissionRule[];
}

/**
 * The order counts: global is checked and written first, and when its write fails the workspace's
 * rules are not written.
 */
const SCOPES = ["global", "workspace"] as const;
const EMPTY_SCOPE_RULES: ScopeRulesState = { rules: [], loaded: false, loadError: null, exists: false };

/**
 * The getter, not a snapshot: calling it after an await gives the state of that moment.
 */
const app = useAppStore.getState;
const draftOf = (scope: PermissionRulesScope) => app().permissionRulesDrafts[scope];

function createRuleScopes() {
  const host = oruDesktop.permissionRules;
  const state = createStore<RuleScopesState>(() => ({
    global: EMPTY_SCOPE_RULES,
    workspace: EMPTY_SCOPE_RULES,
    scope: "global",
    actionError: null,
    workspaceStatus: null,
  }));
  const { getState: get, setState: set } = state;
  // One guard for each kind of read, so that a new read of one scope doesn't discard the pending
  // reply for the other.
  const reads = { global: createStaleGuard(), workspace: createStaleGuard(), status: createStaleGuard() };
  const rulesOf = (scope: PermissionRulesScope) => draftOf(scope) ?? get()[scope].rules;

  // Gives the caller its own reply even when a newer read has begun; only the store is kept from
  // the outdated one. A failed read doesn't throw but comes back as an empty, unloaded scope with
  // its error.
  async function loadScope(scope: PermissionRulesScope): Promise<ScopeRulesState> {
    const isLatest = reads[scope].begin();
    const reply = await replying(host.get(scope));
    const file = reply.ok
      ? { rules: reply.rules, loaded: true, loadError: null, exists: reply.exists }
      : { ...EMPTY_SCOPE_RULES, loadError: reply.error, exists: true };
    if (isLatest()) set({ [scope]: file });
    return file;
  }

  async function loadStatus(): Promise<void> {
    const isLatest = reads.status.begin();
    const workspaceStatus = await quietly(host.workspaceStatus());
    // Without a status the one already in the store stays.
    if (workspaceStatus && isLatest()) set({ workspaceStatus });
  }

  function reload(): void {
    // The workspace's rules are emptied at once, as they may belong to the workspace just left.
    // The global ones stay on view until their new reply is in.
    set({ workspace: EMPTY_SCOPE_RULES, workspaceStatus: null, actionError: null });
    for (const scope of SCOPES) void loadScope(scope);
    void loadStatus();
  }

  function show(scope: PermissionRulesScope): void {
    set({ scope, actionError: null });
    // A draft hides the file, so there is nothing to refresh while one exists.
    if (!draftOf(scope)) void loadScope(scope);
  }

  // `null` drops the draft, whereas an empty list is a draft like any other and stands for no
  // rules.
  function edit(rules: PermissionRule[] | null, scope = get().scope): void {
    set({ actionError: null });
    // The file's rules go along only when a draft begins. They are what the draft started from,
    // which a later merge needs to tell the user's changes from those in the file.
    app().setPermissionRulesDraft(scope, rules, draftOf(scope) ? undefined : get()[scope].rules);
  }

  /** Of the list itself: a change that the user took back leaves nothing to be saved. */
  function change(rules: PermissionRule[]): void {
    const file = get()[get().scope];
    // The comparison is by text, so order and blanks count. An unloaded scope holds an empty list
    // too; without the check on `loaded`, emptying the list after a failed read would pass for no
    // change.
    edit(file.loaded && JSON.stringify(rules) === JSON.stringify(file.rules) ? null : rules);
  }

  async function importRules(): Promise<void> {
    // Taken before the file is chosen, so the rules land in the scope the import began in, even if
    // the user switches meanwhile.
    const { scope } = get();
    const isSameWorkspace = watchWorkspace();
    const reply = await replying(host.importFromFile());
    // Rules meant for one workspace must not become another's draft. A global import isn't
    // affected by the switch.
    if (scope === "workspace" && !isSameWorkspace()) return;
    if (reply.ok) edit(reply.rules, scope);
    else if (!reply.canceled) set({ actionError: reply.error || t("settings.permissionRules.importFailed") });
  }

  async function exportRules(): Promise<void> {
    // Exports what is on view, unsaved edits included, and without the check for empty tools that
    // saving makes.
    const reply = await replying(host.exportToFile(normalizedRules(rulesOf(get().scope))));
    if (reply.ok) set({ actionError: null });
    else if (!reply.canceled) set({ actionError: reply.error || t("settings.permissionRules.exportFailed") });
  }

  async function removeWorkspaceFile(): Promise<void> {
    const isSameWorkspace = watchWorkspace();
    const confirmed = await app().requestConfirm({
      title: t("settings.permissionRules.removeWorkspaceConfirmTitle"),
      message: t("settings.permissionRules.removeWorkspaceConfirmMessage"),
      confirmLabel: t("common.remove"),
      danger: true,
    });
    // The workspace may have changed while the question was open, and the answer holds only for
    // the one it was asked about.
    if (!confirmed || !isSameWorkspace()) return;
    const reply = await app().inShownWorkspace(() => replying(host.removeWorkspace()));
    if (!reply) return;
    if (!reply.ok) return set({ actionError: reply.error });
    // Drafts are kept by scope, not by workspace, so after a switch this one could belong to
    // another workspace.
    if (isSameWorkspace()) app().setPermissionRulesDraft("workspace", null);
    set({ actionError: null });
    await Promise.all([loadScope("workspace"), loadStatus()]);
  }

  async function setTrust(trusted: boolean): Promise<void> {
    set({ actionError: null });
    // Read before the awaits, so that the offer below concerns the folder whose trust was changed.
    const folder = app().activeWorkspace?.path;
    await app()
      .inShownWorkspace(() => host.setWorkspaceTrust(trusted))
      .catch((error: unknown) => set({ actionError: errorMessage(error) }));
    // Also after a failure: a revocation that could not be stored still holds for this run.
    await loadStatus();
    // Reached after a failed call as well, because the error is caught above.
    if (!trusted && folder) await app().offerToStopTrustedTurns(folder);
  }

  /** Checks the rules and gives the step that writes them; nothing, with the error shown, when one is incomplete. */
  async function prepareSave(): Promise<(() => Promise<boolean>) | null> {
    set({ actionError: null });
    const workspaceId = app().activeWorkspace?.id;
    // Taken once, before the reads. Edits made while those run are not part of this save; the
    // writing step finds them by comparing with the live draft.
    const { permissionRulesDrafts: drafts, permissionRulesOpened: opened } = app();
    const writes: RulesWrite[] = [];
    for (const scope of SCOPES) {
      // Read anew, or a file that was edited by hand meanwhile would get its old content back.
      const file = await loadScope(scope);
      if (!shouldPersistScope(drafts[scope], file.loaded, file.exists)) continue;
      const draft = drafts[scope];
      const shown = draft ?? file.rules;
      const actionError = validateRuleList(shown);
      if (actionError) {
        // Moves the editor to the scope with the incomplete rule. Nothing has been written yet,
        // because both scopes are checked before the writing step is handed out.
        set({ scope, actionError });
        return null;
      }
      const isThere = file.loaded && file.exists;
      // Merging needs a draft and a file that could be read. Otherwise the shown list is written
      // as it is, so a draft replaces a file that failed to load.
      const rules = draft && isThere ? withNewerRules(opened[scope], draft, file.rules) : shown;
      writes.push({ scope, draft, rules: normalizedRules(rules) });
    }

    return async () => {
      for (const { scope, draft, rules } of writes) {
        const reply = await replying(host.set(scope, rules, workspaceId));
        if (!reply.ok) {
          set({
            scope,
            actionError: t(`settings.permissionRules.saveError_${scope}`, { error: reply.error }),
          });
          return false;
        }
        // Reread before the draft is dropped, or the view would fall back to the rules from before
        // the save.
        await Promise.all([loadScope(scope), loadStatus()]);
        const left = draftOf(scope);
        const isElsewhere = scope === "workspace" && app().activeWorkspace?.id !== workspaceId;
        // A draft begun after the preparation, or one that now belongs to another workspace, is
        // left alone.
        if (!left || !draft || isElsewhere) continue;
        // What was edited since goes on from what is saved.
        const edits = left === draft ? null : withNewerRules(draft, left, rules);
        // An untouched draft is still the same array and is cleared with `null`. Otherwise the
        // later edits stay as a draft, with the saved rules as their new starting point.
        app().setPermissionRulesDraft(scope, edits, rules);
      }
      return true;
    };
  }

  const copyFromGlobal = () => edit(rulesOf("global"));
  return {
    state,
    reload,
    show,
    change,
    importRules,
    exportRules,
    copyFromGlobal,
    removeWorkspaceFile,
    setTrust,
    prepareSave,
  };
}

export type RuleScopes = ReturnType<typeof createRuleScopes>;

/** The global and the workspace's rules while the settings are open, and all that can be done with them. */
export function useRuleScopes(): RuleScopes {
  // The initializer keeps one set of scopes across renders, so the effect below doesn't subscribe
  // anew on each of them.
  const [scopes] = useState(createRuleScopes);
  useEffect(() => {
    scopes.reload();
    // The path is compared as well, since a workspace that keeps its id but moves has its rules
    // read again.
    return useAppStore.subscribe(({ activeWorkspace: now }, { activeWorkspace: before }) => {
      if (now?.id !== before?.id || now?.path !== before?.path) scopes.reload();
    });
  }, [scopes]);
  return scopes;
}

/** What the editor shows. An unsaved draft always wins over the file. */
export function useShownRules({ state }: RuleScopes) {
  // What remains in `files` is the two scope entries, which is why it can be indexed by `scope`.
  const { scope, actionError, workspaceStatus, ...files } = useStore(state);
  const draft = useAppStore((app) => app.permissionRulesDrafts[scope]);
  const { rules, loadError } = files[scope];
  return {
    scope,
    rules: draft ?? rules,
    isUnsaved: draft !== null,
    loadError,
    actionError,
    workspaceStatus,
    workspaceExists: files.workspace.exists,
  };
}
