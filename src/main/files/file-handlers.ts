/*
 * Connects the file and git channels to the services that do the work. The active workspace's
 * service is looked up at each call, so switching workspaces needs no new registration. Reading an
 * attachment goes around that service and has its own check, against the panel's folder and the
 * approved paths. Discarding names its workspace and is refused while a session there is working.
 */
import { resolve } from "node:path";
import type { IpcContext } from "@main/ipc/context";
import { t } from "@shared/i18n/translate";
import { isWorking, type SessionRuntimeInfo } from "@shared/workspaces/session-runtime";
import { readAttachment } from "./attachment-reader";
import type { FileService } from "./file-service";
import { forgetAttachment, keepAttachment, readAttachments } from "./kept-attachments";
import { keepFileEdits } from "./kept-edits";
import { isAuthorizedAttachmentPath } from "./path-authorization";

/** What the file channels ask of the workspaces. */
interface OpenFolders {
  getActivePanelRoot(): string | null;
  files: {
    getActiveFileService(): FileService | null;
    getFileService(workspaceId: string): FileService | null | undefined;
    setFileWatchDemand(demanded: boolean): void;
    getWatchedWorkspaceId(): string | null;
  };
  tabs: { getSessionRuntimes(workspaceId: string): SessionRuntimeInfo[] };
}

/**
 * Takes both null and undefined, since the two lookups differ in how they report a missing
 * service.
 */
function required(files: FileService | null | undefined): FileService {
  if (!files) throw new Error(t("errors.workspace.noneActive"));
  return files;
}

export function registerFileHandlers({
  handle,
  workspaceManager,
  approvedAttachmentPaths,
}: IpcContext & { workspaceManager: OpenFolders }): void {
  const activeFiles = () => required(workspaceManager.files.getActiveFileService());

  handle("file:tree", (maxDepth, opened) => activeFiles().getFileTree(maxDepth, opened));
  handle("file:search", (query) => activeFiles().searchFiles(query));
  handle("file:search-content", (query) => activeFiles().searchContent(query));
  handle("file:read", (filePath) => activeFiles().readFileContent(filePath));
  handle("file:read-editable", (filePath) => activeFiles().readEditableFile(filePath));
  handle("file:exists", (filePath) => activeFiles().fileExists(filePath));

  handle("file:read-attachment", async (filePath) => {
    // What is checked is what is read: as given, a ".." after a link would lead somewhere else.
    const path = resolve(filePath);
    // Gathered at the time of the call, because the active panel may have changed since
    // registration.
    const sources = {
      workspaceRoot: workspaceManager.getActivePanelRoot(),
      approvedPaths: approvedAttachmentPaths,
    };
    if (!(await isAuthorizedAttachmentPath(path, sources)))
      throw new Error(t("errors.attachments.pathNotPermitted"));
    return readAttachment(path);
  });

  handle("file:write", async (filePath, content, makesFolder) => {
    await activeFiles().writeFileContent(filePath, content, makesFolder);
    // Sent once the write has finished; a write that fails rejects instead of answering.
    return { ok: true } as const;
  });

  // Keeping edits needs no active workspace, whereas reading them back goes through the service,
  // which resolves the path first.
  handle("file:edits-keep", keepFileEdits);
  handle("file:edits-read", (filePath) => activeFiles().readKeptEdits(filePath));

  handle("file:attachment-keep", keepAttachment);
  handle("file:attachment-forget", forgetAttachment);
  handle("file:attachments-read", readAttachments);

  handle("file:diff", (filePath) => activeFiles().getFileDiff(filePath));
  handle("file:staged-diff", (filePath) => activeFiles().getStagedDiff(filePath));

  // Names its workspace, so that a discard prepared in one never applies to another.
  handle("file:discard-diff", (workspaceId, patches) => {
    const files = required(workspaceManager.files.getFileService(workspaceId));
    // One working session is enough to refuse: with two idle and one working, nothing is
    // discarded.
    if (workspaceManager.tabs.getSessionRuntimes(workspaceId).some(isWorking))
      throw new Error(t("diff.discard.agentWorking"));
    return files.discardFileDiff(patches);
  });

  handle("file:watch-demand", (demanded) => {
    workspaceManager.files.setFileWatchDemand(demanded);
    // The demand is set first so that the answer reflects it. Demanding a watch doesn't prove
    // there is one: without a watched workspace the reply is false.
    return { watching: workspaceManager.files.getWatchedWorkspaceId() !== null };
  });

  // Status and branch have an answer even with no workspace open, an empty object and null. The
  // prefix below throws in that case.
  handle("git:status", () => workspaceManager.files.getActiveFileService()?.getGitStatus() ?? {});
  handle("git:branch", () => workspaceManager.files.getActiveFileService()?.getGitBranch() ?? null);
  handle("git:prefix", () => activeFiles().getGitPrefix());
}
