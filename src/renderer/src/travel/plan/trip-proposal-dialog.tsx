import { openWorkspacePage } from "@renderer/content/guarded-navigation";
import { OperationDialog } from "@renderer/records/operations/operation-dialog";
import { useBasis } from "@renderer/records/operations/use-basis";
import { zolIdentity } from "@shared/content/workspace-references";
import type { TripProposalRequest } from "@shared/records/trip-proposal";
import type { TripOperationState } from "@shared/records/zol-operations";
import type { ZolResult } from "@shared/records/zol-result";
import type { RefObject } from "react";
import { useTranslation } from "react-i18next";

interface TripProposalDialogProps {
  workspaceId: string;
  /** The workspace's. */
  name: string;
  initial: TripOperationState;
  close(): void;
  returnFocusRef?: RefObject<HTMLElement | null>;
}

/** Writes a page for the client from the trip's plan, and opens it. */
export function TripProposalDialog({
  workspaceId,
  name,
  initial,
  close,
  returnFocusRef,
}: TripProposalDialogProps) {
  const { t } = useTranslation();
  const { basis, renew } = useBasis(workspaceId, initial);
  const { reference, revision } = basis;
  return (
    <OperationDialog
      workspaceId={workspaceId}
      title={t("tripProposal.create")}
      label={t("tripProposal.create")}
      hint={t("tripProposal.createHint")}
      conflictHint={t("tripOps.conflictHint")}
      save={(requestId) => proposeOnce(workspaceId, { reference, revision, requestId })}
      renew={renew}
      onSaved={(pageId) => void openWorkspacePage(workspaceId, name, pageId)}
      close={close}
      returnFocusRef={returnFocusRef}
    >
      <p data-span="full">{t("tripProposal.contentHint")}</p>
    </OperationDialog>
  );
}

/** By trip, what was asked for and never answered. Its page may have been written. */
const unanswered = new Map<string, TripProposalRequest>();

/** Asks first what became of an earlier request for this trip: its page is the one that the user waits for. */
async function proposeOnce(workspaceId: string, request: TripProposalRequest): Promise<ZolResult<string>> {
  const key = `${workspaceId} ${zolIdentity(request.reference)}`;
  const earlier = unanswered.get(key);
  const asked = earlier ?? request;
  unanswered.set(key, asked);
  const reply = await draftProposal(workspaceId, asked);
  const isOvertaken = !reply.ok && reply.error === "conflict";
  if (reply.ok || isOvertaken) unanswered.delete(key);
  if (!isOvertaken) return reply;
  // The plan has changed since, and no page was written.
  return earlier ? proposeOnce(workspaceId, request) : { ...reply, definitive: true };
}

/** The proposal goes under the trip's own page. A trip that has none yet gets it now. */
async function draftProposal(workspaceId: string, request: TripProposalRequest) {
  const draft = () => oruDesktop.zol.draftTripProposal(workspaceId, request);
  const reply = await draft();
  if (reply.ok || reply.error !== "unavailable") return reply;
  const pages = await oruDesktop.zol.provisionPages(workspaceId, request.reference);
  return pages.ok ? draft() : pages;
}
