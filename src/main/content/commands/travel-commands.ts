/*
 * Builds and reshapes the pages of a travel workspace. Each command checks the tree, gets a list
 * of pages or page changes from a builder or plan, checks the page limit for the whole list, and
 * then applies it one by one. Templates and notebooks leave a receipt so that a repeat does
 * nothing, while preparing operational pages relies on the revisions that the caller expects.
 */
import { randomUUID } from "node:crypto";
import { refuseUnless } from "@main/content/content-error";
import { operationalPagePlan } from "@main/content/plans/operational-page-plan";
import type { PageChange } from "@main/content/plans/page-change";
import { storeId } from "@main/content/plans/page-plan";
import { tripNotebookPlan } from "@main/content/plans/trip-notebook-plan";
import type { CommandOf } from "@shared/content/content-command";
import { buildTravelPages } from "@shared/content/travel-pages";
import { travelParentRole, travelRole, travelRoot } from "@shared/content/travel-templates";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import { t } from "@shared/i18n/translate";
import { applyPageChange, type Edit, refuseTooManyPages } from "./edit";
import { completeOperation, isRepeated } from "./operations";
import { isCurrent } from "./page-commands";

export function applyTravelTemplate(edit: Edit, command: CommandOf<"apply-travel-template">): void {
  const { store, state } = edit;
  const { pages } = state;
  const { template, parentId, clientId } = command;
  // Named after the id in the command, with the whole command as input, so the same id with
  // another template or parent is refused.
  const operation = { name: `travel-${command.id}`, input: JSON.stringify(command) };
  // Before the checks on the tree, since the pages from the first call would make a repeated
  // workspace or trip part look like a duplicate.
  if (isRepeated(store, operation)) return;

  // A null id matches no page, so a template at the top level simply has no parent.
  const livePage = (id: string | null) => pages.find((page) => page.id === id && !page.trashRootId);
  const parent = livePage(parentId);
  const parentRole = travelParentRole(template);
  const root = parent && travelRoot(pages, parent.id);
  // A template that needs a parent gets one only if it is live, has the required role and belongs
  // to a travel root. Other templates pass here with any parent.
  refuseUnless(!parentRole || (parent && travelRole(parent) === parentRole && root), "invalid");
  // One workspace to a store, and one page of each kind to a trip; those in the trash may come back.
  if (template === "workspace") {
    refuseUnless(parentId === null && pages.every((page) => travelRole(page) !== "workspace"), "conflict");
  } else if (parentRole === "trip") {
    // Looks only below the same parent, so two trips may each have a page of this kind.
    refuseUnless(
      pages.every((page) => page.parentId !== parentId || travelRole(page) !== template),
      "conflict",
    );
  }
  const client = clientId === null ? undefined : livePage(clientId);
  // Only a trip may name a client, which must be live, have the client role and share the root of
  // the new trip's parent. An id that points into the trash leaves `client` undefined and is
  // refused.
  refuseUnless(
    clientId === null ||
      (template === "trip" &&
        client &&
        travelRole(client) === "client" &&
        travelRoot(pages, client.id) === root),
    "invalid",
  );

  const added = buildTravelPages(command, storeId(state), store.now(), t, client);
  // Counts all new pages at once, before the first is added.
  refuseTooManyPages(state, added.length);
  for (const page of added) applyPageChange(edit, { before: null, after: page });
  completeOperation(store, operation, command.id);
}

export function prepareOperationalPages(edit: Edit, command: CommandOf<"prepare-operational-pages">): void {
  const { store, state } = edit;
  const trip = tripPage(state, command.id);
  refuseUnless(trip.revision === command.expectedRevision, "conflict");
  const plan = operationalPagePlan(state, trip, store.now());
  const expected = new Map(command.expectedPages.map(({ id, revision }) => [id, revision]));
  // New pages need no agreement. An existing page must have a ready file, be unprotected and stand
  // at the revision the caller listed. A page at revision 4 that was listed with 3 is refused, and
  // so is one not listed at all, because the lookup gives undefined.
  const isAgreed = ({ before }: PageChange) =>
    !before ||
    (before.fileState === "ready" &&
      !command.protectedPageIds.includes(before.id) &&
      expected.get(before.id) === before.revision);
  // One page without agreement refuses the whole plan, so a trip is not reshaped in part.
  refuseUnless(plan.every(isAgreed), "conflict");
  // Must precede `applyPlan`, which changes the state that is to be kept. An empty plan leaves no
  // row.
  if (plan.length > 0) keepStateBefore(edit, plan);
  applyPlan(edit, plan);
}

export function prepareTripNotebook(edit: Edit, command: CommandOf<"prepare-trip-notebook">): void {
  const { store, state } = edit;
  const trip = tripPage(state, command.id);
  const name = `trip-notebook-v1-${trip.id}`;
  // Once for each trip, whatever the rest of the command says.
  const operation = { name, input: name };
  if (isRepeated(store, operation)) return;
  // Checked only after the receipt, so a repeat that carries an outdated revision returns quietly
  // instead of meeting a conflict.
  refuseUnless(isCurrent(trip, command), "conflict");
  // Protected pages are passed to the plan here, whereas `prepareOperationalPages` refuses a plan
  // that touches them.
  applyPlan(edit, tripNotebookPlan(state, trip, store.now(), command.protectedPageIds));
  completeOperation(store, operation, trip.id);
}

/**
 * Accepts only a live page whose record is a trip; an unknown id gives the same refusal as a page
 * of another kind.
 */
function tripPage({ pages }: ContentSnapshot, id: string): ContentPage {
  const page = pages.find((entry) => entry.id === id);
  refuseUnless(page && !page.trashRootId && page.recordBinding?.entity === "trip", "invalid");
  return page;
}

function applyPlan(edit: Edit, plan: PageChange[]): void {
  // Only additions count against the limit: a plan with two new and three changed pages asks for
  // room for two.
  refuseTooManyPages(edit.state, plan.filter(({ before }) => !before).length);
  for (const change of plan) applyPageChange(edit, change);
}

/** Kept for a person who has to look into a reshaping; nothing reads it. */
function keepStateBefore({ store, state }: Edit, plan: PageChange[]): void {
  store.db?.exec(
    `CREATE TABLE IF NOT EXISTS operational_page_upgrades
     (id TEXT PRIMARY KEY, at INTEGER NOT NULL, before_state TEXT NOT NULL, mapping TEXT NOT NULL)`,
  );
  // Holds the entire state and the plan as JSON, one row for each reshaping. Without a database
  // nothing is kept and the command goes on.
  store.db
    ?.prepare("INSERT INTO operational_page_upgrades VALUES (?, ?, ?, ?)")
    .run(randomUUID(), store.now(), JSON.stringify(state), JSON.stringify(plan));
}
