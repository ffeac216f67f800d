/*
 * Picks a card for a drafted artifact by its kind. The artifact carries little more than an id, a
 * workspace and a title, so proposals and messages are read from the host by their own components
 * here, while the other two kinds go to components from elsewhere. Until there is something to
 * show, UnreadArtifact stands in with a button that reads the draft and opens its review.
 */
import { SchemaProposalArtifact } from "@renderer/data-model/schema-proposal-artifact";
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { Notice } from "@renderer/kit/notice";
import { Widget, Widgets } from "@renderer/kit/widgets";
import { useCall } from "@renderer/util/use-call";
import type { DraftArtifact } from "@shared/assistant/workspace-drafts";
import type { ChangeProposal } from "@shared/changes/change-proposals";
import type { CommsDraft } from "@shared/changes/comms-drafts";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { CommsReview } from "./comms-review";
import { ProposalCard } from "./proposal-card";
import { ProposalReview } from "./proposal-review";
import { TripPlanDraftCard } from "./trip-plan-draft-card";
import { useChangesRead } from "./use-changes-read";

/** Something that the assistant drafted, under the answer that tells of it. */
export function CopilotArtifactCard({ artifact }: { artifact: DraftArtifact }) {
  // The kinds exclude one another, so at most one card appears; a kind without a line here would
  // leave the widgets empty.
  return (
    <Widgets>
      {artifact.kind === "proposal" && <ProposalArtifact artifact={artifact} />}
      {artifact.kind === "comms" && <CommsArtifact artifact={artifact} />}
      {artifact.kind === "schema-proposal" && <SchemaProposalArtifact artifact={artifact} />}
      {artifact.kind === "trip-plan" && <TripPlanDraftCard artifact={artifact} />}
    </Widgets>
  );
}

function ProposalArtifact({ artifact: { id, workspaceId, title } }: { artifact: DraftArtifact }) {
  const { t } = useTranslation();
  const [reviewed, setReviewed] = useState<ChangeProposal>();
  const { error, call } = useCall();
  const read = () => oruDesktop.changes.read(workspaceId, id);
  const { value: proposal } = useChangesRead(workspaceId, `proposal:${id}`, read);

  async function review() {
    // The same read as above, asked again on a click. A failed reply opens nothing and shows as
    // the error on the card.
    const reply = await call(read);
    if (reply?.ok) setReviewed(reply.value);
  }

  return (
    <>
      {proposal ? (
        <ProposalCard proposal={proposal} collapseDetails />
      ) : (
        <UnreadArtifact
          title={title}
          line={t("changes.reviewIntro")}
          failed={error !== null}
          onOpen={review}
        />
      )}
      {reviewed && <ProposalReview proposal={reviewed} close={() => setReviewed(undefined)} />}
    </>
  );
}

function CommsArtifact({ artifact: { id, workspaceId, title } }: { artifact: DraftArtifact }) {
  const { t } = useTranslation();
  const [reviewed, setReviewed] = useState<CommsDraft>();
  const { error, call } = useCall();

  async function review() {
    const reply = await call(() => oruDesktop.changes.commsList(workspaceId));
    // The host answers with the drafts of the whole workspace, so this one is found by its id.
    // Without a match the state is undefined and no dialog opens.
    if (reply?.ok) setReviewed(reply.value.find((draft) => draft.id === id));
  }

  return (
    <>
      <UnreadArtifact title={title} line={t("changes.commsIntro")} failed={error !== null} onOpen={review} />
      {reviewed && <CommsReview draft={reviewed} close={() => setReviewed(undefined)} />}
    </>
  );
}

interface UnreadArtifactProps {
  title: string;
  line: string;
  failed: boolean;
  onOpen(): void;
}

/** All that the conversation itself knows of an artifact. */
function UnreadArtifact({ title, line, failed, onOpen }: UnreadArtifactProps) {
  const { t } = useTranslation();
  return (
    <Widget span="full" card aria-label={title}>
      <Head of="group" title={title} line={line} />
      {failed && <Notice variant="bad">{t("changes.loadError")}</Notice>}
      <Button size="short" className="mt-2 self-start" onClick={onOpen}>
        {t("changes.openReview")}
      </Button>
    </Widget>
  );
}
