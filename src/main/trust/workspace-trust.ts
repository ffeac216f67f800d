import { readFileSync } from "node:fs";
import { resolve } from "node:path";
import { getGuiDataPath } from "@main/storage/app-data-paths";
import { writeJsonFile } from "@main/storage/json-file";
import { plainErrorMessage } from "@main/util/fs-errors";
import { t } from "@shared/i18n/translate";
import { isString } from "@shared/util/guards";

const TRUST_FILE_NAME = "trusted-workspaces.json";

type WorkspacePath = string | null | undefined;

/** The folders the user has vouched for. The check is synchronous: engine starts and previews can't wait. */
export class WorkspaceTrustStore {
  private loaded: { path: string; trusted: Set<string> } | undefined;
  /** No longer trusted, but the file may still say so. */
  private readonly unsavedRevocations = new Set<string>();

  isTrusted(workspacePath: WorkspacePath): boolean {
    return !!workspacePath && this.ensureLoaded().trusted.has(resolve(workspacePath));
  }

  async trust(workspacePath: WorkspacePath): Promise<void> {
    if (!workspacePath || this.isTrusted(workspacePath)) return;
    this.ensureLoaded().trusted.add(resolve(workspacePath));
    // A grant that is lost with this run does no harm.
    await this.save().catch(() => {});
  }

  /** Holds at once, but fails for as long as the trust would be back after a restart. */
  async revoke(workspacePath: WorkspacePath): Promise<void> {
    if (!workspacePath) return;
    const key = resolve(workspacePath);
    if (this.ensureLoaded().trusted.delete(key)) this.unsavedRevocations.add(key);
    if (!this.unsavedRevocations.has(key)) return;
    await this.save().catch((cause) => {
      throw new Error(t("errors.permissionRules.revokeNotSaved", { detail: plainErrorMessage(cause) }), {
        cause,
      });
    });
    this.unsavedRevocations.delete(key);
  }

  private ensureLoaded() {
    if (!this.loaded) {
      const path = getGuiDataPath(TRUST_FILE_NAME);
      this.loaded = { path, trusted: new Set(readTrustedPaths(path)) };
    }
    return this.loaded;
  }

  private async save(): Promise<void> {
    const { path, trusted } = this.ensureLoaded();
    try {
      await writeJsonFile(path, [...trusted]);
    } catch (error) {
      console.error("Failed to save trusted workspaces:", error);
      throw error;
    }
  }
}

function readTrustedPaths(file: string): string[] {
  try {
    const stored: unknown = JSON.parse(readFileSync(file, "utf8"));
    if (!Array.isArray(stored)) return [];
    return stored.filter((path) => isString(path) && path !== "").map((path) => resolve(path));
  } catch {
    return [];
  }
}

export const workspaceTrustStore = new WorkspaceTrustStore();
