/*
 * Declares the requests and the event for files, attachments, unsaved edits and git state. Each
 * entry joins a channel name to the schemas of its arguments and the type of its reply. The
 * schemas differ in strictness: optional hints fall back to undefined, while an attachment to be
 * kept or patches to be discarded must match in full.
 */
import { flag, record, text, textIfAny } from "@shared/ipc/arguments";
import { event, request } from "@shared/ipc/declare";
import { z } from "zod";
import type { AttachmentContent, KeptAttachment } from "./attachment-rules";
import type {
  EditableFile,
  FileChangeEvent,
  FileSearchResult,
  FileTreeNode,
  GitFileStatusMap,
  KeptEdits,
} from "./types";

// Anything else counts as absent.
const optionalDepth = z.number().optional().catch(undefined);
/**
 * One bad element discards the whole list, not just itself: ["src", 3] becomes undefined.
 */
const openedFolders = z.array(z.string()).optional().catch(undefined);
/**
 * Nothing is coerced, so the string "true" counts as absent too.
 */
const makesFolder = z.boolean().optional().catch(undefined);

const keptEdits = record("edits", { text: text("text"), savedDigest: text("savedDigest") }).nullable();

/**
 * The fields that both kinds of attachment share, spread into each variant below.
 */
const named = { path: text("path"), name: text("name") };
/**
 * `kind` selects the variant to check against, so an image without `image` is refused even if it
 * has `content`. This must keep step with ChatAttachment: z.object drops keys it doesn't name, so
 * a field added to the type alone would be lost on its way to the host.
 */
const keptAttachment = z.discriminatedUnion("kind", [
  z.object({
    ...named,
    kind: z.literal("image"),
    image: z.object({ type: z.literal("image"), mimeType: z.string(), data: z.string() }),
  }),
  z.object({ ...named, kind: z.literal("text"), content: z.string() }),
]);

/**
 * Given to each check of discardDiff's arguments, so a missing workspaceId, patches that aren't an
 * array, an empty array and a non-string patch all fail with the same message.
 */
const badDiscard = { error: "workspaceId and non-empty string patches are required" };

export const filesChannels = {
  getTree: request("file:tree", optionalDepth, openedFolders).returns<FileTreeNode>(),
  search: request("file:search", text("query")).returns<FileSearchResult[]>(),
  searchContent: request("file:search-content", text("query")).returns<FileSearchResult[]>(),
  read: request("file:read", text("filePath")).returns<string>(),
  readEditable: request("file:read-editable", text("filePath")).returns<EditableFile>(),
  exists: request("file:exists", text("filePath")).returns<boolean>(),
  readAttachment: request("file:read-attachment", text("filePath")).returns<AttachmentContent>(),
  write: request("file:write", text("filePath"), text("content"), makesFolder).returns<{ ok: true }>(),
  /** Null forgets them. Of any file that was open, as its workspace may have been left since. */
  keepEdits: request("file:edits-keep", text("filePath"), keptEdits).returns<void>(),
  readEdits: request("file:edits-read", text("filePath")).returns<KeptEdits | null>(),
  keepAttachment: request("file:attachment-keep", text("workspaceId"), keptAttachment).returns<void>(),
  forgetAttachment: request("file:attachment-forget", text("workspaceId"), text("path")).returns<void>(),
  readAttachments: request("file:attachments-read").returns<KeptAttachment[]>(),
  getDiff: request("file:diff", textIfAny).returns<string>(),
  getStagedDiff: request("file:staged-diff", textIfAny).returns<string>(),
  discardDiff: request(
    "file:discard-diff",
    z.string(badDiscard),
    z.array(z.string(badDiscard), badDiscard).min(1, badDiscard),
  ).returns<void>(),
  setWatchDemand: request("file:watch-demand", flag("demanded")).returns<{ watching: boolean }>(),
  getGitStatus: request("git:status").returns<GitFileStatusMap>(),
  getGitBranch: request("git:branch").returns<string | null>(),
  getGitPrefix: request("git:prefix").returns<string>(),
};

/**
 * Made with `event`, not `request`: it carries a payload and declares no arguments or reply.
 */
export const fileEvents = {
  onFileChange: event("event:file-change").carries<FileChangeEvent>(),
};
