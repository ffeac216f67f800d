import type { OpenDialogOptions, SaveDialogOptions, WarningOptions } from "../../desktop-types";

/** One run. Texts and paths go in as arguments or variables, never into a script's text. */
export interface Invocation {
  args: string[];
  env?: Record<string, string>;
}

/** A system program that shows dialogs. It exits with 0 for a choice and with 1 for a refusal. */
export interface DialogProgram {
  name: string;
  /** Between the paths of several chosen files. */
  separator: string;
  /** Its words on standard error when exit code 1 is a failure and not the user's refusal. */
  failure: RegExp;
  open(options: OpenDialogOptions, windowId?: number): Invocation;
  save(options: SaveDialogOptions, windowId?: number): Invocation;
  confirmWarning(options: WarningOptions, windowId?: number): Invocation;
  showError(title: string, message: string): Invocation;
}

/** The switch with its value, or nothing when there is no value. */
export const option = (name: string, value: string | number | undefined) =>
  value === undefined || value === "" ? [] : [`${name}=${value}`];

export const globs = (extensions: string[]) =>
  extensions.map((suffix) => (suffix === "*" ? "*" : `*.${suffix}`));
