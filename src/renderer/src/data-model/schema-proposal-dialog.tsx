/*
 * Reads one proposal by its id and shows its review in a dialog, with the waiting or error view in
 * its place until there is a proposal. The key of id and revision mounts the review afresh for
 * another revision, so the published version it holds in its state can't carry over.
 */
import { LongDialog } from "@renderer/kit/long-dialog";
import { useTranslation } from "react-i18next";
import { SchemaProposalReview } from "./schema-proposal-review";
import { UnreadSchema } from "./unread-schema";
import { useSchema } from "./use-schema";

interface SchemaProposalDialogProps {
  workspaceId: string;
  proposalId: string;
  close(): void;
}

export function SchemaProposalDialog({ workspaceId, proposalId, close }: SchemaProposalDialogProps) {
  const { t } = useTranslation();
  const state = useSchema(workspaceId, { proposalId });
  const { value: schema, refresh } = state;
  const proposal = schema?.proposal;
  return (
    <LongDialog title={t("schema.reviewTitle")} closeLabel={t("schema.close")} onClose={close}>
      {proposal ? (
        <SchemaProposalReview
          key={`${proposal.id} ${proposal.revision}`}
          workspaceId={workspaceId}
          proposal={proposal}
          currentVersion={schema.current.version}
          refresh={refresh}
          close={close}
        />
      ) : (
        <UnreadSchema {...state} />
      )}
    </LongDialog>
  );
}
