import { z } from "zod";
import type { State } from "./state";

/** What a test may turn on a running service. */
export const settingsSchema = z.strictObject({
  /** How long an access token lives. */
  tokenSeconds: z.number().optional(),
  /** In place of the scopes that were granted. */
  capabilities: z.array(z.string()).optional(),
  availability: z.enum(["connected", "offline"]).optional(),
  storageAvailable: z.boolean().optional(),
  workspaceName: z.string().optional(),
  workspaceSlug: z.string().optional(),
  renamePolicy: z.enum(["allowed", "reauthorize", "forbidden"]).optional(),
  /** False: an older service, which refuses sign-ins that ask for the browser's help. */
  browserHandoff: z.boolean().optional(),
  /** Members that replace those of the record model; null takes one away. */
  model: z.record(z.string(), z.unknown()).optional(),
});

export type Settings = z.output<typeof settingsSchema>;

export const readSettings = (state: State): Settings => state.get("settings", "all") ?? {};

export function changeSettings(state: State, changes: Settings): Settings {
  const settings = { ...readSettings(state), ...changes };
  state.set("settings", "all", settings);
  return settings;
}
