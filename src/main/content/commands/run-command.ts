/*
 * Takes a command of unknown shape, validates it, and sends it down one of four ways: initialize,
 * refresh, reconcile or edit. An edit runs inside the callback of `publish`, where `applyCommand`
 * picks the handler, and the handlers share one `Edit` that holds the state and two lists of
 * changes. Those lists then decide which plain files are written, which old ones are removed and
 * which ids `tick` is told about.
 */
import { refuseUnless } from "@main/content/content-error";
import type { PageChange } from "@main/content/plans/page-change";
import { initialize } from "@main/content/store/initialize";
import { reconcile, scan } from "@main/content/store/outside-edits";
import { pageFile } from "@main/content/store/page-files";
import { publish } from "@main/content/store/publish";
import { readState, snapshotOf } from "@main/content/store/state";
import type { StoreContext } from "@main/content/store/store-context";
import { tick } from "@main/content/store/tick";
import { validContentCommand } from "@shared/content/content-command";
import type { ContentSnapshot } from "@shared/content/types";
import { saveBooking } from "./booking-commands";
import type { Edit, EditCommand, FileChange } from "./edit";
import { placeFile, removeOldFile, renameFile, trashFile } from "./file-commands";
import { bindRecord, createPage, type ImportedTimes, savePage, setPageViews } from "./page-commands";
import { movePage, restorePage, trashPage } from "./page-tree-commands";
import { applyTravelTemplate, prepareOperationalPages, prepareTripNotebook } from "./travel-commands";
import { saveView } from "./view-commands";
import { refreshWidget, setWidget } from "./widget";

/** The one way to change a store's content: checks a command, carries it out whole or not at all, and answers the new state. */
export function runCommand(
  store: StoreContext,
  command: unknown,
  importedTimes?: ImportedTimes,
): ContentSnapshot {
  // Also narrows the type: below this line the command is one of the known kinds.
  refuseUnless(validContentCommand(command), "invalid");
  // Stands before the check for an initialized store, which would otherwise refuse the very
  // command that sets one up.
  if (command.type === "initialize") {
    initialize(store, command.starter);
    return snapshotOf(store);
  }
  refuseUnless(readState(store).initialized, "missing");
  if (command.type === "refresh") refreshWidget(store);
  else if (command.type === "reconcile") reconcile(store, command);
  else editContent(store, command, importedTimes);
  return snapshotOf(store);
}

function editContent(store: StoreContext, command: EditCommand, importedTimes?: ImportedTimes): void {
  // What was edited outside the application is known before the command is judged.
  if (!store.proposalBatch) scan(store);
  // Created outside the callback because they are filled while the command runs and read again
  // once `publish` has returned.
  const pages: PageChange[] = [];
  const files: FileChange[] = [];
  const placed = publish(store, command.type, (state) => {
    applyCommand({ store, state, pages, files }, command, importedTimes);
    // During a proposal batch the state changes but no file is named for writing. The scan above
    // is left out under the same condition.
    if (store.proposalBatch) return [];
    // A file change that keeps its path needs no new file. Renaming `a.md` to `b.md` asks for
    // `b.md` to be written with the item's bytes.
    const moved = files.filter(({ before, after }) => before.path !== after.path);
    return [
      ...pages.map(({ before, after }) => pageFile(store, before, after)),
      ...moved.map(({ after, bytes }) => ({ path: after.path, bytes, expected: null })),
    ];
  });
  // The old file goes only if `publish` reports the new path among its results. If `b.md` isn't
  // reported, `a.md` stays, so the content keeps a plain file.
  for (const { before, after } of files) if (placed.includes(after.path)) removeOldFile(store, before);
  // All others were looked at a moment ago.
  tick(store, new Set([...pages, ...files].map(({ after }) => after.id)));
}

/**
 * Runs exactly one handler on the shared `Edit`. Handlers report through its lists and state, or
 * by throwing; what they return is not used.
 */
function applyCommand(edit: Edit, command: EditCommand, importedTimes?: ImportedTimes) {
  switch (command.type) {
    case "create-page":
      // The only command that gets the imported times; with any other they have no effect.
      return createPage(edit, command, importedTimes);
    case "save-page":
      return savePage(edit, command);
    case "move-page":
      return movePage(edit, command);
    case "trash-page":
      return trashPage(edit, command);
    case "restore-page":
      return restorePage(edit, command);
    case "bind-record":
      return bindRecord(edit, command);
    case "set-page-views":
      return setPageViews(edit, command);
    case "save-view":
      return saveView(edit, command);
    case "apply-travel-template":
      return applyTravelTemplate(edit, command);
    case "prepare-operational-pages":
      return prepareOperationalPages(edit, command);
    case "prepare-trip-notebook":
      return prepareTripNotebook(edit, command);
    case "save-booking":
      return saveBooking(edit, command);
    case "widget":
      return setWidget(edit, command);
    case "trash-file":
    case "restore-file":
      return trashFile(edit, command);
    case "rename-file":
      return renameFile(edit, command);
    case "place":
      return placeFile(edit, command);
    default:
      // Fails type checking as soon as a command kind is added to `EditCommand` without a case
      // here.
      return command satisfies never;
  }
}
