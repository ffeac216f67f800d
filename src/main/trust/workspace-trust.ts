import { readFileSync } from "node:fs";
import { resolve } from "node:path";
import { getGuiDataPath } from "@main/storage/app-data-paths";
import { writeJsonFile } from "@main/storage/json-file";
import { isString } from "@shared/util/guards";

const TRUST_FILE_NAME = "trusted-workspaces.json";

type WorkspacePath = string | null | undefined;

/** The folders the user has vouched for. The check is synchronous: engine starts and previews can't wait. */
export class WorkspaceTrustStore {
  private loaded: { path: string; trusted: Set<string> } | undefined;

  isTrusted(workspacePath: WorkspacePath): boolean {
    return !!workspacePath && this.ensureLoaded().trusted.has(resolve(workspacePath));
  }

  async trust(workspacePath: WorkspacePath): Promise<void> {
    if (!workspacePath || this.isTrusted(workspacePath)) return;
    this.ensureLoaded().trusted.add(resolve(workspacePath));
    await this.save();
  }

  async revoke(workspacePath: WorkspacePath): Promise<void> {
    if (workspacePath && this.ensureLoaded().trusted.delete(resolve(workspacePath))) await this.save();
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
