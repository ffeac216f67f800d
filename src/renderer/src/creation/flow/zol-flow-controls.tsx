import { Button } from "@renderer/kit/button";
import { dialogOnDemand } from "@renderer/kit/on-demand";
import { Toolbar } from "@renderer/kit/toolbar";
import { onRecordsChanged } from "@renderer/records/use-zol-read";
import { ZolErrorMessage } from "@renderer/records/zol-error-message";
import { useLiveRead } from "@renderer/util/use-live-read";
import type { CreationFlowState } from "@shared/records/pending-writes";
import type { CreateFlowInput, CreationFlow, FlowDraft } from "@shared/records/zol-create-flow";
import { Plus } from "lucide-react";
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { type FlowDraftEntry, resumableFlowEntries } from "./flow-drafts";
import { newDraft } from "./new-draft";
import type { ZolCreateControlsProps } from "./zol-create-controls";

const FlowDialog = dialogOnDemand(async () => (await import("./flow-dialog")).FlowDialog);
const FlowDraftPicker = dialogOnDemand(async () => (await import("./flow-draft-picker")).FlowDraftPicker);

interface ZolFlowControlsProps extends ZolCreateControlsProps {
  flowId: string;
  flow: CreationFlow;
}

/** Starts a creation flow, and goes on with its drafts. */
export function ZolFlowControls(props: ZolFlowControlsProps) {
  const { workspaceId, name, model, entity, flowId, flow, initialValues, context, label, compact } = props;
  const { t, i18n } = useTranslation();
  const [open, setOpen] = useState<{ scope: string; draft: FlowDraft; pending: boolean } | null>(null);
  const [isPicking, setIsPicking] = useState(false);
  const [failure, setFailure] = useState<string | null>(null);
  const {
    value: state,
    error: readError,
    refresh,
  } = useLiveRead({
    key: JSON.stringify(["flows", workspaceId]),
    read: () => oruDesktop.zol.flowState(workspaceId),
    subscribe: (listener) => onRecordsChanged([workspaceId], listener),
    keepsValue: () => true,
  });

  // Drafts belong to a connection. What was typed is stored already.
  useEffect(
    () =>
      onRecordsChanged([workspaceId], (reason) => {
        if (reason === "content") return;
        setOpen(null);
        setIsPicking(false);
      }),
    [workspaceId],
  );

  const isOurs = ({ input }: { input: CreateFlowInput }) =>
    input.flowId === flowId && (!context || input.values[context.field] === context.id);
  const entriesOf = ({ drafts, pending }: CreationFlowState) =>
    resumableFlowEntries(drafts.filter(isOurs), pending.filter(isOurs));

  const entries = state ? entriesOf(state) : [];
  const deleted = state?.deleted.filter(isOurs) ?? [];
  const error = readError ?? failure;
  const hasDraft = entries.some(({ status }) => status === "draft");

  function start(scope: string) {
    const values = { ...initialValues, ...(context && { [context.field]: context.id }) };
    setOpen({ scope, draft: newDraft({ model, entity, flowId, flow, values }), pending: false });
  }

  /** The list may be older than the last keystroke in a dialog that has just closed. */
  async function resume({ draft }: FlowDraftEntry) {
    setIsPicking(false);
    const reply = await oruDesktop.zol.flowState(workspaceId).catch(() => null);
    setFailure(reply?.ok ? null : (reply?.error ?? "offline"));
    if (!reply?.ok) return;
    const { requestId } = draft.input;
    const entry = entriesOf(reply.value).find((each) => each.draft.input.requestId === requestId);
    if (entry) setOpen({ scope: reply.value.scope, draft: entry.draft, pending: entry.status !== "draft" });
    else void refresh();
  }

  function close() {
    setOpen(null);
    void refresh();
  }

  const newLabel = hasDraft
    ? t("zolFlow.newDraft", { entity: entity.label.toLocaleLowerCase(i18n.language) })
    : t("zolCreate.add", { entity: entity.label });

  return (
    <>
      <Toolbar>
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
      {open && (
        <FlowDialog
          key={open.draft.input.requestId}
          workspaceId={workspaceId}
          name={name}
          model={model}
          entity={entity}
          flow={flow}
          scope={open.scope}
          draft={open.draft}
          pending={open.pending}
          onClose={close}
          onCreated={props.onCreated}
          navigateOnCreated={props.navigateOnCreated}
        />
      )}
    </>
  );
}
