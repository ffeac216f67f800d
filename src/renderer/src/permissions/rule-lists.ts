import { withNewer } from "@renderer/util/with-newer";
import { t } from "@shared/i18n/translate";
import type { PermissionRule } from "@shared/permissions/permission-rules";

export const emptyRule = (): PermissionRule => ({ action: "allow", tool: "", match: "" });

/** The page's only check; the host checks the rest as it writes. */
export function validateRuleList(rules: PermissionRule[]): string | null {
  const index = rules.findIndex(({ tool }) => tool.trim() === "");
  return index === -1 ? null : t("permissionRules.toolRequiredError", { index: index + 1 });
}

export function normalizedRules(rules: PermissionRule[]): PermissionRule[] {
  return rules.map(({ action, tool, match }) => ({
    action,
    tool: tool.trim(),
    ...(match?.trim() && { match: match.trim() }),
  }));
}

/**
 * The edited list on the file as it is now, which may have come with a pull since it was opened. A rule that was changed is
 * another one, so where both have changed the same, both stand, and "deny" wins.
 */
export function withNewerRules(
  opened: PermissionRule[],
  edited: PermissionRule[],
  newer: PermissionRule[],
): PermissionRule[] {
  const textOf = (rule: PermissionRule) => JSON.stringify(normalizedRules([rule]));
  // What is still being typed stays as it is.
  const rules = new Map([...newer, ...edited].map((rule) => [textOf(rule), rule]));
  const texts = withNewer(opened.map(textOf), edited.map(textOf), newer.map(textOf));
  return texts.flatMap((text) => rules.get(text) ?? []);
}

/**
 * Save never creates a file that nobody asked for (an empty one would replace a trusted workspace's global rules),
 * and never writes over one that failed to load, unless the user edited that scope.
 */
export function shouldPersistScope(
  draft: PermissionRule[] | null,
  loaded: boolean,
  exists: boolean,
): boolean {
  return draft !== null || (loaded && exists);
}
