/*
 * Shows a button that starts a creation flow and, where there are drafts, unfinished submissions
 * or deleted drafts, one that opens a picker for them. Both lists come from the flow state of the
 * whole workspace, narrowed down to this flow and context. Starting and resuming end in the same
 * creation dialog, which gets the draft together with the scope it was read under. Before an
 * existing draft is opened, the state is read afresh, because the list on screen may lag behind.
 */
import { Button } from "@renderer/kit/button";
import { dialogOnDemand } from "@renderer/kit/on-demand";
import { Toolbar } from "@renderer/kit/toolbar";
import { onRecordsChanged } from "@renderer/records/use-zol-read";
import { ZolErrorMessage } from "@renderer/records/zol-error-message";
import type { CreationFlowState } from "@shared/records/pending-writes";
import type { CreateFlowInput, CreationFlow } from "@shared/records/zol-create-flow";
import { Plus } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
import { useTranslation } from "react-i18next";
import type { ZolCreateControlsProps } from "../new-record";
import { useCreationDialog } from "../use-creation-dialog";
import { type FlowDraftEntry, resumableFlowEntries } from "./flow-drafts";
import { draftText, newDraft } from "./new-draft";
import { useFlowState } from "./use-flow-state";

const FlowDraftPicker = dialogOnDemand(async () => (await import("./flow-draft-picker")).FlowDraftPicker);

interface ZolFlowControlsProps extends ZolCreateControlsProps {
  flowId: string;
  flow: CreationFlow;
}

/** Starts a creation flow, and goes on with its drafts. */
export function ZolFlowControls(props: ZolFlowControlsProps) {
  const { workspaceId, name, model, entity, flowId, flow, initialValues, context, label, compact } = props;
  const { t, i18n } = useTranslation();
  const dialog = useCreationDialog();
  const [isPicking, setIsPicking] = useState(false);
  const [failure, setFailure] = useState<string | null>(null);
  const { value: state, error: readError, refresh } = useFlowState(workspaceId);

  // The list belongs to one connection.
  useEffect(
    () =>
      onRecordsChanged([workspaceId], (reason) => {
        // Other reasons leave the picker open; its entries then follow the state that is read
        // again.
        if (reason === "connection") setIsPicking(false);
      }),
    [workspaceId],
  );

  const { opened } = dialog;
  // An effect event, so that the effect below needs only `opened`: it runs on mount and when that
  // value changes, not for each new `refresh`.
  const readAgain = useEffectEvent(refresh);
  useEffect(() => void readAgain(), [opened]);

  // With a context, a draft counts only if its field still holds that id. A trip begun for one
  // client is therefore not offered at another.
  const isOurs = ({ input }: { input: CreateFlowInput }) =>
    input.flowId === flowId && (!context || input.values[context.field] === context.id);
  const entriesOf = ({ drafts, pending }: CreationFlowState) =>
    resumableFlowEntries(drafts.filter(isOurs), pending.filter(isOurs));

  const entries = state ? entriesOf(state) : [];
  const deleted = state?.deleted.filter(isOurs) ?? [];
  const error = readError ?? failure;
  // Entries that were already submitted don't count here: with those alone, the button keeps its
  // plain "add" words.
  const hasDraft = entries.some(({ status }) => status === "draft");

  function open(scope: string, { draft, status }: FlowDraftEntry) {
    const { onCreated, navigateOnCreated } = props;
    const place = { workspaceId, name, model, entity, flow, onCreated, navigateOnCreated };
    // Any status but "draft" means that the input was submitted, and the dialog is told so.
    dialog.open({ ...place, scope, draft, pending: status !== "draft" });
  }

  /** Goes on with a draft in which nothing was entered, since there is room for only so many. */
  async function start(scope: string) {
    // The context comes last, so its id wins over an initial value for the same field.
    const values = { ...initialValues, ...(context && { [context.field]: context.id }) };
    const draft = newDraft({ model, entity, flowId, flow, values });
    const isUnused = (entry: FlowDraftEntry) =>
      entry.status === "draft" && draftText(entry.draft) === draftText(draft);
    // Something may have been entered since the list was read.
    const reply = entries.some(isUnused)
      ? await oruDesktop.zol.flowState(workspaceId).catch(() => null)
      : null;
    // Drafts of another scope are passed over, and so is a failed read. The list is then empty and
    // the new draft is opened instead.
    const latest = reply?.ok && reply.value.scope === scope ? entriesOf(reply.value) : [];
    open(scope, latest.find(isUnused) ?? { draft, status: "draft" });
  }

  /** The list may be older than the last keystroke in a dialog that has just closed. */
  async function resume({ draft }: FlowDraftEntry) {
    setIsPicking(false);
    const reply = await oruDesktop.zol.flowState(workspaceId).catch(() => null);
    // A good reply clears the last failure. A call that was rejected has no reply to take an error
    // from, and is shown as "offline".
    setFailure(reply?.ok ? null : (reply?.error ?? "offline"));
    if (!reply?.ok) return;
    const { requestId } = draft.input;
    // Found again by its request id, as the values may have changed since the list was drawn. The
    // fresh entry is opened, not the one that was clicked.
    const entry = entriesOf(reply.value).find((each) => each.draft.input.requestId === requestId);
    // An entry that is gone, or no longer ours, opens nothing; the list is read again instead.
    if (entry) open(reply.value.scope, entry);
    else void refresh();
  }

  const newLabel = hasDraft
    ? t("zolFlow.newDraft", { entity: entity.label.toLocaleLowerCase(i18n.language) })
    : t("zolCreate.add", { entity: entity.label });

  return (
    <>
      <Toolbar ref={dialog.place}>
        {entries.length + deleted.length > 0 && (
          <Button
            variant={compact ? "bare" : undefined}
            size={compact ? "short" : undefined}
            onClick={() => setIsPicking(true)}
          >
            {entries.length > 0
              ? t("zolFlow.resumeDrafts", { count: entries.length })
              : t("zolFlow.deletedDrafts", { count: deleted.length })}
          </Button>
        )}
        <Button
          variant={compact ? "bare" : "primary"}
          size={compact ? "short" : undefined}
          icon={Plus}
          disabled={!state}
          onClick={() => state && start(state.scope)}
        >
          {label ?? newLabel}
        </Button>
        {error && <ZolErrorMessage error={error} />}
      </Toolbar>
      {isPicking && state && (
        <FlowDraftPicker
          key={state.scope}
          workspaceId={workspaceId}
          scope={state.scope}
          model={model}
          entity={entity}
          flow={flow}
          entries={entries}
          deleted={deleted}
          changed={refresh}
          onClose={() => setIsPicking(false)}
          choose={resume}
        />
      )}
      {dialog.nested}
    </>
  );
}
