import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { rows, str } from "../replies";
import { Quote } from "./quote";
import { ReviewPacket } from "./review-packet";
import { currentVersion, isHistorical, pendingProposals } from "./topic-view";
import { isBusy, type TopicProps } from "./topics";

/** What waits for the user's decision. */
export function ProposedChanges({ topics, view }: TopicProps) {
  const { t } = useTranslation();
  const state = useStore(topics.store);
  return (
    <>
      {rows(view.unassessed).map((source, index) => (
        <section key={str(source.source_id) || index} className="mb-4">
          <p className="font-medium">{t("topics.stillNeedsReview")}</p>
          <Quote>{str(source.text)}</Quote>
        </section>
      ))}
      {pendingProposals(view).map((packet, index) => (
        <ReviewPacket
          key={str(packet.id) || index}
          packet={packet}
          current={currentVersion(view)}
          disabled={isBusy(state) || isHistorical(view)}
          run={topics.run}
          onSaved={() => topics.changed(state.openId)}
        />
      ))}
    </>
  );
}
