import { text, unchecked } from "@shared/ipc/arguments";
import { event, request } from "@shared/ipc/declare";

export const filesChannels = {
  getTree: request("file:tree", unchecked).returns<unknown>(),
  search: request("file:search", text("query")).returns<unknown>(),
  searchContent: request("file:search-content", text("query")).returns<unknown>(),
  read: request("file:read", text("path")).returns<unknown>(),
  readAttachment: request("file:read-attachment", text("path")).returns<unknown>(),
  write: request("file:write", text("path"), text("content")).returns<unknown>(),
  getDiff: request("file:diff", text("filePath").optional()).returns<unknown>(),
  getStagedDiff: request("file:staged-diff", text("filePath").optional()).returns<unknown>(),
  discardDiff: request("file:discard-diff", text("workspaceId"), unchecked).returns<unknown>(),
  setWatchDemand: request("file:watch-demand", unchecked).returns<unknown>(),
  getGitStatus: request("git:status").returns<unknown>(),
  getGitBranch: request("git:branch").returns<unknown>(),
  getGitPrefix: request("git:prefix").returns<unknown>(),
};

export const fileEvents = {
  onFileChange: event("event:file-change").carries<unknown>(),
};
