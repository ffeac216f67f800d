/** What the comms tool's judgment says of a message or recording. Only the tool writes it; readers check each part. */
export interface CommsClassification {
  attention?: unknown;
  action?: unknown;
  evidence?: unknown;
  groups?: unknown;
  group_evidence?: unknown;
  fact?: unknown;
  uncertain?: unknown;
}

/** The groups of a message or recording: those confirmed, and those that the classification proposes. */
export interface GroupMembership {
  groups: string[];
  group_names: string[];
  suggested_groups: string[];
  suggested_group_names: string[];
}

/** One message of the index; columns that are not named here pass through. */
export interface CommsMessageRow extends GroupMembership {
  id: string;
  /** ISO 8601 in UTC, compared as text. */
  at: string;
  channel: string;
  account: string;
  chat_id: string;
  chat_name: string | null;
  sender: string | null;
  from_me: number;
  text: string | null;
  url: string | null;
  hash: string;
  content_scope: string | null;
  attachments: unknown[];
  profile: string | null;
  source_id: string | null;
  /** The stored classification, where it doesn't count. */
  result?: string | null;
  review_state: string | null;
  suggestion_hash: string | null;
  suggestion_policy: string | null;
  work_state: string | null;
  until_at: string | null;
  suggestion: CommsClassification | null;
  suggestion_legacy: boolean;
  proposed_action: string | null;
  source_command: string;
}

export interface CommsConversation<Item = CommsMessageRow> {
  /** The account, ":" and the chat id. */
  id: string;
  channel: string;
  account: string;
  chat_id: string;
  name: string;
  latest_at: string;
  items: Item[];
  total_items?: number;
}
