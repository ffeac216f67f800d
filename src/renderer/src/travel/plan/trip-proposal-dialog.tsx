import { openWorkspacePage } from "@renderer/content/guarded-navigation";
import { OperationDialog } from "@renderer/records/operations/operation-dialog";
import type { TripProposalRequest } from "@shared/records/trip-proposal";
import type { TripOperationState } from "@shared/records/zol-operations";
import { type RefObject, useState } from "react";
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
  const [{ reference, revision }] = useState(initial);
  return (
    <OperationDialog
      title={t("tripProposal.create")}
      label={t("tripProposal.create")}
      hint={t("tripProposal.createHint")}
      conflictHint={t("tripOps.conflictHint")}
      save={(requestId) => draftProposal(workspaceId, { reference, revision, requestId })}
      onSaved={(pageId) => void openWorkspacePage(workspaceId, name, pageId)}
      close={close}
      returnFocusRef={returnFocusRef}
    >
      <p data-span="full">{t("tripProposal.contentHint")}</p>
    </OperationDialog>
  );
}

/** The proposal goes under the trip's own page. A trip that has none yet gets it now. */
async function draftProposal(workspaceId: string, request: TripProposalRequest) {
  const draft = () => oruDesktop.zol.draftTripProposal(workspaceId, request);
  const reply = await draft();
  if (reply.ok || reply.error !== "unavailable") return reply;
  const pages = await oruDesktop.zol.provisionPages(workspaceId, request.reference);
  return pages.ok ? draft() : pages;
}
