import type { TextKey } from "@shared/i18n/translate";
import { EARLIEST_DAY } from "@shared/util/calendar-day";
import { type TopicChange, topicChange } from "./topic-change";
import { type Claim, localInput, utcTime } from "./topic-view";

export const CORRECTION_KINDS = {
  fact: "topics.fact",
  obligation: "topics.obligation",
  decision: "topics.decision",
  question: "topics.question",
  conflict: "topics.conflict",
  preference: "topics.preference",
} satisfies Record<string, TextKey>;

export const CORRECTION_STATUSES = {
  uncertain: "topics.uncertain",
  open: "topics.open",
  completed: "topics.completed",
  cancelled: "topics.cancelled",
  no_action: "topics.noAction",
  agreed: "topics.agreed",
  proposed: "topics.proposed",
} satisfies Record<string, TextKey>;

export const NEW_CLAIM = "new";

/** A correction as the user enters it. */
export interface Correction {
  /** The key of the claim that it is about, or `NEW_CLAIM`. */
  target: string;
  text: string;
  kind: keyof typeof CORRECTION_KINDS;
  status: keyof typeof CORRECTION_STATUSES;
  /** A local date and time, or empty. */
  due: string;
  /** As the claim has it, which may be a day without a time. */
  dueAt?: string;
  owner: string;
  /** The key of the claim that an accepted preference is about, where that preference is the target. */
  about?: string;
}

const EMPTY: Correction = {
  target: NEW_CLAIM,
  text: "",
  kind: "fact",
  status: "uncertain",
  due: "",
  owner: "",
};

const isOneOf = <Choice extends string>(choices: Record<Choice, TextKey>, value: string): value is Choice =>
  Object.hasOwn(choices, value);

/**
 * Where the user has entered nothing, the claim that they correct stays as it is. A preference about it has words of its
 * own.
 */
export function correctionOf(entered: Partial<Correction>, claims: Record<string, Claim> = {}): Correction {
  const claim = claims[entered.target ?? NEW_CLAIM];
  const isPreference = claim?.kind === "preference";
  if (!claim || (entered.kind === "preference" && !isPreference)) return { ...EMPTY, ...entered };
  const { text, kind, status, due_at, owner } = claim;
  return {
    ...EMPTY,
    text,
    ...(isOneOf(CORRECTION_KINDS, kind) && { kind }),
    ...(isOneOf(CORRECTION_STATUSES, status) && { status }),
    due: localInput(due_at),
    dueAt: due_at,
    owner,
    ...(isPreference && { about: claim.target }),
    ...entered,
  };
}

/** Words of the user that the topic service has saved. */
export interface SavedWords {
  id: string;
  transcript: string;
}

/** A preference is about a claim, so it needs one. */
export const isComplete = ({ target, text, kind, due }: Correction): boolean =>
  text.trim() !== "" && !(kind === "preference" && target === NEW_CLAIM) && (!due || due >= EARLIEST_DAY);

/** The change to a topic that a correction stands for. A preference replaces itself, but never the claim that it is about. */
export function correctionChange(correction: Correction, { id, transcript }: SavedWords): TopicChange {
  const { target, text, kind, status, due, dueAt = "", owner, about } = correction;
  const isPreference = kind === "preference";
  const isNew = target === NEW_CLAIM || (isPreference && about === undefined);
  return topicChange.parse({
    key: isNew ? `claim:${crypto.randomUUID()}` : target,
    value: {
      text,
      kind,
      status,
      basis: "owner_reported",
      ...(due && { due_at: due === localInput(dueAt) ? dueAt : utcTime(due) }),
      ...(owner && { owner }),
      ...(isPreference && { target: about ?? target, scope: "this_topic" }),
    },
    feedback_id: id,
    quote: transcript,
  });
}
