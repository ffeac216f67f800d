import type { CommsClassification } from "@shared/comms/index-rows";
import type { CommsDatabase } from "./comms-database";
import { ANY_POLICY } from "./message-rows";
import { storedObject } from "./stored-json";
import { dayOf, type WorkState, workStanding } from "./work-standing";

const RECENT_DAYS = 30;

const DAY_MS = 86_400_000;

const ASKING = [
  "please|could you|can you|would you|let me know|need you|how about|request|requested|signature",
  "action required|follow up|follow-up",
].join("|");
const EXPLICIT = new RegExp(
  `\\?|(?<![a-z0-9_])(?:${ASKING})(?![a-z0-9_])|^(?:where|when|how|what|who|which|do you|are you|is this)(?![a-z0-9_])`,
);

/** Where something that may need the owner stands. */
export type Lane = "to_do" | "suggestions" | "later" | "done";

interface Judged extends WorkState {
  id: string;
  at: string;
  text: string | null;
  result: string | null;
  /** The message is from somebody else, and still there. */
  is_incoming: number;
}

export const explicitRequest = (text: string): boolean => EXPLICIT.test(text.trim().toLowerCase());

function isProposed(
  { attention, action }: CommsClassification,
  { at, text }: Judged,
  recentSince: number,
): boolean {
  if (attention === "needs_me") return true;
  return (
    attention === "review" &&
    action !== null &&
    action !== "none" &&
    Date.parse(at) >= recentSince &&
    explicitRequest(text ?? "")
  );
}

/** A lane needs a decision of the owner, or one of two classifications. Most messages have neither, and aren't read. */
const JUDGED = `SELECT m.id, m.at, m.text, c.result, w.state AS work_state, w.until_at,
    m.from_me = 0 AND m.content_scope <> 'source_deleted' AS is_incoming
  FROM messages AS m LEFT JOIN work_state AS w ON w.message_id = m.id
    LEFT JOIN suggestions AS c ON c.message_id = m.id AND c.hash = m.hash AND c.policy IN (${ANY_POLICY})
  WHERE m.id IN (
    SELECT message_id FROM work_state UNION ALL
    SELECT message_id FROM suggestions
    WHERE CASE WHEN json_valid(result) THEN result ->> '$.attention' IN ('needs_me', 'review') END)
  ORDER BY m.at DESC`;

/** Every message that stands in a lane, newest first. Only their ids: an index has many, and few are shown. */
export function readMessageLanes(
  db: CommsDatabase,
  now = new Date(),
): { id: string; at: string; lane: Lane }[] {
  const today = dayOf(now);
  const recentSince = now.getTime() - RECENT_DAYS * DAY_MS;
  const laneOf = (message: Judged): Lane | null => {
    const standing = workStanding(message, today);
    if (standing === "later" || standing === "done") return standing;
    if (standing === "dismissed" || !message.is_incoming) return null;
    if (standing === "to_do") return standing;
    const classification = storedObject(message.result);
    return classification && isProposed(classification, message, recentSince) ? "suggestions" : null;
  };
  return db.all<Judged>(JUDGED).flatMap((message) => {
    const lane = laneOf(message);
    return lane ? [{ id: message.id, at: message.at, lane }] : [];
  });
}
