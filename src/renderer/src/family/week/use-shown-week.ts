import { localToday, weekStart } from "@morlex/planning";
import { useToday } from "@renderer/util/use-today";
import { useState } from "react";

/** The Sunday of the week that a view shows: this week, also in a view left open over the weekend, or another one. */
export function useShownWeek() {
  const thisWeek = weekStart(useToday(localToday));
  const [known, setKnown] = useState(thisWeek);
  const [sunday, setSunday] = useState(thisWeek);
  if (thisWeek !== known) {
    setKnown(thisWeek);
    if (sunday === known) setSunday(thisWeek);
  }
  return [sunday, setSunday] as const;
}
