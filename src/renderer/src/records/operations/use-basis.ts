import { withNewer } from "@renderer/util/with-newer";
import { t } from "@shared/i18n/translate";
import type { OperationReadInput, OperationState } from "@shared/records/zol-operations";
import { canonicalChange } from "@shared/util/canonical";
import { useState } from "react";
import { NO_VALUE } from "../display-value";
import { changedNames } from "./changed-names";

/**
 * Goes over to what somebody else has changed since a form was opened, so that the typed values can be saved on that.
 * Answers what has changed, in the user's words, or null when nothing did: the refusal then had another reason.
 */
export type Renew = () => Promise<string[] | null>;

/**
 * The very answer when nothing that the form says has changed, as with any entry on another trip. The form then goes out
 * once more by itself.
 */
export const NOTHING_TO_CHECK: string[] = [];

/** What stands in the fields of a form, by their labels. */
export type FieldTexts = Record<string, string>;

/** The fields that differ, each with what somebody else has written; first those into which the user has typed, too. */
export function changedTexts(before: FieldTexts, now: FieldTexts, typed = before): string[] {
  const differs = (texts: FieldTexts) => (label: string) => (texts[label] ?? "") !== (before[label] ?? "");
  const changed = Object.keys({ ...before, ...now }).filter(differs(now));
  const isTyped = differs(typed);
  return [...changed.filter(isTyped), ...changed.filter((label) => !isTyped(label))].map(
    (label) => `${label}: ${now[label] === undefined ? t("workspaceOps.removed") : now[label] || NO_VALUE}`,
  );
}

/** Records under a state may change without counting as a change of it. The answer to a write also names its request. */
const contentOf = (state: OperationState) => canonicalChange({ ...state, requestId: undefined });

/** The latest state in place of one that is out of date; the same one when it can't be read, and null when nothing differs. */
export async function latestState<State extends OperationState>(
  workspaceId: string,
  basis: State,
): Promise<State | null> {
  const { kind, reference } = basis;
  const reply = await oruDesktop.zol.operationRead(workspaceId, { kind, reference } as OperationReadInput);
  // The next try meets the same refusal, and reads again.
  if (!reply.ok || reply.value.kind !== kind) return basis;
  const { modelDigest = basis.modelDigest } = reply.value;
  const state = { ...reply.value, modelDigest } as OperationState as State;
  return contentOf(state) === contentOf(basis) ? null : state;
}

interface BasisOptions<State, Fields> {
  /** What the form is made from, until it goes over to a newer state; unless given, what the state was read under. */
  model?: Pick<OperationState, "modelDigest">;
  /** What the form begins with on a state; later, what it would say there by itself for what the user has chosen in it. */
  fieldsOf?(state: State, typed?: Fields): Fields;
  /** Tells the user what somebody else has written in the fields. */
  textsOf?(fields: Fields, state: State): FieldTexts;
  /** The fields that are drawn with several lines. What two have written there stays from both. */
  longTexts?: readonly string[];
  /** Takes somebody else's change into what was typed; unless given, field by field. */
  merge?(opened: Fields, typed: Fields, newer: Fields): Fields;
}

/**
 * The state that a form was opened on, whatever is read meanwhile, and its fields, made from that. Both change only when
 * somebody else's change came first: a field that the user has not touched then says what that change says.
 */
export function useBasis<State extends OperationState, Fields = null>(
  workspaceId: string,
  opened: State,
  {
    model,
    fieldsOf = () => null as Fields,
    textsOf = () => ({}),
    longTexts,
    merge = (...versions) => withNewer(...versions, { longTexts }),
  }: BasisOptions<State, Fields> = {},
) {
  const [first] = useState(opened);
  const [renewed, setRenewed] = useState<State | null>(null);
  // Model and state are read apart from each other, so either may be the newer one.
  const basis: State = renewed ?? { ...first, modelDigest: (model ?? first).modelDigest };
  const [fields, setFields] = useState(() => fieldsOf(basis));

  /** Takes in another state, such as the one that the user's own change on the way has led to. */
  function goOn(state: State): string[] {
    const [before, now] = [fieldsOf(basis, fields), fieldsOf(state, fields)];
    setRenewed({ ...state, modelDigest: state.modelDigest ?? basis.modelDigest });
    setFields(merge(before, fields, now));
    const changes = changedTexts(textsOf(before, basis), textsOf(now, state), textsOf(fields, basis));
    return changes.length > 0 ? changes : changedNames(basis, state);
  }

  const renew: Renew = async () => {
    const latest = await latestState(workspaceId, basis);
    if (!latest) return null;
    const changes = goOn(latest);
    const isRead = latest !== basis;
    return isRead && contentOf({ ...latest, revision: basis.revision }) === contentOf(basis)
      ? NOTHING_TO_CHECK
      : changes;
  };

  return { basis, fields, setFields, renew, goOn };
}
