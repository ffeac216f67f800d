import { useState } from "react";
import { isFormOpen } from "./open-forms";

/** The value, or the last one there was as long as a form is open that was opened on it. */
export function useKeptValue<Value>(value: Value | null): Value | null {
  const [kept, setKept] = useState(value);
  if (value !== kept && (value !== null || !isFormOpen())) setKept(value);
  return kept;
}
