import { runProgram } from "@main/util/run-program";
import { errorCode } from "@shared/util/errors";
import type { Dialogs, OpenDialogOptions } from "../../desktop-types";
import type { ShellWindow } from "../../window-types";
import type { DialogProgram, Invocation } from "./dialog-program";
import { kdialog } from "./kdialog";
import { osascript } from "./osascript";
import { powershell } from "./powershell";
import { zenity } from "./zenity";

const PROGRAMS: Partial<Record<NodeJS.Platform, DialogProgram[]>> = {
  linux: [zenity, kdialog],
  darwin: [osascript],
  win32: [powershell],
};

interface Answer {
  accepted: boolean;
  paths: string[];
}

function splitPaths(output: string, separator: string): string[] {
  const text = output.replace(/\r?\n$/, "");
  return text === "" ? [] : text.split(separator);
}

/** Null when the program isn't installed. */
async function run(program: DialogProgram, { args, env }: Invocation): Promise<Answer | null> {
  try {
    const { exitCode, stdout, stderr } = await runProgram(program.name, args, {
      env: { ...process.env, ...env },
      // Ctrl+C in the host's terminal must not take the question away.
      ownSession: true,
    });
    if (exitCode === 0) return { accepted: true, paths: splitPaths(stdout, program.separator) };
    if (exitCode === 1 && !program.failure.test(stderr)) return { accepted: false, paths: [] };
    throw new Error(`${program.name} could not show the dialog: ${stderr.trim()}`);
  } catch (error) {
    // With an unreadable folder on the PATH, a missing program is reported as a forbidden one.
    if (["ENOENT", "EACCES"].includes(errorCode(error) ?? "")) return null;
    throw error;
  }
}

async function ask(invocationFor: (program: DialogProgram) => Invocation): Promise<Answer | null> {
  for (const program of PROGRAMS[process.platform] ?? []) {
    const answer = await run(program, invocationFor(program));
    if (answer) return answer;
  }
  return null;
}

/** Dialogs by the first of the system's programs that is installed; `fallback` where none is. */
export function createSystemDialogs(
  fallback: () => Promise<Dialogs>,
  nativeWindowId: (window: ShellWindow) => number | undefined,
): Dialogs {
  const idOf = (parent?: ShellWindow | null) => (parent ? nativeWindowId(parent) : undefined);
  let isChoosing = false;
  async function choose(options: OpenDialogOptions): Promise<string[]> {
    const answer = await ask((program) => program.open(options, idOf(options.parent)));
    return answer ? answer.paths : (await fallback()).open(options);
  }
  return {
    async open(options) {
      // The second click of a double click arrives before the first has shown its dialog.
      if (isChoosing) return [];
      isChoosing = true;
      return choose(options).finally(() => {
        isChoosing = false;
      });
    },
    async save(options) {
      const answer = await ask((program) => program.save(options, idOf(options.parent)));
      return answer ? (answer.paths[0] ?? null) : (await fallback()).save(options);
    },
    async confirmWarning(options) {
      const answer = await ask((program) => program.confirmWarning(options, idOf(options.parent)));
      return answer ? answer.accepted : (await fallback()).confirmWarning(options);
    },
    async showError(title, message) {
      if (!(await ask((program) => program.showError(title, message))))
        await (await fallback()).showError(title, message);
    },
  };
}
