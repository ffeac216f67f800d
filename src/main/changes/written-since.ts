/*
 * Merges a drafted group with what was written to the same pages and records since. For an update
 * it takes three states: before from the old draft's diffs, the drafted value, and before from the
 * diffs just prepared. Titles and record values go through mergedValue and page texts through
 * joinPage; the outcome is plain input that has to be prepared again. Changes with other actions
 * pass through as they are.
 */
import { sha256 } from "@main/util/digest";
import type {
  ChangeGroup,
  ChangeGroupInput,
  PageChange,
  ProposedChange,
  RecordChange,
} from "@shared/changes/change-proposals";
import type { ContentPage } from "@shared/content/types";
import type { ZolModel } from "@shared/records/zol-model";
import { canonicalChange } from "@shared/util/canonical";
import { isString } from "@shared/util/guards";
import { joinedField, withOthers } from "./joining/joined-field";
import { isSame, mergedValue } from "./joining/merged-value";
import { joinPage } from "./page-text";

type Values = Record<string, unknown>;

/**
 * The group's changes once more, with what was written since they were first drafted: a draft holds whole texts, and would
 * take that out. Both groups tell what was there when they were prepared.
 */
export async function withWrittenSince(
  { id, title, dependsOn, changes, diffs, pages }: ChangeGroup,
  drafted: ChangeGroup,
  model: ZolModel | null,
): Promise<ChangeGroupInput> {
  const merged = changes.map((change) => {
    if (change.action !== "update") return change;
    const [old, newer] = [beforeOf(drafted.diffs, change), beforeOf(diffs, change)];
    // A diff that is missing or has nothing before gives no ground to merge on.
    if (!old || !newer) return change;
    if (change.kind === "record") return onNewerRecord(change, old, newer, model);
    const page = pages?.effects.find(({ after }) => after.id === change.pageId);
    return onNewerPage(change, old, newer, page?.after.source);
  });
  return { id, title, dependsOn, changes: await Promise.all(merged) };
}

/** Before a service has worked them out, the diffs are named by their changes. */
function beforeOf(diffs: ChangeGroup["diffs"], change: ProposedChange): Values | null | undefined {
  const target = change.kind === "page" ? change.pageId : sha256(canonicalChange(change.reference));
  const named = (name?: string) => diffs.find(({ id }) => id === `${change.kind}:${name}`);
  // The page id or hashed reference is tried first; the change's own id finds the diffs that
  // unsentGroups made.
  return (named(target) ?? named(change.id))?.before;
}

async function onNewerPage(
  change: PageChange,
  old: Values,
  newer: Values,
  source: ContentPage["source"] = null,
): Promise<PageChange> {
  const { document, ...next } = change;
  const { title, body } = change;
  const [before, now] = [old, newer].map((values) => values as unknown as ContentPage);
  if (!before || !now) return change;
  if (title !== undefined) next.title = mergedValue(before.title, title, now.title, () => title);
  const isWritten = body !== undefined || document !== undefined;
  // Only the title may differ here. Spreading change puts back the document taken out above.
  if (!isWritten || isSame([before.body, before.document], [now.body, now.document]))
    return { ...change, ...next };
  // The half that wasn't drafted is filled in: the old body beside a document alone, null beside a
  // body alone.
  const own = { body: body ?? before.body, document: document ?? null };
  return { ...next, ...(await joinPage({ old: before, own, newer: now, source })) };
}

function onNewerRecord(
  change: Exclude<RecordChange, { action: "create" }>,
  old: Values,
  newer: Values,
  model: ZolModel | null,
): RecordChange {
  const fields = model?.entities.find(({ key }) => key === change.reference.entity)?.fields ?? {};
  const values = Object.entries(change.values ?? {}).map(([key, own]) => {
    // A field missing on one side and null on the other counts as equal.
    const [before, now] = [old[key] ?? null, newer[key] ?? null];
    const isLong = fields[key]?.type === "textarea";
    return [key, mergedValue<unknown>(before, own, now, () => joinedValue(before, own, now, isLong))];
  });
  return { ...change, ...(change.values && { values: Object.fromEntries(values) }) };
}

/** Only texts can have the changes of both, and a short one that was empty has room for one thing. */
function joinedValue(old: unknown, own: unknown, newer: unknown, isLong: boolean): unknown {
  if (!isString(own) || !isString(newer)) return own;
  // Past this line both wrote where no text was: if own is "red" and newer is "blue", a textarea
  // hands both to withOthers, and a short field keeps "red".
  if (isString(old) && old.trim()) return joinedField([old, own, newer], isLong);
  return isLong ? withOthers(newer, own) : own;
}
