import { useEffect, useState } from "react";
import { useContentNavigation } from "./content-navigation";

/** Like `useState`, for what the user makes of a list: going back to the visit brings it back, unless the key is empty. */
export function useVisitState<Value>(key: string, initial: Value) {
  const nonce = useContentNavigation(({ target }) => target?.nonce ?? 0);
  const lists = () => useContentNavigation.getState().visits[nonce]?.lists;
  const remembered = () => (lists()?.[key] as Value | undefined) ?? initial;
  const [value, setValue] = useState(remembered);
  useEffect(() => {
    if (key && value !== remembered())
      useContentNavigation.getState().remember(nonce, { lists: { ...lists(), [key]: value } });
  });
  return [value, setValue] as const;
}
