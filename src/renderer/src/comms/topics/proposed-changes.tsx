/*
 * Lists the sources that still need an assessment, then a review packet for each pending proposal.
 * Each packet gets the accepted version to compare with, and reports a save to `topics.changed`.
 */
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { Quote } from "./quote";
import { ReviewPacket } from "./review-packet";
import { isHistorical, pendingProposals } from "./topic-view";
import { areTopicsBusy, type TopicProps } from "./topics";

/** What waits for the user's decision. */
export function ProposedChanges({ topics, view }: TopicProps) {
  const { t } = useTranslation();
  // Reads the whole store, so the packets lock as soon as the topics are busy; a historical view
  // locks them too.
  const state = useStore(topics.store);
  return (
    <>
      {view.unassessed.map((source, index) => (
        <section key={source.source_id || index} className="mb-4">
          <p className="font-medium">{t("topics.stillNeedsReview")}</p>
          <Quote>{source.text}</Quote>
        </section>
      ))}
      {pendingProposals(view).map((packet, index) => (
        <ReviewPacket
          key={packet.id || index}
          owner={topics.owner}
          packet={packet}
          current={view.topic}
          disabled={areTopicsBusy(state) || isHistorical(view)}
          run={topics.run}
          onSaved={() => topics.changed(state.openId)}
        />
      ))}
    </>
  );
}
