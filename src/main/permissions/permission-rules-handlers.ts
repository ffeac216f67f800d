/*
 * Reads, writes, imports and exports permission rules, for the user as a whole or for the active
 * workspace, and reports or changes that workspace's trust. Rules from a caller are validated
 * before they go to a file. Import only hands rules back and saves nothing; storing them takes a
 * separate set request. The requests on the rules files run inside reporting, while the two on
 * workspace status leave their failures to the handler's caller.
 */
import { existsSync } from "node:fs";
import { rm, stat } from "node:fs/promises";
import { CANCELED, OK, reporting } from "@main/ipc/reporting";
import { getGlobalPermissionRulesPath, workspaceRulesPath } from "@main/trust/rules-paths";
import { requireActiveWorkspace } from "@main/workspaces/active-engine";
import type { WorkspaceContext } from "@main/workspaces/workspace-context";
import { t } from "@shared/i18n/translate";
import {
  PERMISSION_RULES_FILE_NAME,
  validatePermissionRulesFile,
} from "@shared/permissions/permission-rules";
import { ownRulesPath, readRulesFile, replaceRulesFile, writeRulesFile } from "./rules-files";
import {
  acknowledgeWorkspaceRules,
  buildWorkspaceRulesStatus,
  setActiveWorkspaceTrust,
} from "./workspace-rules";

const MAX_PERMISSION_RULES_FILE_BYTES = 524_288;

const fileFilters = () => [{ name: t("dialogs.permissionRules.fileFilterName"), extensions: ["json"] }];

/**
 * Takes unknown because the declared type of a request's argument isn't enforced at run time.
 * Without this check, any other word would be treated as "workspace".
 */
function assertScope(scope: unknown): void {
  if (scope !== "global" && scope !== "workspace") throw new Error('scope must be "global" or "workspace"');
}

export function registerPermissionRulesHandlers({ handle, shell, workspaceManager }: WorkspaceContext): void {
  handle("permission-rules:get", (scope) =>
    reporting(async () => {
      assertScope(scope);
      const folder = workspaceManager.getActiveWorkspace()?.path;
      // Without an active workspace this is undefined for the workspace scope, and the next line
      // answers that no file exists.
      const path = scope === "global" ? getGlobalPermissionRulesPath() : folder && workspaceRulesPath(folder);
      // A missing file is a normal state, told apart from a file with an empty list by the exists
      // flag.
      if (!path || !existsSync(path)) return { ...OK, rules: [], exists: false };
      return { ...OK, rules: await readRulesFile(path), exists: true };
    }),
  );

  handle("permission-rules:set", (scope, rules, meantId) =>
    reporting(async () => {
      assertScope(scope);
      // Comes before any path is worked out, so invalid rules leave the present file as it is.
      const file = validatePermissionRulesFile({ version: 1, rules });
      if (scope === "global") {
        await replaceRulesFile(getGlobalPermissionRulesPath(), file);
      } else {
        const { id, path: folder } = requireActiveWorkspace(workspaceManager);
        // The active workspace may have changed since the caller showed its rules, and they would
        // then land in another project. A caller that gives no id accepts whichever workspace is
        // active.
        if (meantId && meantId !== id) throw new Error(t("errors.permissionRules.workspaceChanged"));
        await replaceRulesFile(await ownRulesPath(folder), file);
        // Follows the write, so a failed replacement acknowledges nothing.
        await acknowledgeWorkspaceRules(folder);
      }
      return OK;
    }),
  );

  handle("permission-rules:import", () =>
    reporting(async () => {
      const title = t("dialogs.permissionRules.importTitle");
      // A cancelled dialog yields an empty list, which leaves the path undefined.
      const [path] = await shell.dialogs.open({ title, kind: "file", filters: fileFilters() });
      if (!path) return CANCELED;
      const limit = MAX_PERMISSION_RULES_FILE_BYTES;
      // The size is looked up first, so a file over 524,288 bytes (512 KiB) is turned down without
      // being read into memory. A file of exactly that size passes.
      if ((await stat(path)).size > limit)
        throw new Error(t("errors.permissionRules.fileTooLarge", { limit }));
      return { ...OK, rules: await readRulesFile(path) };
    }),
  );

  handle("permission-rules:export", (rules) =>
    reporting(async () => {
      // Validated before the dialog opens, so nobody picks a place for rules that can't be
      // written.
      const file = validatePermissionRulesFile({ version: 1, rules });
      const title = t("dialogs.permissionRules.exportTitle");
      const path = await shell.dialogs.save({
        title,
        defaultPath: PERMISSION_RULES_FILE_NAME,
        filters: fileFilters(),
      });
      if (!path) return CANCELED;
      // Logged here and thrown again, so that reporting still sees the failure.
      await writeRulesFile(path, file).catch((error) => {
        console.error("Failed to write exported permission rules file:", error);
        throw error;
      });
      return OK;
    }),
  );

  handle("permission-rules:remove-workspace", () =>
    reporting(async () => {
      // With force, removing rules that don't exist succeeds as well. A missing workspace still
      // fails.
      await rm(await ownRulesPath(requireActiveWorkspace(workspaceManager).path), { force: true });
      return OK;
    }),
  );

  handle("permission-rules:workspace-status", () => buildWorkspaceRulesStatus(workspaceManager));

  handle("permission-rules:set-workspace-trust", async (trusted) => {
    await setActiveWorkspaceTrust(workspaceManager, trusted);
    // Built after the change has finished, so the answer reflects the new trust.
    return buildWorkspaceRulesStatus(workspaceManager);
  });
}
