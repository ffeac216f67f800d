import { text, unchecked } from "@shared/ipc/arguments";
import { request } from "@shared/ipc/declare";

export const sessionChannels = {
  createNew: request("session:new").returns<unknown>(),
  launchTask: request("session:launch-task", unchecked).returns<unknown>(),
  closeRuntime: request("session:close-runtime", text("runtimeId")).returns<unknown>(),
  switch: request("session:switch", text("sessionPath"), text("cwd").optional()).returns<unknown>(),
  listRuntimes: request("session:list-runtimes").returns<unknown>(),
  fork: request("session:fork", text("entryId").optional()).returns<unknown>(),
  clone: request("session:clone").returns<unknown>(),
  list: request("session:list", text("cwd").optional()).returns<unknown>(),
  listAll: request("session:list-all", text("cwd").optional()).returns<unknown>(),
  resumeTarget: request("session:resume-target", text("cwd").optional()).returns<unknown>(),
  getState: request("session:get-state").returns<unknown>(),
  getMessages: request("session:get-messages").returns<unknown>(),
  getStats: request("session:get-stats").returns<unknown>(),
  setName: request("session:set-name", text("name")).returns<unknown>(),
  exportHtml: request("session:export-html", text("outputPath").optional()).returns<unknown>(),
  getForkMessages: request("session:get-fork-messages").returns<unknown>(),
  getStreamingText: request("session:get-streaming-text").returns<unknown>(),
  getLineage: request("session:get-lineage").returns<unknown>(),
  compact: request("session:compact", text("customInstructions").optional()).returns<unknown>(),
  delete: request("session:delete", text("sessionPath")).returns<unknown>(),
  archive: request("session:archive", text("sessionId")).returns<unknown>(),
  unarchive: request("session:unarchive", text("sessionId")).returns<unknown>(),
  listArchived: request("session:list-archived").returns<unknown>(),
};

export const tagsChannels = {
  get: request("tag:get", text("sessionId")).returns<unknown>(),
  set: request("tag:set", text("sessionId"), unchecked).returns<unknown>(),
  add: request("tag:add", text("sessionId"), text("tag")).returns<unknown>(),
  remove: request("tag:remove", text("sessionId"), text("tag")).returns<unknown>(),
  getAll: request("tag:get-all").returns<unknown>(),
  getAllUsed: request("tag:get-all-used").returns<unknown>(),
  autoGetAll: request("tag:auto-get-all").returns<unknown>(),
  autoEnsure: request("tag:auto-ensure", unchecked).returns<unknown>(),
  autoRemove: request("tag:auto-remove", text("sessionId")).returns<unknown>(),
};

export const activityChannels = {
  getStats: request("activity:get-stats").returns<unknown>(),
};
