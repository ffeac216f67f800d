import type { Row, requestComms } from "../replies";

export interface CommsConversationBrowserProps {
  /** The last reply of kind "conversations", with the pages added since. */
  data: Row;
  loading: boolean;
  request: typeof requestComms;
  onLoadMore(): void;
  onOpenPeople(): void;
  onOpenTopics(): void;
  onOpenConnections(): void;
}

export function CommsConversationBrowser(_props: CommsConversationBrowserProps) {
  return null;
}
