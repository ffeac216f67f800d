import { isString } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";
import { useCallback, useRef, useState } from "react";
import { readLocal } from "./local-storage";
import { keepText } from "./unsaved-text";

/** What a schema is here. The first load has no room for the library of schemas. */
interface Schema<Value> {
  safeParse(value: unknown): { success: true; data: Value } | { success: false };
}

const TEXT: Schema<string> = {
  safeParse: (value) => (isString(value) ? { success: true, data: value } : { success: false }),
};

/**
 * Like `useState`, for what the user puts together before it is saved: it is there again after a look at another view,
 * a reload or a crash. `resume` fits it to what has changed since, or gives it up. Null forgets it. A view with another key has to be
 * another view.
 */
export function useKeptState<Value>(
  key: string,
  schema: Schema<Value>,
  resume: (kept: Value) => Value | null,
) {
  const [value, setValue] = useState<Value | null>(() => {
    const kept = schema.safeParse(parseJson(readLocal(key) ?? ""));
    return kept.success ? resume(kept.data) : null;
  });
  const latest = useRef(value);
  const change = useCallback(
    (next: (last: Value | null) => Value | null) => {
      latest.current = next(latest.current);
      setValue(latest.current);
      keepText(key, latest.current === null ? null : JSON.stringify(latest.current));
    },
    [key],
  );
  return [value, change] as const;
}

/** The same for a text, which is forgotten once it is empty. */
export function useKeptText(key: string) {
  const [typed, change] = useKeptState(key, TEXT, String);
  const write = useCallback(
    (next: string | ((last: string) => string)) =>
      change((last) => (typeof next === "string" ? next : next(last ?? "")) || null),
    [change],
  );
  return [typed ?? "", write] as const;
}
