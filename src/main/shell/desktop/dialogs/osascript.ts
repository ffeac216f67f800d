/*
 * Builds JavaScript for `osascript` that shows the native panels and alerts of macOS. The script
 * bodies are constant, and the values of a request travel beside them as one JSON argument, read
 * back as `input`. A chosen path is the script's return value, while a refusal leaves through
 * `cancel()`.
 */
import { basename, dirname, isAbsolute } from "node:path";
import type { FileFilter } from "../../desktop-types";
import type { DialogProgram, Invocation } from "./dialog-program";

/**
 * Paths are absolute, so "/a/b" and "/c" are joined as "/a/b///c" and split back into the same
 * two. The open script uses this constant too, which keeps both sides in step.
 */
const SEPARATOR = "//";

/** Runs a fixed script on `input`; `cancel()` exits with 1, as the user's Cancel does (error -128). */
const script = (body: string, input: object): Invocation => ({
  args: [
    "-l",
    "JavaScript",
    "-e",
    `ObjC.import("AppKit"); ObjC.import("stdlib");
    function run(argv) {
      const input = JSON.parse(argv[0]);
      const cancel = () => $.exit(1);
      const app = Application.currentApplication();
      app.includeStandardAdditions = true;
      $.NSApplication.sharedApplication.setActivationPolicy($.NSApplicationActivationPolicyAccessory);
      $.NSApplication.sharedApplication.activateIgnoringOtherApps(true);
      ${body}
    }`,
    JSON.stringify(input),
  ],
});

/**
 * Expects `panel`, `input` and `cancel` to be in scope. `cancel()` ends the process, so what
 * follows this text runs only after a choice.
 */
const PANEL_SET_UP = `
  if (input.title) panel.message = input.title;
  if (input.folder) panel.directoryURL = $.NSURL.fileURLWithPath(input.folder);
  if (input.types.length) panel.allowedFileTypes = $(input.types);
  if (panel.runModal != $.NSModalResponseOK) cancel();`;

/**
 * The panel has one list and no named groups, so all filters are merged. A "*" in any of them
 * lifts the restriction: "png" and "*" together give an empty list, which leaves the panel's types
 * unset.
 */
function allowedTypes(filters: FileFilter[] = []): string[] {
  const types = filters.flatMap(({ extensions }) => extensions);
  return types.includes("*") ? [] : types;
}

/**
 * `failure` looks for "error: " without a later "(-128)", so the user's Cancel counts as a refusal
 * and other script errors count as failures.
 */
export const osascript: DialogProgram = {
  name: "osascript",
  separator: SEPARATOR,
  failure: /error: (?!.*\(-128\))/,
  open: ({ kind, title, defaultPath, filters }) =>
    script(
      `const panel = $.NSOpenPanel.openPanel;
      panel.canChooseFiles = input.kind !== "folder";
      panel.canChooseDirectories = input.kind === "folder" || input.kind === "either";
      panel.allowsMultipleSelection = input.kind === "files";
      ${PANEL_SET_UP}
      return panel.URLs.js.map((url) => url.path.js).join("${SEPARATOR}");`,
      { kind, title, folder: defaultPath, types: allowedTypes(filters) },
    ),
  // "/Users/a/x.pdf" gives the name "x.pdf" and the folder "/Users/a". A bare "x.pdf" gives no
  // folder, and the panel then picks its own.
  save: ({ title, defaultPath = "", filters }) =>
    script(
      `const panel = $.NSSavePanel.savePanel;
      panel.nameFieldStringValue = input.name;
      ${PANEL_SET_UP}
      return panel.URL.path.js;`,
      {
        title,
        name: basename(defaultPath),
        folder: isAbsolute(defaultPath) && dirname(defaultPath),
        types: allowedTypes(filters),
      },
    ),
  // The button numbers count from 1, so 2 is the cancel label, both as default and as cancel
  // button.
  confirmWarning: ({ title = "", message, confirmLabel, cancelLabel }) =>
    script(
      `app.displayAlert(input.title, { message: input.message, as: "warning", buttons: input.buttons, defaultButton: 2, cancelButton: 2 }).buttonReturned === input.buttons[0] || cancel();`,
      { title, message, buttons: [confirmLabel, cancelLabel] },
    ),
  showError: (title, message) =>
    script(`app.displayAlert(input.title, { message: input.message, as: "critical" });`, { title, message }),
};
