import { readKept } from "@renderer/util/kept-drafts";
import { readLocal } from "@renderer/util/local-storage";
import { keepText } from "@renderer/util/unsaved-text";
import { markOf } from "@shared/content/text-mark";
import type { GitFileStatusMap } from "@shared/files/types";
import { isObject, isString } from "@shared/util/guards";
import { listOf } from "@shared/util/loose";
import type { DiffFile } from "../diff/diff-model";

/** They are written with every key. */
const MAX_FILES = 100;

/** What a change begins with, and its lines. */
type ChangeMark = [start: string, lines: string];
/** By path, what a commit would take. One without a mark is only known as changed. */
export type ChangeMarks = ReadonlyMap<string, ChangeMark | null>;

interface KeptMessage {
  message: string;
  about: [path: string, mark: ChangeMark | null][];
}

const keyOf = (root: string | null) => `oru-desktop.commit-message:${root}`;

const asKeptMessage = (kept: unknown): KeptMessage | null =>
  isObject(kept) && typeof kept.message === "string" && Array.isArray(kept.about)
    ? (kept as unknown as KeptMessage)
    : null;

export function markChange({ patch }: DiffFile): ChangeMark {
  const start = /\nindex ([0-9a-f]+)/.exec(patch)?.[1] ?? "";
  return [start, markOf((patch.match(/^[+-].*/gm) ?? []).join("\n"))];
}

/**
 * Whether the change was committed meanwhile, as by an agent: the file then begins with another text. So it does after a
 * pull that brought something for it, too, but there the same lines are still to be committed.
 */
const isCommitted = (was: ChangeMark | null, is: ChangeMark | null | undefined) =>
  !!was && !!is && was.every((part, index) => part !== is[index]);

/** What was typed for a commit in this folder, "" where only new files were ticked. */
export const readMessage = (root: string | null): string | null =>
  // Earlier versions kept the bare text.
  readKept(keyOf(root), asKeptMessage)?.message ?? readLocal(keyOf(root));

/** Whether nothing is left to commit of what the message is about. */
export function isMessageOver(root: string | null, files: GitFileStatusMap, marks: ChangeMarks): boolean {
  const { about = [] } = readKept(keyOf(root), asKeptMessage) ?? {};
  const isLeft = ([path, was]: KeptMessage["about"][number]) =>
    Object.hasOwn(files, path) && !isCommitted(was, marks.get(path));
  return about.length > 0 && !about.some(isLeft);
}

export function keepMessage(root: string | null, message: string, marks: ChangeMarks): void {
  const kept: KeptMessage = { message, about: [...marks].slice(0, MAX_FILES) };
  keepText(keyOf(root), JSON.stringify(kept));
}

export const forgetMessage = (root: string | null) => void keepText(keyOf(root), null);

const filesKeyOf = (root: string | null) => `oru-desktop.commit-files:${root}`;

/** The new files chosen for a commit that was refused or put off. The next try takes them, as the message. */
export const readNewFiles = (root: string | null): string[] =>
  readKept(filesKeyOf(root), listOf)?.filter(isString) ?? [];

export const keepNewFiles = (root: string | null, files: string[]) =>
  void keepText(filesKeyOf(root), files.length > 0 ? JSON.stringify(files) : null);
