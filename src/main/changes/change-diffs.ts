import { sha256 } from "@main/util/digest";
import type { ChangeDiff } from "@shared/changes/change-proposals";
import { linkedTitle, readablePageTitle } from "@shared/content/readable-title";
import type { ContentPage, PageEffect } from "@shared/content/types";
import type { ZolModel } from "@shared/records/zol-model";
import type { RecordChangeSet, ZolRecord } from "@shared/records/zol-record";
import { canonicalChange } from "@shared/util/canonical";

export type RecordEffect = RecordChangeSet["effects"][number];

export function fieldLabels({ entities }: ZolModel, entity: string): Record<string, string> {
  const fields = entities.find(({ key }) => key === entity)?.fields ?? {};
  return Object.fromEntries(Object.entries(fields).map(([key, { label }]) => [key, label]));
}

export function recordDiff({ before, after }: RecordEffect, model: ZolModel): ChangeDiff {
  return {
    id: `record:${sha256(canonicalChange(after.reference))}`,
    kind: "record",
    label: linkedTitle(after),
    labels: fieldLabels(model, after.reference.entity),
    before: before ? recordValues(before) : null,
    after: recordValues(after),
  };
}

export function recordValues({ values, references, archived }: ZolRecord): Record<string, unknown> {
  const named = Object.entries(references).map(([key, { title, reference }]) => [
    key,
    { title, recordId: reference.recordId },
  ]);
  return { ...values, ...Object.fromEntries(named), archived: Boolean(archived) };
}

export function pageDiff({ before, after, beforeNextId, afterNextId }: PageEffect): ChangeDiff {
  return {
    id: `page:${after.id}`,
    kind: "page",
    label: readablePageTitle(after),
    before: before && pageValues(before, beforeNextId),
    after: pageValues(after, afterNextId),
  };
}

export function pageValues(page: ContentPage, nextPageId: string | null): Record<string, unknown> {
  const { title, body, document, parentId, recordBinding = null, trashRootId } = page;
  return { title, body, document, parentId, recordBinding, trashed: trashRootId !== null, nextPageId };
}
