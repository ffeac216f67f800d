import { parseJson } from "@shared/util/json";
import { useCallback, useRef, useState } from "react";
import type * as z from "zod/mini";
import { readLocal } from "./local-storage";
import { keepText } from "./unsaved-text";

/**
 * Like `useState`, for what the user puts together before it is saved: it is there again after a look at another view,
 * a reload or a crash. `resume` fits it to what has changed since. Null forgets it. A view with another key has to be
 * another view.
 */
export function useKeptState<Value>(
  key: string,
  schema: z.ZodMiniType<Value>,
  resume: (kept: Value) => Value,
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
      keepText(key, latest.current && JSON.stringify(latest.current));
    },
    [key],
  );
  return [value, change] as const;
}
