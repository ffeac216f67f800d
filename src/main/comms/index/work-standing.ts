/** What the owner decided about a message, a recording or an action of their own. */
export interface WorkState {
  work_state: string | null;
  until_at: string | null;
}

type WorkStanding = "to_do" | "later" | "done" | "dismissed" | "undecided";

/** Days are compared as text, in UTC. */
export const dayOf = (now: Date): string => now.toISOString().slice(0, 10);

/** A deferral that has come due is to be done. */
export function workStanding({ work_state, until_at }: WorkState, today: string): WorkStanding {
  switch (work_state) {
    case "completed":
      return "done";
    case "dismissed":
      return "dismissed";
    case "confirmed":
      return "to_do";
    case "deferred":
      return until_at && until_at > today ? "later" : "to_do";
    default:
      return "undecided";
  }
}

/** Whether the owner took the work on. */
export const isTakenOn = ({ work_state }: WorkState): boolean =>
  work_state === "confirmed" || work_state === "deferred";
