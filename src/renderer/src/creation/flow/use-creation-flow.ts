/*
 * Carries a creation request through its steps: editing, checking, sending, and opening the
 * created record. While the request is open to change, edits are saved as a draft; submitting
 * locks it, because the host may then hold it. A failed submission unlocks it only when the host
 * turns out not to hold it. If the record exists but its pages don't, the dialog stays open and
 * the same request can be sent again.
 */
import { openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { useCall } from "@renderer/util/use-call";
import type { ZolReference } from "@shared/content/workspace-references";
import { binding, isFilledAgainst } from "@shared/records/model-binding";
import type { CreatedFlow } from "@shared/records/pending-writes";
import type { CreateFlowInput, CreationFlow, FlowDraft } from "@shared/records/zol-create-flow";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { useState } from "react";
import {
  type CreationFlowIssue,
  creationFlowIssues,
  peopleToCheck,
  removeUnavailableFlowEntries,
  routeStepOf,
} from "./flow-validation";
import { useDraftAutosave } from "./use-draft-autosave";
import { useDraftScope } from "./use-flow-state";
import { useMissingSurname } from "./use-missing-surname";

/**
 * Drops only "" and null: 0 and false are answers and stay.
 */
const given = (values: CreateFlowInput["values"]) =>
  Object.fromEntries(Object.entries(values).filter(([, value]) => value !== "" && value !== null));

/** The request without the fields that were left empty. */
function cleaned(input: CreateFlowInput): CreateFlowInput {
  const related = Object.entries(input.related).map(([step, rows]) => [
    step,
    rows.map((row) => ({
      ...row,
      values: given(row.values),
      relationshipValues: given(row.relationshipValues),
    })),
  ]);
  return { ...input, values: given(input.values), related: Object.fromEntries(related) };
}

/** Whom the trip is for; nobody in a flow that plans no route. */
function tripClient(
  { authorityId, workspaceId }: ZolModel,
  flow: CreationFlow,
  { values: { client_id: recordId } }: CreateFlowInput,
): ZolReference | undefined {
  if (!routeStepOf(flow) || typeof recordId !== "string" || !recordId) return undefined;
  return { authority: "zol", authorityId, workspaceId, entity: "client", recordId };
}

export interface CreationFlowOptions {
  workspaceId: string;
  /** The workspace's name. */
  name: string;
  model: ZolModel;
  flow: CreationFlow;
  draft: FlowDraft;
  /** Names the connection that the draft belongs to. */
  scope: string;
  /** The draft was submitted, and its outcome is open. */
  pending: boolean;
  /** Has the dialog go over to the model as it is now. */
  readModel(): Promise<void>;
  onClose(): void;
  onCreated?(record: ZolRecord): void;
  /**
   * Left out, it counts as true: only an explicit false keeps the new record from being opened.
   */
  navigateOnCreated?: boolean;
}

/** One request on its way from the first keystroke to its record. */
export function useCreationFlow(options: CreationFlowOptions) {
  const { workspaceId, name, model, flow, draft, onClose } = options;
  const scope = useDraftScope(workspaceId, draft.input.requestId, options.scope);
  const [input, setInput] = useState(draft.input);
  const [wantedStep, setWantedStep] = useState(draft.step);
  // Keeps the step inside the flow if a draft or a changed model leaves it too high: a wanted step
  // of 4 in a flow of three steps gives 2, the last one.
  const step = Math.min(wantedStep, flow.steps.length - 1);
  const [issues, setIssues] = useState<CreationFlowIssue[]>([]);
  // Keys of the people who didn't fit when their step was last left; these don't lead back there
  // again.
  const [shownPeople, setShownPeople] = useState<string[]>([]);
  // The host holds the submitted request: from then on only the very same one can be sent.
  const [locked, setLocked] = useState(options.pending);
  /** Created, but for its pages. */
  const [unfinished, setUnfinished] = useState<CreatedFlow>();
  const { busy, error, call } = useCall();
  const draftFailed = useDraftAutosave({ workspaceId, scope, input, step, enabled: !locked && !busy });

  const client = tripClient(model, flow, input);
  const surnameMissing = useMissingSurname(workspaceId, model, client) && !locked;
  const stale = !locked && !isFilledAgainst(input, model);
  const { peopleStep, keys: unfitPeople } = peopleToCheck(flow, input);

  // Old issues may no longer hold after a change, so they go until the next check.
  function edit(change: (input: CreateFlowInput) => CreateFlowInput) {
    setInput(change);
    setIssues([]);
  }

  function setStep(next: number) {
    // Noted on leaving, whichever way the step is left. Changes of step must go through here, or
    // `leadsToPeople` would send the user back for people already seen.
    if (step === peopleStep) setShownPeople(unfitPeople);
    setWantedStep(next);
  }

  /** Shows what is wrong, in one step or in all, and goes there. */
  function passes(stepId?: string): boolean {
    const found = creationFlowIssues(model, flow, input).filter((issue) => !stepId || issue.step === stepId);
    setIssues(found);
    const [first] = found;
    if (first) setStep(flow.steps.findIndex(({ id }) => id === first.step));
    return !first;
  }

  /** Goes once to the people who were added for another client or other days than the trip now has, unless shown already. */
  function leadsToPeople(): boolean {
    // With nobody unfit, `every` is true and submission goes on. If "p1" was shown and "p2" has
    // become unfit since, it is false and the step opens once more.
    const isKnown = unfitPeople.every((key) => shownPeople.includes(key));
    if (isKnown || step === peopleStep) return false;
    setStep(peopleStep);
    return true;
  }

  async function isHeld(): Promise<boolean> {
    const state = await oruDesktop.zol.flowState(workspaceId);
    // When the state can't be read or belongs to another scope, the request counts as held.
    // Unlocking it on a guess would allow a different request while the first may still go
    // through.
    if (!state.ok || state.value.scope !== scope) return true;
    return state.value.pending.some((each) => each.input.requestId === input.requestId);
  }

  async function submit(): Promise<void> {
    // A locked request skips all checks: it can no longer be changed, only sent again.
    if (!locked && (surnameMissing || stale || !passes())) return;
    if (!locked && leadsToPeople()) return;
    // Remembered before the wait, to tell afterwards whether the user has gone elsewhere
    // meanwhile.
    const { target } = useContentNavigation.getState();
    // Cleaned on the first sending only, and stored in that form, so that a retry repeats the very
    // same content.
    const request = locked ? input : cleaned(input);
    setInput(request);
    setLocked(true);
    let isOpen = true;
    const reply = await call(async () => {
      const sent = await oruDesktop.zol.createFlow(workspaceId, { scope, input: request });
      if (!sent.ok) isOpen = await isHeld();
      if (!sent.ok && sent.error === "model-changed") await options.readModel();
      return sent;
    });
    // Without a reply the outcome is unknown, so the request stays locked.
    if (!reply) return;
    if (!reply.ok) return setLocked(isOpen);
    const { record, pageSetup } = reply.value;
    if (pageSetup === "retry") return setUnfinished(reply.value);
    onClose();
    // After a move to other content the dialog still closes, but `onCreated` is not called and the
    // record isn't opened over what the user now looks at.
    if (useContentNavigation.getState().target !== target) return;
    options.onCreated?.(record);
    if (options.navigateOnCreated !== false) void openWorkspaceRecord(workspaceId, name, record.reference);
  }

  function next() {
    if (step === flow.steps.length - 1) void submit();
    else if (passes(flow.steps[step]?.id)) setStep(step + 1);
  }

  return {
    input,
    step,
    peopleStep,
    issues,
    locked,
    pagesMissing: unfinished !== undefined,
    busy,
    error: error ?? (!busy && unfinished?.pageError),
    trashedPageId: busy ? undefined : unfinished?.trashedPageId,
    draftFailed,
    surnameMissing,
    stale,
    edit,
    submit,
    next,
    back() {
      setIssues([]);
      setStep(step - 1);
    },
    removeUnavailable: () => edit((current) => removeUnavailableFlowEntries(model, flow, current)),
    adoptModel() {
      // Checked against the current model first. Only a request that passes takes on its digest
      // and binding; otherwise the issues are shown and the request keeps its old ones.
      if (passes())
        edit((current) => ({ ...current, modelDigest: model.modelDigest, blueprint: binding(model) }));
    },
    openClient() {
      onClose();
      if (client) void openWorkspaceRecord(workspaceId, name, client);
    },
  };
}

export type CreationFlowControl = ReturnType<typeof useCreationFlow>;
