/*
 * Edits the permission rules of one scope at a time, global or workspace, behind two tabs. The
 * rules and their state live in the scopes object from outside: useShownRules picks what is on
 * show, and edits go back through scopes.change as a whole new list. RuleList itself keeps only
 * refs for the focus, so what it draws follows from the rules passed in. Trust, import, export and
 * copying are handed to scopes as well.
 */
import { Button } from "@renderer/kit/button";
import { Field } from "@renderer/kit/field";
import { onFirstClick } from "@renderer/kit/first-click";
import { IconButton } from "@renderer/kit/icon-button";
import { Notice } from "@renderer/kit/notice";
import { Select } from "@renderer/kit/select";
import { Tabs } from "@renderer/kit/tabs";
import { useAppStore } from "@renderer/store/app-store";
import type { PermissionRule, WorkspaceRulesStatus } from "@shared/permissions/permission-rules";
import { Plus, ShieldAlert, ShieldCheck, X } from "lucide-react";
import { type ReactNode, useEffect, useId, useRef } from "react";
import { flushSync } from "react-dom";
import { useTranslation } from "react-i18next";
import { NotInForce } from "./not-in-force";
import { emptyRule } from "./rule-lists";
import { type RuleScopes, useShownRules } from "./use-rule-scopes";

/**
 * Offered through a datalist, which only suggests: the tool field takes other text as well.
 */
const TOOL_SUGGESTIONS = ["*", "bash", "edit", "write", "read", "grep"];
const ACTIONS = ["allow", "deny"] as const;

export function PermissionRulesEditor({ scopes }: { scopes: RuleScopes }) {
  const { t } = useTranslation();
  const { scope, rules, isUnsaved, loadError, actionError, workspaceStatus, workspaceExists } =
    useShownRules(scopes);
  // The workspace tab can be chosen without an open workspace; the trust strip is then left out.
  const workspaceActive = useAppStore((state) => state.activeWorkspace !== null);

  // Takes the tabs as an argument so that the buttons can share one row with them. Copying from
  // global is offered only in the workspace scope.
  const head = (tabs: ReactNode) => (
    <div className="lineup wraps close mb-3">
      {tabs}
      <div className="lineup close end">
        {scope === "workspace" && (
          <Button
            variant="bare"
            size="short"
            data-tooltip={t("permissionRules.copyFromGlobalTitle")}
            onClick={scopes.copyFromGlobal}
          >
            {t("permissionRules.copyFromGlobalButton")}
          </Button>
        )}
        <Button
          variant="bare"
          size="short"
          data-tooltip={t("permissionRules.importTitle")}
          onClick={scopes.importRules}
        >
          {t("common.import")}
        </Button>
        <Button
          variant="bare"
          size="short"
          data-tooltip={t("permissionRules.exportTitle")}
          onClick={scopes.exportRules}
        >
          {t("common.export")}
        </Button>
      </div>
    </div>
  );

  return (
    <Tabs
      segmented
      label={t("settings.permissionRules.scopeTabListAriaLabel")}
      value={scope}
      tabs={[
        { value: "global", label: t("common.global") },
        { value: "workspace", label: t("settings.permissionRules.workspaceScopeTab") },
      ]}
      onChange={scopes.show}
      head={head}
    >
      <div className="grid gap-3">
        <p className="small quiet">{t("permissionRules.legend")}</p>
        {scope === "workspace" && workspaceActive && (
          <TrustStrip
            status={workspaceStatus}
            onSetTrust={scopes.setTrust}
            onRemove={workspaceExists ? scopes.removeWorkspaceFile : undefined}
          />
        )}
        {scope === "global" && workspaceExists && (
          <Notice>{t("permissionRules.workspaceOverrideNotice")}</Notice>
        )}
        {loadError && (
          <Notice variant="bad">{t("permissionRules.loadErrorMessage", { error: loadError })}</Notice>
        )}
        <RuleList rules={rules} onChange={scopes.change} />
        {isUnsaved && <NotInForce />}
        {actionError && <ActionError>{actionError}</ActionError>}
      </div>
    </Tabs>
  );
}

interface TrustStripProps {
  status: WorkspaceRulesStatus | null;
  onSetTrust(trusted: boolean): void;
  /** Absent while the workspace has no rules file. */
  onRemove?(): void;
}

function TrustStrip({ status, onSetTrust, onRemove }: TrustStripProps) {
  const { t } = useTranslation();
  const trusted = status?.trusted ?? false;
  // A null status counts as untrusted without allow rules, so the strip is then plain information.
  // The warning needs both: no trust, and rules that allow something.
  const warns = !trusted && status?.hasAllowRules;
  const untrusted = warns
    ? "permissionRules.untrustedWithAllowRulesMessage"
    : "permissionRules.untrustedMessage";
  return (
    <Notice variant={warns ? "warn" : "info"} icon={trusted ? ShieldCheck : ShieldAlert}>
      {t(trusted ? "permissionRules.trustedMessage" : untrusted)}
      <span className="lineup wraps mt-3">
        <Button size="short" onClick={onFirstClick(() => onSetTrust(!trusted))}>
          {t(trusted ? "permissionRules.revokeTrustButton" : "permissionRules.trustWorkspaceButton")}
        </Button>
        {onRemove && (
          <Button
            variant="bare"
            size="short"
            data-tooltip={t("permissionRules.removeWorkspaceRulesTitle")}
            onClick={onRemove}
          >
            {t("permissionRules.removeWorkspaceRulesButton")}
          </Button>
        )}
      </span>
    </Notice>
  );
}

