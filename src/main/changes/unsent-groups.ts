/*
 * Makes the diffs of a draft straight from its changes, without asking a service to work them out.
 * Pages come from one snapshot and records are read one by one; what is there becomes before, and
 * the same with the drafted values laid over it becomes after. Unlike in a full preparation, no
 * change sees what an earlier one would do, and each gets a diff of its own, named by the change
 * and not by its page or record.
 */
import { nextSibling } from "@main/content/store/change-runs";
import type {
  ChangeDiff,
  ChangeGroup,
  ChangeGroupInput,
  PageChange,
  RecordChange,
} from "@shared/changes/change-proposals";
import { linkedTitle, readablePageTitle } from "@shared/content/readable-title";
import type { ContentPage } from "@shared/content/types";
import type { ZolModel } from "@shared/records/zol-model";
import { fieldLabels, pageValues, recordValues } from "./change-diffs";
import { insist } from "./change-error";
import type { ChangeScope, ChangeServices } from "./change-scope";

/** Sets what was drafted beside what is there now, for which services are only read. */
export async function unsentGroups(
  services: ChangeServices,
  scope: ChangeScope,
  model: ZolModel | null,
  inputs: ChangeGroupInput[],
): Promise<ChangeGroup[]> {
  const { pages } = await scope.during(scope.store.snapshot());
  const groups: ChangeGroup[] = [];
  for (const input of inputs) {
    const diffs: ChangeDiff[] = [];
    for (const change of input.changes) {
      diffs.push(
        change.kind === "page"
          ? draftedPage(pages, change)
          : await draftedRecord(services, scope, model, change),
      );
    }
    groups.push({ ...input, status: "drafted", diffs });
  }
  return groups;
}

async function draftedRecord(
  { records }: ChangeServices,
  scope: ChangeScope,
  model: ZolModel | null,
  change: RecordChange,
): Promise<ChangeDiff> {
  const { id, action, values, links } = change;
  const isNew = action === "create";
  const record = isNew
    ? null
    : (await scope.during(records.record(scope.workspaceId, change.reference))).record;
  // Without an expectedRevision any revision will do; with one, the record has to be at just that.
  insist(!record || (change.expectedRevision ?? record.revision) === record.revision, "conflict");
  const entity = isNew ? change.entity : change.reference.entity;
  const before = record && recordValues(record);
  return {
    id: `record:${id}`,
    kind: "record",
    label:
      (record && linkedTitle(record)) ?? model?.entities.find(({ key }) => key === entity)?.label ?? entity,
    labels: model ? fieldLabels(model, entity) : {},
    before,
    after: {
      ...before,
      ...values,
      ...links,
      ...((action === "archive" || action === "restore") && { archived: action === "archive" }),
    },
  };
}

function draftedPage(pages: ContentPage[], change: PageChange): ChangeDiff {
  const { id, action, title, body, document, reference, recordFrom } = change;
  // Null stands for a page yet to be made, undefined for one that isn't there.
  const page = action === "create" ? null : pages.find((each) => each.id === change.pageId);
  insist(page !== undefined, "missing");
  // An earlier change of the group may have made the next revision.
  insist(!page || (change.expectedRevision ?? page.revision) >= page.revision, "conflict");
  const before = page && pageValues(page, nextSibling(pages, page));
  const { parentId, beforeId } = change;
  // Bound to a record of the same group, the page shows the id of the change that creates it, as
  // the record has no reference yet.
  const drafted = {
    title,
    body,
    document,
    parentId,
    nextPageId: beforeId,
    recordBinding: recordFrom ?? reference,
  };
  // Null counts as given: a parentId of null replaces the parent in before, while an undefined
  // title leaves the old one standing.
  const isGiven = ([, value]: [string, unknown]) => value !== undefined;
  return {
    id: `page:${id}`,
    kind: "page",
    label: title ?? (page ? readablePageTitle(page) : ""),
    before,
    after: {
      ...before,
      ...Object.fromEntries(Object.entries(drafted).filter(isGiven)),
      ...((action === "trash" || action === "restore") && { trashed: action === "trash" }),
    },
  };
}
