/*
 * Answers the dialog calls with pages in a browser window. Each dialog gives showDialog a step
 * that turns the query of a request into the next page or the final answer. The steps keep nothing
 * between requests: folder, name and choice all travel in the query. The first request has an
 * empty query and therefore starts from the options.
 */
import { homedir } from "node:os";
import { basename, dirname, resolve } from "node:path";
import { ORU_DESKTOP_PRODUCT_NAME } from "@shared/app/product-name";
import { t } from "@shared/i18n/translate";
import type { Dialogs, OpenDialogOptions, SaveDialogOptions } from "../desktop-types";
import { showDialog } from "./dialog-window";
import { kindOf, listFolder } from "./listing";
import { browserPage, questionPage } from "./pages";

const PICKER_SIZE = { width: 640, height: 560 };
const QUESTION_SIZE = { width: 480, height: 230 };
const ERROR_SIZE = { width: 560, height: 320 };
/**
 * Folder has no input, so its pages list no files at all.
 */
const FILE_INPUTS = { folder: undefined, file: "radio", either: "radio", files: "checkbox" } as const;

/**
 * Resolves against home: ~/Music becomes ./Music and lands there, an absolute path stays as it is,
 * and an empty one is home itself. A name such as ~music is left alone.
 */
const fromHome = (path = "") => resolve(homedir(), path.replace(/^~(?=\/|$)/, "."));

async function openStep({ kind, defaultPath, filters }: OpenDialogOptions, query: URLSearchParams) {
  const typed = query.get("folder");
  const location = fromHome(typed ?? defaultPath);
  const found = await kindOf(location);
  if (kind === "folder") {
    if (query.has("choose") && found === "folder") return [location];
  } else {
    // Only a typed path may answer at once. A default path that names a file just opens the folder
    // around it.
    if (typed && found === "file") return [location];
    if (query.has("file")) return query.getAll("file").map((name) => resolve(location, name));
  }
  const listing = await listFolder(found === "file" ? dirname(location) : location, filters);
  return browserPage({ listing, fileInput: FILE_INPUTS[kind] });
}

async function saveStep({ defaultPath }: SaveDialogOptions, query: URLSearchParams) {
  // Without a default path dirname gives ".", which is home, and the name is empty.
  const folder = fromHome(query.get("folder") ?? dirname(defaultPath ?? ""));
  const name = query.get("name") ?? basename(defaultPath ?? "");
  // The name may itself be a path: sub/a.txt goes below the folder, and an absolute one replaces
  // it.
  const path = resolve(folder, name);
  // Comes from the question below, whose kept folder and name lead to the same path again.
  if (query.has("confirm")) return path;
  if (query.has("choose") && (await kindOf(dirname(path))) === "folder") {
    const existing = await kindOf(path);
    if (!existing) return path;
    // The name of a folder opens that folder, with the name field emptied.
    if (existing === "folder") return browserPage({ listing: await listFolder(path), fileName: "" });
    const question = t("app.picker.replaceQuestion", { name });
    // Declining sends folder and name without "confirm" or "choose", which leads back to the
    // browser page with both filled in.
    return questionPage(question, t("common.cancel"), t("app.picker.replace"), { folder, name });
  }
  return browserPage({ listing: await listFolder(folder), fileName: name });
}

/** Our own dialogs, for machines without a dialog program. */
export const pickerDialogs: Dialogs = {
  open: (options) =>
    showDialog<string[]>({
      title:
        options.title ?? t(options.kind === "folder" ? "app.picker.chooseFolder" : "app.picker.chooseFile"),
      size: PICKER_SIZE,
      cancelled: [],
      step: (query) => openStep(options, query),
    }),
  save: (options) =>
    showDialog<string | null>({
      title: options.title ?? t("common.save"),
      size: PICKER_SIZE,
      cancelled: null,
      step: (query) => saveStep(options, query),
    }),
  confirmWarning: ({ title = ORU_DESKTOP_PRODUCT_NAME, message, cancelLabel, confirmLabel }) =>
    showDialog<boolean>({
      title,
      size: QUESTION_SIZE,
      cancelled: false,
      // Either button adds its name to the query, so only the first request is empty and gets the
      // question.
      step: (query) =>
        query.size > 0 ? query.has("confirm") : questionPage(message, cancelLabel, confirmLabel),
    }),
  showError: (title, message) =>
    showDialog<undefined>({
      title,
      size: ERROR_SIZE,
      cancelled: undefined,
      // Undefined is an answer here, not a missing page, and closes the dialog.
      step: (query) => (query.size > 0 ? undefined : questionPage(message, t("common.close"))),
    }),
};
