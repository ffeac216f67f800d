import { useState } from "react";

/**
 * A person who travels gives a record without a name theirs, and the next one chosen gives it theirs instead. A name that
 * was typed stays. `fields` are those that can be filled in, and `first` is the name that came with the person so far.
 */
export function usePersonName(fields: string[] = [], first: unknown) {
  const [chosen, setChosen] = useState<string>();
  return function nameFor(key: string, title: string | undefined, name: unknown): { name?: string } {
    if (key !== "traveler_id" || !title) return {};
    setChosen(title);
    const isTyped = Boolean(name) && name !== (chosen ?? first);
    return isTyped || !fields.includes("name") ? {} : { name: title };
  };
}
