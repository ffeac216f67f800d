import type { StreamingTextSnapshot } from "@shared/engine/oru-status";
import type { ResponseTo } from "@shared/engine/rpc";
import { text, textIfAny } from "@shared/ipc/arguments";
import { request } from "@shared/ipc/declare";
import type { SessionRuntimeCloseResult, SessionRuntimeInfo } from "@shared/workspaces/session-runtime";
import { z } from "zod";
import type { ActivityStatsResult } from "./activity";
import type { ForkPoint } from "./fork-point";
import type { LineageRecord } from "./session-lineage";
import type {
  ArchivedSessions,
  MessagesResponse,
  SessionAutoTags,
  SessionDeleteResult,
  SessionListEntry,
  SessionTags,
} from "./types";

const sessionId = text("sessionId");

const malformedTask = { error: "workspaceId and a non-empty prompt are required" };
const task = z.object(
  { workspaceId: z.string(malformedTask), prompt: z.string(malformedTask).regex(/\S/, malformedTask) },
  malformedTask,
);

export const sessionChannels = {
  createNew: request("session:new").returns<SessionRuntimeInfo>(),
  launchTask: request("session:launch-task", task).returns<SessionRuntimeInfo>(),
  closeRuntime: request(
    "session:close-runtime",
    text("runtimeId"),
  ).returns<SessionRuntimeCloseResult | null>(),
  switch: request("session:switch", text("sessionPath"), text("cwd").nullish()).returns<SessionRuntimeInfo>(),
  listRuntimes: request("session:list-runtimes").returns<SessionRuntimeInfo[]>(),
  /** Of the tab named, or else of the one on view. */
  fork: request("session:fork", textIfAny, textIfAny).returns<ResponseTo<"fork">>(),
  clone: request("session:clone").returns<Pick<ResponseTo<"clone">, "success" | "data" | "error">>(),
  list: request("session:list", textIfAny).returns<SessionListEntry[]>(),
  listAll: request("session:list-all", textIfAny).returns<SessionListEntry[]>(),
  resumeTarget: request("session:resume-target", text("cwd")).returns<string | null>(),
  getState: request("session:get-state").returns<ResponseTo<"get_state"> | null>(),
  getMessages: request("session:get-messages").returns<MessagesResponse | null>(),
  /** From its file, so that it can be read where no engine runs. */
  readStored: request("session:read-stored", text("sessionPath")).returns<MessagesResponse>(),
  getStats: request("session:get-stats").returns<ResponseTo<"get_session_stats"> | null>(),
  setName: request("session:set-name", text("name"), textIfAny).returns<ResponseTo<"set_session_name">>(),
  exportHtml: request("session:export-html", textIfAny).returns<ResponseTo<"export_html">>(),
  getForkMessages: request("session:get-fork-messages").returns<ForkPoint[]>(),
  getStreamingText: request("session:get-streaming-text").returns<StreamingTextSnapshot | null>(),
  getLineage: request("session:get-lineage").returns<LineageRecord[]>(),
  compact: request("session:compact", textIfAny).returns<ResponseTo<"compact">>(),
  delete: request("session:delete", text("sessionPath")).returns<SessionDeleteResult>(),
  archive: request("session:archive", sessionId).returns<ArchivedSessions>(),
  unarchive: request("session:unarchive", sessionId).returns<ArchivedSessions>(),
  listArchived: request("session:list-archived").returns<ArchivedSessions>(),
};

const tagList = z.array(z.coerce.string<string>(), { error: "tags must be an array" });

/** Malformed entries are dropped without a word. */
const sessionFiles = z
  .array(z.object({ sessionId: z.string(), path: z.string() }).nullable().catch(null), {
    error: "sessions must be an array",
  })
  .transform((files) => files.filter((file) => file !== null));

export const tagsChannels = {
  get: request("tag:get", sessionId).returns<string[]>(),
  set: request("tag:set", sessionId, tagList).returns<string[]>(),
  add: request("tag:add", sessionId, text("tag")).returns<string[]>(),
  remove: request("tag:remove", sessionId, text("tag")).returns<string[]>(),
  getAll: request("tag:get-all").returns<SessionTags>(),
  getAllUsed: request("tag:get-all-used").returns<string[]>(),
  autoGetAll: request("tag:auto-get-all").returns<SessionAutoTags>(),
  autoEnsure: request("tag:auto-ensure", sessionFiles).returns<SessionAutoTags>(),
  autoRemove: request("tag:auto-remove", sessionId).returns<void>(),
};

export const activityChannels = {
  getStats: request("activity:get-stats").returns<ActivityStatsResult>(),
};
