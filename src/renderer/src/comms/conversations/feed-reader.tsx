import type { Row, requestComms } from "../replies";

export interface CommsFeedReaderProps {
  /** A conversation: `id`, `channel`, `account`, `name`. */
  feed: Row;
  request: typeof requestComms;
  onBack(): void;
  readOnly?: boolean;
  /** It fills its container and scrolls inside. */
  pane?: boolean;
}

export function CommsFeedReader(_props: CommsFeedReaderProps) {
  return null;
}
