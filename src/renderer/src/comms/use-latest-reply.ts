import { useEffect, useState } from "react";

/** Marks the start of a request. The answer tells whether it is still the newest one. */
export type BeginRequest = () => () => boolean;

/** Only the newest request may change a view; once the view has gone, none may. */
export function useLatestReply(): BeginRequest {
  const [latest] = useState(() => {
    let current = 0;
    const begin: BeginRequest = () => {
      const own = ++current;
      return () => own === current;
    };
    return { begin, drop: () => void current++ };
  });
  useEffect(() => latest.drop, [latest]);
  return latest.begin;
}
