/*
 * Deletes a session file by trying each trash command in turn, then unlinking it if none worked. A
 * failed unlink is reported in the result, not thrown.
 */
import { unlink } from "node:fs/promises";
import { plainErrorMessage } from "@main/util/fs-errors";
import { pathExists } from "@main/util/path-exists";
import { runProgram } from "@main/util/run-program";
import type { SessionRemoval } from "@shared/sessions/types";

const TRASH_COMMANDS = [
  { program: "trash", args: [] },
  { program: "gio", args: ["trash"] },
];
const TRASH_TIMEOUT_MS = 30_000;

async function moveToTrash(path: string): Promise<boolean> {
  // A path with a leading hyphen would be read as an option; "--" ends the options.
  const operand = path.startsWith("-") ? ["--", path] : [path];
  for (const { program, args } of TRASH_COMMANDS) {
    // A program that can't be run counts as failed, so the next gets its turn.
    const run = await runProgram(program, [...args, ...operand], { timeoutMs: TRASH_TIMEOUT_MS }).catch(
      () => null,
    );
    if (run?.exitCode === 0) return true;
  }
  return false;
}

/** Into the desktop's trash where there is one, else for good. */
export async function deleteSessionFile(path: string): Promise<SessionRemoval> {
  // A command may report failure although the file is gone, so that counts as success too.
  if ((await moveToTrash(path)) || !(await pathExists(path))) return { ok: true, method: "trash" };
  try {
    await unlink(path);
    return { ok: true, method: "unlink" };
  } catch (error) {
    return { ok: false, method: "unlink", error: plainErrorMessage(error) };
  }
}
