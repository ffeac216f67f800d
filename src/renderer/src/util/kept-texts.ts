import { isObject, isString } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";
import { listOf } from "@shared/util/loose";
import { useState } from "react";
import { readLocal } from "./local-storage";
import { keepText } from "./unsaved-text";

/** What a text belongs to may end without a word, so the oldest ones make room. */
const MAX_TEXTS = 20;

interface KeptText {
  id: string;
  text: string;
}

// Checked by hand: the first load has no room for a schema library.
const isKeptText = (value: unknown): value is KeptText =>
  isObject(value) && isString(value.id) && isString(value.text);

function readTexts(key: string) {
  return listOf(parseJson(readLocal(key) ?? "")).filter(isKeptText);
}

export const keptIdsOf = (key: string) => readTexts(key).map(({ id }) => id);

export const keptTextOf = (key: string, id: string) => readTexts(key).find((kept) => kept.id === id)?.text;

/** Keeps one of several texts that stand together under a key, as `keepText` does for one. Null forgets it. */
export function keepTextOf(key: string, id: string, text: string | null): void {
  const kept = readTexts(key);
  const others = kept.filter((other) => other.id !== id);
  if (text === null && others.length === kept.length) return;
  const texts = text === null ? others : [...others, { id, text }].slice(-MAX_TEXTS);
  keepText(key, texts.length > 0 ? JSON.stringify(texts) : null);
}

/** Such a text as the user types it, until `keepTextOf` forgets it. */
export function useKeptTextOf(key: string, id: string, initial: string) {
  const [text, setText] = useState(() => keptTextOf(key, id) ?? initial);
  const type = (typed: string) => {
    setText(typed);
    keepTextOf(key, id, typed);
  };
  return [text, type] as const;
}
