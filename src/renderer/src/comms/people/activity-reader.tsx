import type { requestComms } from "../replies";
import type { PersonEvent } from "./person";

export interface ActivityReaderProps {
  event: PersonEvent;
  request: typeof requestComms;
  onBack(): void;
}

export function ActivityReader(_props: ActivityReaderProps) {
  return null;
}
