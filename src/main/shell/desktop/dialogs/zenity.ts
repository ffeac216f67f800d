/*
 * Translates dialog requests into zenity's command line. Every value is joined to its switch with
 * "=", so a text that begins with a dash isn't taken for a switch of its own. Paths come back on
 * standard output, separated by a string that the program is told to use.
 */
import { homedir } from "node:os";
import { isAbsolute, join } from "node:path";
import { ORU_DESKTOP_PRODUCT_NAME } from "@shared/app/product-name";
import type { FileFilter } from "../../desktop-types";
import { type DialogProgram, globs } from "./dialog-program";

/** No absolute path contains it, whatever its names hold. */
const SEPARATOR = "//";

/**
 * An empty title falls back to the product name as well as a missing one. Without a window the
 * dialog stands alone, neither modal nor attached.
 */
const frame = (title: string | undefined, windowId: number | undefined) => [
  `--title=${title || ORU_DESKTOP_PRODUCT_NAME}`,
  ...(windowId === undefined ? [] : ["--modal", `--attach=${windowId}`]),
];

// Its patterns mind letter case, and cameras write ".JPG".
const filterOptions = (filters: FileFilter[] = []) =>
  filters.map(({ name, extensions }) => {
    // "jpg" becomes "*.jpg *.JPG". The set drops doubles, such as "*", which is its own upper
    // case.
    const patterns = new Set(globs([...extensions, ...extensions.map((suffix) => suffix.toUpperCase())]));
    // The first bar parts the name from the patterns, so a bar within the name becomes a space.
    return `--file-filter=${name.replaceAll("|", " ")} | ${[...patterns].join(" ")}`;
  });

/**
 * Only "files" can return more than one path, so only it needs the separator.
 */
const KIND_OPTIONS = {
  folder: ["--directory"],
  file: [],
  either: [],
  files: ["--multiple", `--separator=${SEPARATOR}`],
};

export const zenity: DialogProgram = {
  name: "zenity",
  separator: SEPARATOR,
  failure: /cannot open display|failed to open display/i,
  // `defaultPath` is taken as a folder here: the closing slash makes the dialog open inside it
  // instead of selecting it in its parent.
  open: ({ kind, title, defaultPath, filters }, windowId) => ({
    args: [
      "--file-selection",
      ...KIND_OPTIONS[kind],
      ...frame(title, windowId),
      // Left to itself it opens on "Recent", where a typed folder can't be chosen.
      `--filename=${defaultPath || homedir()}/`,
      ...filterOptions(filters),
    ],
  }),
  // "x.pdf" becomes a file in the home folder. For an empty path the "/" in the middle leaves a
  // closing slash, so the dialog opens in the home folder without a name.
  save: ({ title, defaultPath = "", filters }, windowId) => ({
    args: [
      "--file-selection",
      "--save",
      "--confirm-overwrite",
      ...frame(title, windowId),
      // A name alone would begin where the application was started.
      `--filename=${isAbsolute(defaultPath) ? defaultPath : join(homedir(), "/", defaultPath)}`,
      ...filterOptions(filters),
    ],
  }),
  // `--no-markup` shows "&" and "<" in the message as they are, and `--default-cancel` makes Enter
  // refuse.
  confirmWarning: ({ title, message, confirmLabel, cancelLabel }, windowId) => ({
    args: [
      "--question",
      "--icon-name=dialog-warning",
      "--no-markup",
      "--default-cancel",
      ...frame(title, windowId),
      `--text=${message}`,
      `--ok-label=${confirmLabel}`,
      `--cancel-label=${cancelLabel}`,
    ],
  }),
  showError: (title, message) => ({
    args: ["--error", "--no-markup", `--title=${title}`, `--text=${message}`],
  }),
};
