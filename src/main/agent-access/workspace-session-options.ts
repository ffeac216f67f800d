import { type ContentErrorCode, contentErrorCode } from "@main/content/content-error";
import type { SessionReadOptions } from "@main/workspaces/runtimes/session-read-options";
import { ASSISTANT_POLICY_ENV, READ_ENV } from "@shared/assistant/workspace-reads";
import type { OruStartOptions } from "@shared/engine/start-options";
import { type TextKey, t } from "@shared/i18n/translate";
import { errorCode } from "@shared/util/errors";
import type { ReadGrant } from "./workspace-read-bridge";

/** Why a workspace's content can't be reached, as far as it matters to whoever starts an agent there. */
const REASONS: Partial<Record<ContentErrorCode, TextKey>> = {
  "access-removed": "workspaceContent.errors.accessRemoved",
  busy: "workspaceContent.errors.busy",
  missing: "workspaceContent.errors.missing",
  model: "workspaceContent.errors.model",
  path: "workspaceContent.errors.path",
};

/** Lets the engine of an ordinary conversation read its workspace, by the extension at the given path. */
export async function workspaceSessionOptions(
  options: OruStartOptions,
  extension: string,
  grant: () => Promise<ReadGrant>,
): Promise<SessionReadOptions | null> {
  if (options.env?.[ASSISTANT_POLICY_ENV]) return null;
  const granted = await grant().catch((error: unknown) => {
    // A workspace without its folder has nothing to read, and its engine starts in the home folder.
    if (errorCode(error) === "ENOENT") return null;
    const reason = REASONS[contentErrorCode(error)] ?? "workspaceContent.errors.storage";
    throw new Error(t(reason), { cause: error });
  });
  if (!granted) return null;
  const { url, capability, revoke, preparePrompt } = granted;
  return {
    options: {
      ...options,
      args: [...(options.args ?? []), "-e", extension],
      env: { ...options.env, [READ_ENV.url]: url, [READ_ENV.capability]: capability },
    },
    revoke,
    preparePrompt,
  };
}
