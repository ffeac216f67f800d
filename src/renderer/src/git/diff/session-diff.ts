import type { ChatMessage } from "@renderer/transcript/chat-types";
import { toolCallFile } from "@renderer/transcript/tool-arguments";
import { toolKind } from "@renderer/transcript/tool-kind";
import { pathGroupKey } from "@shared/files/path-compare";
import { workspaceRelativeGitPath } from "@shared/git/git-path";
import { type DiffFile, pathsOf } from "./diff-model";

const ABSOLUTE_PATH = /^(?:[a-z]:)?[\\/]/i;

/** Equal for all the ways to write one file's path. */
function fileKey(path: string, workspacePath: string): string {
  const kept: string[] = [];
  for (const segment of (ABSOLUTE_PATH.test(path) ? path : `${workspacePath}/${path}`).split(/[\\/]/)) {
    if (segment === "..") kept.pop();
    else if (segment && segment !== ".") kept.push(segment);
  }
  return pathGroupKey(kept.join("/"));
}

function writtenPaths(messages: ChatMessage[]): string[] {
  const failed = new Set(
    messages
      .filter(({ role, isError }) => role === "toolResult" && isError)
      .map(({ toolCallId }) => toolCallId),
  );
  return messages
    .flatMap(({ role, toolCalls = [] }) => (role === "assistant" ? toolCalls : []))
    .filter(({ id, isError, isExecuting }) => !isError && !isExecuting && !failed.has(id))
    .filter(({ name }) => toolKind(name) === "edit" || toolKind(name) === "write")
    .flatMap((call) => toolCallFile(call.name, call.arguments) ?? []);
}

/**
 * The files that the conversation's edit and write calls touched. The agent's paths start from `workspacePath`,
 * the diff's from `panelRoot`; the two differ in a linked task.
 */
export function filterSessionDiffFiles(
  files: DiffFile[],
  messages: ChatMessage[],
  workspacePath: string,
  gitPrefix: string,
  panelRoot = workspacePath,
): DiffFile[] {
  const touched = new Set(writtenPaths(messages).map((path) => fileKey(path, workspacePath)));
  const isTouched = (path: string) =>
    touched.has(fileKey(workspaceRelativeGitPath(path, gitPrefix), panelRoot));
  return files.filter((file) => pathsOf(file).some(isTouched));
}