function RuleList({ rules, onChange }: { rules: PermissionRule[]; onChange(rules: PermissionRule[]): void }) {
  const { t } = useTranslation();
  const suggestionsId = useId();
  // Attached to the tool field of the last row only, so it moves along when the list grows or
  // shrinks.
  const lastTool = useRef<HTMLInputElement>(null);
  const addButton = useRef<HTMLButtonElement>(null);

  function add(): void {
    // flushSync makes React draw the new row before the next line runs. Without it lastTool could
    // still point to the former last row, or to nothing in an empty list, and the focus would miss
    // the new rule. This relies on onChange updating the state synchronously.
    flushSync(() => onChange([...rules, emptyRule()]));
    lastTool.current?.focus();
  }

  // The focus has to move before onChange, while the button that holds it is still there. With
  // three rules, removing position 2 drops the third row's elements, so the focus goes to the add
  // button; removing position 0 drops them as well, but the first row's button stays.
  function remove(position: number): void {
    // Any other row's button stays, and then stands for the rule that moved up.
    if (position === rules.length - 1) addButton.current?.focus();
    // toSpliced works on a copy, as the array belongs to the caller and must not be changed in
    // place.
    onChange(rules.toSpliced(position, 1));
  }

  const rows = rules.map((rule, position) => {
    // Counts from 1 for the labels and is the key as well. A key by position ties a row's elements
    // to its place and not to its rule, which is what remove builds on.
    const index = position + 1;
    // Puts the changed fields into a copy of the rule, and that into a copy of the list; the other
    // rules stay the same objects.
    const change = (fields: Partial<PermissionRule>) =>
      onChange(rules.with(position, { ...rule, ...fields }));
    return (
      <li key={index} className="col-span-full grid grid-cols-subgrid">
        <Select
          short
          aria-label={t("permissionRules.rowActionAria", { index })}
          value={rule.action}
          options={ACTIONS.map((value) => ({ value, label: t(`permissionRules.action.${value}`) }))}
          onChange={(action) => change({ action })}
        />
        <Field
          short
          ref={index === rules.length ? lastTool : undefined}
          list={suggestionsId}
          spellCheck={false}
          aria-label={t("permissionRules.rowToolAria", { index })}
          placeholder={t("permissionRules.toolPlaceholder")}
          value={rule.tool}
          onChange={(event) => change({ tool: event.target.value })}
        />
        <Field
          short
          code
          aria-label={t("permissionRules.rowPatternAria", { index })}
          placeholder={t("permissionRules.patternPlaceholder")}
          value={rule.match ?? ""}
          onChange={(event) => change({ match: event.target.value })}
        />
        <IconButton
          icon={X}
          label={t("permissionRules.removeRuleAria", { index })}
          tooltip={t("permissionRules.removeRuleTitle")}
          onClick={onFirstClick(() => remove(position))}
        />
      </li>
    );
  });

  return (
    <>
      {rules.length === 0 ? (
        <p className="soft">{t("permissionRules.noRules")}</p>
      ) : (
        <ol className="grid grid-cols-[5.75rem_minmax(4rem,8rem)_minmax(0,1fr)_auto] gap-2">{rows}</ol>
      )}
      <datalist id={suggestionsId}>
        {TOOL_SUGGESTIONS.map((tool) => (
          <option key={tool} value={tool} />
        ))}
      </datalist>
      <div>
        <Button ref={addButton} size="short" icon={Plus} onClick={add}>
          {t("permissionRules.addRuleButton")}
        </Button>
      </div>
    </>
  );
}

/** Comes into sight by itself: Save, which can cause it, is pressed anywhere on the page. */
function ActionError({ children }: { children: string }) {
  const place = useRef<HTMLDivElement>(null);
  // Runs on mounting only, since the dependencies are empty: a message that merely changes while
  // the notice stands does not scroll again.
  useEffect(() => {
    // With nearest, the page scrolls no further than needed, and not at all if the notice is
    // already in full view. The clean-up cancels the frame if the notice goes away first.
    const frame = requestAnimationFrame(() => place.current?.scrollIntoView({ block: "nearest" }));
    return () => cancelAnimationFrame(frame);
  }, []);
  return (
    <div ref={place} className="scroll-my-4">
      <Notice variant="bad">{children}</Notice>
    </div>
  );
}
