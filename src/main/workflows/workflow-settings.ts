import { readFile, stat } from "node:fs/promises";
import { join } from "node:path";
import { writeFileAtomic } from "@main/storage/atomic-write";
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import { t } from "@shared/i18n/translate";
import { errorCode } from "@shared/util/errors";
import { isObject } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";
import { createKeyedQueue } from "@shared/util/serial-queue";
import { workflowHome } from "./workflow-paths";

const inTurn = createKeyedQueue();

/** The file is the extension's: only a missing one starts empty, anything else we can't read is left alone. */
async function readSettings(path: string): Promise<{ settings: object; mode?: number }> {
  try {
    const [content, { mode }] = await Promise.all([readFile(path, "utf8"), stat(path)]);
    const settings = parseJson(content);
    if (!isObject(settings)) throw new Error(t("errors.workflow.settingsInvalid", { path }));
    return { settings, mode };
  } catch (error) {
    if (errorCode(error) === "ENOENT") return { settings: {} };
    throw error;
  }
}

/** The extension reads its settings when it loads, so this holds for runs after the engine's next start. */
export function setWorkflowPersistence(enabled: boolean, engine: AgentEngineKind): Promise<void> {
  const path = join(workflowHome(engine), "settings.json");
  return inTurn(path, async () => {
    const { settings, mode } = await readSettings(path);
    const content = JSON.stringify({ ...settings, persistAgentSessions: enabled }, null, 2);
    await writeFileAtomic(path, `${content}\n`, { mode, isUsersOwn: true });
  });
}
