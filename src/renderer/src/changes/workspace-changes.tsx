/*
 * Lists a workspace's change proposals and its message drafts under two tabs. Both lists are read
 * and kept current by useChangesRead whichever tab is shown, so a failure of either is told above
 * both. The segments in the heading set the tab, which picks the list below.
 */
import { Badge } from "@renderer/kit/badge";
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { Notice } from "@renderer/kit/notice";
import { Segments } from "@renderer/kit/segments";
import { showHidden } from "@renderer/kit/show-hidden";
import { Waiting } from "@renderer/kit/waiting";
import { Widget, Widgets } from "@renderer/kit/widgets";
import type { ChangeProposal } from "@shared/changes/change-proposals";
import type { CommsDraft } from "@shared/changes/comms-drafts";
import type { IpcResult } from "@shared/ipc/ipc-result";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { CommsReview } from "./comms-review";
import { ProposalCard } from "./proposal-card";
import { useChangesRead } from "./use-changes-read";

type Tab = "changes" | "comms";

/** A workspace whose content nobody has begun has no drafts either. */
async function listed<Draft>(asked: Promise<IpcResult<Draft[]>>): Promise<IpcResult<Draft[]>> {
  // Only the uninitialized error becomes an empty list. Any other failure passes through, so the
  // notice appears instead of a claim that there is nothing.
  const reply = await asked;
  return !reply.ok && reply.error === "uninitialized" ? { ok: true, value: [] } : reply;
}

/** What was drafted in a workspace and waits for the user. */
export function WorkspaceChanges({ workspaceId }: { workspaceId: string }) {
  const { t } = useTranslation();
  const [tab, setTab] = useState<Tab>("changes");
  const proposals = useChangesRead(workspaceId, "proposals", () =>
    listed(oruDesktop.changes.list(workspaceId)),
  );
  // Its own key keeps this read apart from the proposals of the same workspace.
  const drafts = useChangesRead(workspaceId, "drafts", () =>
    listed(oruDesktop.changes.commsList(workspaceId)),
  );
  // Serves the waiting text alone, so a slow read on the other tab doesn't show here.
  const shown = tab === "changes" ? proposals : drafts;
  // The waiting text needs loading without a value: while a list is read again, the last one stays
  // in place. After a failed read the notice can therefore stand above a list that is still shown.
  return (
    <section className="mb-8">
      <Head title={t("changes.title")}>
        <Segments<Tab>
          label={t("changes.title")}
          value={tab}
          options={[
            { value: "changes", label: t("changes.title") },
            { value: "comms", label: t("changes.comms") },
          ]}
          onChange={setTab}
        />
      </Head>
      {(proposals.error ?? drafts.error) && (
        <Notice variant="bad" className="mb-3">
          {t("changes.loadError")}
        </Notice>
      )}
      {shown.loading && !shown.value && <Waiting>{t("common.loading")}</Waiting>}
      {tab === "changes" && proposals.value && <Proposals proposals={proposals.value} />}
      {tab === "comms" && drafts.value && <Drafts drafts={drafts.value} />}
    </section>
  );
}

/**
 * Mounted only once a list has arrived, so the empty text doesn't appear while the first read is
 * still under way.
 */
function Proposals({ proposals }: { proposals: ChangeProposal[] }) {
  const { t } = useTranslation();
  if (proposals.length === 0) return <p className="quiet">{t("changes.empty")}</p>;
  return (
    <Widgets>
      {proposals.map((proposal) => (
        <ProposalCard key={proposal.id} proposal={proposal} />
      ))}
    </Widgets>
  );
}

function Drafts({ drafts }: { drafts: CommsDraft[] }) {
  const { t } = useTranslation();
  // Holds the draft as it was when its button was pressed, not just an id, so the open review
  // keeps that object when the list is read again. Leaving the tab unmounts this component and
  // ends the review with it.
  const [reviewed, setReviewed] = useState<CommsDraft>();
  return (
    <>
      <p className="quiet mb-3">{t("changes.commsIntro")}</p>
      {drafts.length === 0 && <p className="quiet">{t("changes.commsEmpty")}</p>}
      <Widgets>
        {drafts.map((draft) => (
          <Widget key={draft.id} span="full" card>
            <Head of="group" title={showHidden(draft.subject)}>
              {draft.status === "ready" ? (
                <Badge variant="good">{t("changes.awaitingDelivery")}</Badge>
              ) : (
                <Badge>{t("changes.draft")}</Badge>
              )}
            </Head>
            <Button size="short" className="mt-2 self-start" onClick={() => setReviewed(draft)}>
              {t("changes.reviewDraft")}
            </Button>
          </Widget>
        ))}
      </Widgets>
      {reviewed && <CommsReview key={reviewed.id} draft={reviewed} close={() => setReviewed(undefined)} />}
    </>
  );
}
