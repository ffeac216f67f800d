/*
 * Draws a card for a drafted proposal with a button that opens its review. The card holds only the
 * title and the ids; the dialog reads the proposal by the artifact's id. It is mounted only while
 * open, so closing it drops its state and the next opening starts anew.
 */
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { Widget } from "@renderer/kit/widgets";
import type { DraftArtifact } from "@shared/assistant/workspace-drafts";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { SchemaProposalDialog } from "./schema-proposal-dialog";

/** A change of the record model that the assistant proposed, under the answer that tells of it. */
export function SchemaProposalArtifact({ artifact }: { artifact: DraftArtifact }) {
  const { t } = useTranslation();
  const { id, workspaceId, title } = artifact;
  const [open, setOpen] = useState(false);
  return (
    <Widget span="full" card aria-label={title}>
      <Head of="group" title={title} line={t("schema.artifactHint")} />
      <Button size="short" className="mt-2 self-start" onClick={() => setOpen(true)}>
        {t("schema.openReview")}
      </Button>
      {open && (
        <SchemaProposalDialog workspaceId={workspaceId} proposalId={id} close={() => setOpen(false)} />
      )}
    </Widget>
  );
}
