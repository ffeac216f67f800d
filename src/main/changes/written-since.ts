import { randomUUID } from "node:crypto";
import { sha256 } from "@main/util/digest";
import type {
  ChangeGroup,
  ChangeGroupInput,
  PageChange,
  ProposedChange,
  RecordChange,
} from "@shared/changes/change-proposals";
import type { PageDocument } from "@shared/content/page-document";
import type { ContentPage } from "@shared/content/types";
import type { ZolModel } from "@shared/records/zol-model";
import { canonicalChange } from "@shared/util/canonical";
import { isString } from "@shared/util/guards";
import { joinedField, withOthers } from "./joining/joined-field";
import { joinedText } from "./joining/joined-text";
import { BELOW_HEADINGS, mergedPieces } from "./joining/merged-pieces";
import { isSame, mergedValue } from "./joining/merged-value";
import { withSections } from "./joining/sections";

type Values = Record<string, unknown>;

/**
 * The group's changes once more, with what was written since they were first drafted: a draft holds whole texts, and would
 * take that out. Both groups tell what was there when they were prepared.
 */
export function withWrittenSince(
  { id, title, dependsOn, changes, diffs }: ChangeGroup,
  drafted: ChangeGroup,
  model: ZolModel | null,
): ChangeGroupInput {
  const merged = changes.map((change) => {
    if (change.action !== "update") return change;
    const [old, newer] = [beforeOf(drafted.diffs, change), beforeOf(diffs, change)];
    if (!old || !newer) return change;
    return change.kind === "page"
      ? onNewerPage(change, old, newer)
      : onNewerRecord(change, old, newer, model);
  });
  return { id, title, dependsOn, changes: merged };
}

/** Before a service has worked them out, the diffs are named by their changes. */
function beforeOf(diffs: ChangeGroup["diffs"], change: ProposedChange): Values | null | undefined {
  const target = change.kind === "page" ? change.pageId : sha256(canonicalChange(change.reference));
  const named = (name?: string) => diffs.find(({ id }) => id === `${change.kind}:${name}`);
  return (named(target) ?? named(change.id))?.before;
}

function onNewerPage(change: PageChange, old: Values, newer: Values): PageChange {
  const { title, body, document } = change;
  const [before, now] = [old as unknown as ContentPage, newer as unknown as ContentPage];
  const next = { ...change };
  if (title !== undefined) next.title = mergedValue(before.title, title, now.title, () => title);
  if (isSame([before.body, before.document], [now.body, now.document])) return next;

  if (body !== undefined) {
    next.body = mergedValue(before.body, body, now.body, () => joinedText(before.body, body, now.body));
  }
  if (document && before.document && now.document) {
    next.document = mergedDocument(before.document, document, now.document);
  } else if (body !== undefined) {
    // Only the text has the changes of both.
    delete next.document;
  }
  return next;
}

/** Of a block that stands there twice, the second one gets ids of its own. */
function mergedDocument(old: PageDocument, own: PageDocument, newer: PageDocument): PageDocument {
  const blocksOf = (document: PageDocument) =>
    document.map((block) => {
      const isTitle = block.type === "heading";
      const depth = isTitle ? (block.props.level ?? 1) : BELOW_HEADINGS;
      const text = canonicalChange(block);
      return { text, key: text, words: block.id, kind: block.type, isTitle, depth };
    });
  const texts = withSections(blocksOf(old), blocksOf(own), blocksOf(newer));
  const blocks = mergedPieces(...texts, (_, mine, other) => [other, mine]);
  const ids = new Set<unknown>();
  return JSON.parse(`[${blocks.map(({ text }) => text)}]`, (key, value) => {
    if (key !== "id") return value;
    const id = ids.has(value) ? randomUUID() : value;
    ids.add(id);
    return id;
  });
}

function onNewerRecord(
  change: Exclude<RecordChange, { action: "create" }>,
  old: Values,
  newer: Values,
  model: ZolModel | null,
): RecordChange {
  const fields = model?.entities.find(({ key }) => key === change.reference.entity)?.fields ?? {};
  const values = Object.entries(change.values ?? {}).map(([key, own]) => {
    const [before, now] = [old[key] ?? null, newer[key] ?? null];
    const isLong = fields[key]?.type === "textarea";
    return [key, mergedValue<unknown>(before, own, now, () => joinedValue(before, own, now, isLong))];
  });
  return { ...change, ...(change.values && { values: Object.fromEntries(values) }) };
}

/** Only texts can have the changes of both, and a short one that was empty has room for one thing. */
function joinedValue(old: unknown, own: unknown, newer: unknown, isLong: boolean): unknown {
  if (!isString(own) || !isString(newer)) return own;
  if (isString(old) && old) return joinedField([old, own, newer], isLong);
  return isLong ? withOthers(newer, own) : own;
}
