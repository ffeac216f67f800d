/*
 * Serves the TypeSafe settings: the API key and the skill that goes with it. Each successful
 * change answers with a newly read status, so the caller needs no second request. Installing and
 * removing the skill share one queue, because both work on the same folder; key changes don't wait
 * for it.
 */
import { typeSafeKeyStore } from "@main/engine/typesafe-key-store";
import type { IpcContext } from "@main/ipc/context";
import { appLog } from "@main/log/app-log";
import { getHomeDir } from "@main/storage/app-data-paths";
import { outsideAddress } from "@main/util/outside-addresses";
import {
  TYPESAFE_API_KEY_ENV,
  type TypeSafeSaveKeyResult,
  type TypeSafeStatus,
} from "@shared/packages/typesafe";
import { createSerialQueue } from "@shared/util/serial-queue";
import { getTypeSafeSkillStatus, installTypeSafeSkill, removeTypeSafeSkill } from "./typesafe-skill";

async function readStatus(): Promise<TypeSafeStatus> {
  // Tells only whether a key exists, never the key itself. An environment variable that is set but
  // empty counts as absent.
  return {
    savedKey: typeSafeKeyStore.getSavedKey() !== null,
    environmentKey: Boolean(process.env[TYPESAFE_API_KEY_ENV]),
    skill: await getTypeSafeSkillStatus(getHomeDir()),
    links: {
      apiKeys: `${outsideAddress("typeSafeConsole")}/keys`,
      introduction: `${outsideAddress("typeSafeDocs")}/introduction`,
      agentSkill: `${outsideAddress("typeSafeDocs")}/agent-skill`,
    },
  };
}

export function registerTypeSafeHandlers({ handle }: IpcContext): void {
  // A page that was closed and opened again doesn't know of an install that still runs.
  const inOrder = createSerialQueue();

  handle("typesafe:status", readStatus);
  handle(
    "typesafe:save-key",
    async (key): Promise<TypeSafeSaveKeyResult> =>
      (await typeSafeKeyStore.save(key)) ? { ok: true, status: await readStatus() } : { ok: false },
  );
  handle("typesafe:clear-key", () => typeSafeKeyStore.clear().then(readStatus));
  // The error handler is the second argument of then, so it sees a failed install but not a failed
  // status read after it. It throws again, so that the caller learns of the failure as well as the
  // log.
  handle("typesafe:install-skill", () =>
    inOrder(() => installTypeSafeSkill(getHomeDir())).then(readStatus, (error: unknown) => {
      appLog.error("typesafe", "Skill install failed", error);
      throw error;
    }),
  );
  handle("typesafe:remove-skill", () => inOrder(() => removeTypeSafeSkill(getHomeDir())).then(readStatus));
}
