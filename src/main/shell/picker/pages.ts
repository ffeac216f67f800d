/** Plain forms. Every step is a request whose query says what the user did. */
import { dirname, join } from "node:path";
import { Html, html } from "@main/util/html";
import { i18n, t } from "@shared/i18n/translate";
import type { Listing } from "./listing";
import styles from "./picker.css?raw";

/**
 * Runs in every dialog page. It works by the names and classes in the markup below: forms[0] must
 * stay the form with the location field, and .primary the main button. The class in
 * .field[name=name] matters, since the location form has a hidden input of the same name. A
 * click's detail is its count, so a press of 2 with no first press on this page is swallowed.
 */
const SCRIPT = `
  // The second half of a double click that led here was meant for the page before.
  let wasPressed = false;
  for (const type of ["mousedown", "click", "dblclick"]) addEventListener(type, (event) => {
    if (event.detail < 2) wasPressed = true;
    if (wasPressed) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  }, true);
  addEventListener("keydown", (event) => { if (event.key === "Escape") location.search = "cancel"; });
  addEventListener("contextmenu", (event) => event.preventDefault());
  // What was typed goes along: the name to another folder, the location to the main button.
  addEventListener("click", (event) => {
    const link = event.target.closest("a");
    const name = document.querySelector(".field[name=name]");
    if (link && name) link.search += "&name=" + encodeURIComponent(name.value);
  });
  addEventListener("submit", () => {
    for (const field of document.getElementsByName("folder")) field.value = document.forms[0].folder.value;
  });
  addEventListener("dblclick", (event) => {
    const choice = event.target.closest("label")?.control;
    if (!choice) return;
    choice.checked = true;
    document.querySelector(".primary").click();
  });`;

const FOLDER_ICON =
  "M20 20a2 2 0 0 0 2-2V8a2 2 0 0 0-2-2h-7.9a2 2 0 0 1-1.69-.9L9.6 3.9A2 2 0 0 0 7.93 3H4a2 2 0 0 0-2 2v13a2 2 0 0 0 2 2Z";
const UP_ICON = "m5 12 7-7 7 7M12 19V5";

export function documentOf(title: string, body: Html): string {
  // Styles and script are wrapped in Html to go in unescaped, since escaping would break their
  // quotes and angle brackets. The title is plain text and gets escaped.
  return html`<!doctype html><html lang="${i18n.language}"><meta charset="utf-8"><title>${title}</title>
    <style>${new Html(styles)}</style><script>${new Html(SCRIPT)}</script>
    <body><h1>${title}</h1>${body}`.text;
}

/** `kept` travels along with the answer. */
export function questionPage(
  message: string,
  cancelLabel: string,
  confirmLabel?: string,
  kept: Record<string, string> = {},
): Html {
  const fields = Object.entries(kept).map(
    ([name, value]) => html`<input type="hidden" name="${name}" value="${value}">`,
  );
  // Only the pressed button's name reaches the query, beside the kept fields. The declining button
  // comes first and has the focus, so Enter does not confirm by accident. Without a confirm label
  // the content is false and no second button appears.
  return html`<main class="message">${message}</main>
    <form>${fields}<footer>
      <button name="decline" autofocus>${cancelLabel}</button>
      ${confirmLabel !== undefined && html`<button name="confirm" class="danger">${confirmLabel}</button>`}
    </footer></form>`;
}

interface Browsing {
  listing: Listing;
  /** How files are ticked; none are shown without it. */
  fileInput?: "radio" | "checkbox";
  /** For saving: the name in the field. */
  fileName?: string;
}

/**
 * Lays out two forms. Enter in the location field submits the first, which has no "choose" and so
 * only leads to that folder. The second carries the current folder, the ticked files or the file
 * name, and "choose" from the main button.
 */
export function browserPage({ listing, fileInput, fileName }: Browsing): Html {
  const { folder, folders, files, isReadable } = listing;
  // The path is encoded for the query, so a folder named a&b travels as a%26b and does not start
  // another parameter.
  const link = (path: string, label: string, icon: string) =>
    html`<a class="row" href="?folder=${encodeURIComponent(path)}" title="${label}">
      <svg viewBox="0 0 24 24" fill="none" stroke="currentColor" stroke-width="1.75" stroke-linecap="round" stroke-linejoin="round"><path d="${icon}"/></svg>
      <span>${label}</span></a>`;
  // Only the bare name is sent; the step that reads the query resolves it against the folder sent
  // along.
  const choice = (name: string) =>
    html`<label class="row" title="${name}"><input type="${fileInput ?? ""}" name="file" value="${name}"><span>${name}</span></label>`;

  const rows = [
    ...folders.map((name) => link(join(folder, name), name, FOLDER_ICON)),
    ...(fileInput ? files.map(choice) : []),
  ];
  // An empty name still means saving, so this must compare with undefined and not test for truth.
  const isSaving = fileName !== undefined;
  // Without files to tick it is the folder itself that is chosen, and that may well be empty.
  const lacksFiles = fileInput !== undefined && rows.length === 0;
  // An unreadable folder is reported in every mode, an empty one only when files were to be
  // ticked. Otherwise this is false and no note is drawn.
  const note = isReadable ? lacksFiles && "app.picker.empty" : "app.picker.unreadable";
  // The root is its own parent and gets no link upwards. Cancel is a plain button, so Enter in the
  // name field presses the main one.
  return html`<form>
      <input class="field" name="folder" value="${folder}" aria-label="${t("app.picker.location")}" spellcheck="false">
      <input type="hidden" name="name" value="${fileName ?? ""}">
    </form>
    <form><input type="hidden" name="folder" value="${folder}">
      <main>
        ${dirname(folder) !== folder && link(dirname(folder), t("app.picker.parentFolder"), UP_ICON)}${rows}
        ${note && html`<p class="note">${t(note)}</p>`}
      </main>
      ${isSaving && html`<input class="field" name="name" value="${fileName}" aria-label="${t("app.picker.fileName")}" required autofocus>`}
      <footer>
        <button type="button" onclick="location.search = 'cancel'">${t("common.cancel")}</button>
        <button name="choose" class="primary">${t(isSaving ? "common.save" : "app.picker.choose")}</button>
      </footer>
    </form>`;
}
