/*
 * Translates dialog requests into kdialog's command line. Each method puts the window switches
 * first, then the switch that picks the dialog, then what that dialog takes as plain arguments.
 */
import { homedir } from "node:os";
import { resolve } from "node:path";
import { escapeMarkup } from "@main/util/markup";
import type { FileFilter } from "../../desktop-types";
import { type DialogProgram, globs, option } from "./dialog-program";

const frame = (title: string | undefined, windowId?: number) => [
  ...option("--title", title),
  ...option("--attach", windowId),
];

/**
 * These two go by position, directly after the dialog's switch: start path, then filter. "a.txt"
 * starts in the home folder, an absolute path stays as it is, and an empty one is the home folder
 * itself. A filter line reads "Images (*.png *.jpg)".
 */
const startAndFilter = (defaultPath = "", filters: FileFilter[] = []) => [
  resolve(homedir(), defaultPath),
  filters.map(({ name, extensions }) => `${name} (${globs(extensions).join(" ")})`).join("\n"),
];

// It guesses whether a text is markup, so every text is made markup.
const richText = (text: string) => `<qt>${escapeMarkup(text).replaceAll("\n", "<br>")}</qt>`;

export const kdialog: DialogProgram = {
  name: "kdialog",
  separator: "\n",
  failure: /could not connect to display/i,
  // A folder dialog takes just the start path, so the slice drops the filter. `--separate-output`
  // puts each path on its own line, which is what `separator` splits at.
  open: ({ kind, title, defaultPath, filters }, windowId) => ({
    args: [
      ...frame(title, windowId),
      ...(kind === "files" ? ["--multiple", "--separate-output"] : []),
      kind === "folder" ? "--getexistingdirectory" : "--getopenfilename",
      ...startAndFilter(defaultPath, filters).slice(0, kind === "folder" ? 1 : 2),
    ],
  }),
  save: ({ title, defaultPath, filters }, windowId) => ({
    args: [...frame(title, windowId), "--getsavefilename", ...startAndFilter(defaultPath, filters)],
  }),
  confirmWarning: ({ title, message, confirmLabel, cancelLabel }, windowId) => ({
    args: [
      ...frame(title, windowId),
      `--yes-label=${confirmLabel}`,
      `--no-label=${cancelLabel}`,
      `--warningyesno=${richText(message)}`,
    ],
  }),
  showError: (title, message) => ({ args: [...frame(title), `--error=${richText(message)}`] }),
};
