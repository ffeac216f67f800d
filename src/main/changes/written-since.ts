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
import { isOnlyAdded, mergedPieces } from "./joining/merged-pieces";
import { joinedPieces, piecesOf } from "./joining/text-pieces";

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

const isSame = (one: unknown, other: unknown) => canonicalChange([one]) === canonicalChange([other]);

/** What only one has changed is as that one left it. */
function merged<Value>(old: Value, own: Value, newer: Value, mergeBoth: () => Value): Value {
  if (isSame(own, old)) return newer;
  return isSame(newer, old) || isSame(newer, own) ? own : mergeBoth();
}

/** Known by nothing but itself. */
const asPieces = (texts: string[]) => texts.map((text) => ({ text, key: text }));

/** Each with the sign before it. Within one, no sense could be made of the words of two. */
const clausesOf = (text: string) =>
  asPieces(text.replaceAll("\r\n", "\n").split(/(?=[,;!?，；、。！？\n]|\.(?:\s|$))/));

/** Each with the blanks before it. */
const sentencesOf = (text: string) =>
  text
    .replaceAll("\r\n", "\n")
    .split(/(?<=\S)(?=\s*\n)|(?<=[.!?]["”’»)]?)(?=\s)|(?<=[。！？])/)
    .map((sentence) => ({ text: sentence, key: sentence.trim().replace(/\.$/, "") }));

function onNewerPage(change: PageChange, old: Values, newer: Values): PageChange {
  const { title, body, document } = change;
  const [before, now] = [old as unknown as ContentPage, newer as unknown as ContentPage];
  const next = { ...change };
  if (title !== undefined) next.title = merged(before.title, title, now.title, () => title);
  if (isSame([before.body, before.document], [now.body, now.document])) return next;

  if (body !== undefined) {
    next.body = merged(before.body, body, now.body, () => {
      const pieces = mergedPieces(piecesOf(before.body), piecesOf(body), piecesOf(now.body));
      return joinedPieces(pieces) + (/\n+$/.exec(now.body)?.[0] ?? "");
    });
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
  const blocksOf = (document: PageDocument) => asPieces(document.map(canonicalChange));
  const blocks = mergedPieces(blocksOf(old), blocksOf(own), blocksOf(newer));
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
    return [key, merged<unknown>(before, own, now, () => withAdditions(before, own, now, isLong))];
  });
  return { ...change, ...(change.values && { values: Object.fromEntries(values) }) };
}

/**
 * Where one has only added to a text, both can have their way, and in a long one so can who has changed a sentence. What
 * both have written anew is as it was drafted.
 */
function withAdditions(old: unknown, own: unknown, newer: unknown, isLong: boolean): unknown {
  if (!isString(own) || !isString(newer)) return own;
  if (!isString(old) || !old) return isLong ? withOthers(newer, own) : own;
  const [before, mine, theirs] = [clausesOf(old), clausesOf(own), clausesOf(newer)];
  if (!isOnlyAdded(before, mine) && !isOnlyAdded(before, theirs))
    return isLong ? mergedSentences(old, own, newer) : own;
  return mergedPieces(before, mine, theirs)
    .map(({ text }) => text)
    .join("")
    .replace(/^[\s,;，；、]+/, "");
}

/** What a text hasn't said yet goes below it. */
function withOthers(text: string, other: string): string {
  const known = new Set(sentencesOf(text).map(({ key }) => key));
  const others = sentencesOf(other).filter(({ key }) => !known.has(key));
  return [
    text,
    others
      .map((sentence) => sentence.text)
      .join("")
      .trim(),
  ]
    .filter(Boolean)
    .join("\n\n");
}

function mergedSentences(old: string, own: string, newer: string): string {
  const sentences = mergedPieces(sentencesOf(old), sentencesOf(own), sentencesOf(newer), true);
  return sentences.reduce((text, { text: next }) => {
    if (!text || next.startsWith("\n")) return text ? text + next : next.trimStart();
    // What was the last one may have no sign at its end, and what was the first one no blank before it.
    const end = /[\p{L}\p{N})]$/u.test(text) ? "." : "";
    return text + end + (/^\s/.test(next) || /[。！？]$/.test(text) ? "" : " ") + next;
  }, "");
}
