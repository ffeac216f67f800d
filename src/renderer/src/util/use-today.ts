import { useEffect, useState } from "react";
import { localDate } from "./local-date";

const CHECK_MS = 30_000;

/** The day by the user's own clock, or by another, also in a view that is left open overnight. */
export function useToday(dayOf: () => string = localDate): string {
  const [today, setToday] = useState(() => dayOf());
  useEffect(() => {
    const check = () => setToday(dayOf());
    const timer = setInterval(check, CHECK_MS);
    // Timers stand still while the computer sleeps.
    document.addEventListener("visibilitychange", check);
    addEventListener("focus", check);
    return () => {
      clearInterval(timer);
      document.removeEventListener("visibilitychange", check);
      removeEventListener("focus", check);
    };
  }, [dayOf]);
  return today;
}
