/*
 * Shows the open topic with its heading, actions, warnings and the chosen tab. `view` holds the
 * loaded topic, while `topics.store` holds the state of the screen, such as the tab and whether
 * the user is explaining. Requests go through `topics.run`, and the ones that ask for new
 * proposals then call `topics.changed`. A historical view can be read and reloaded, but its
 * actions are locked.
 */
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { Notice } from "@renderer/kit/notice";
import { Toolbar } from "@renderer/kit/toolbar";
import { useFocusIfLost } from "@renderer/kit/use-returned-focus";
import { ViewTabs } from "@renderer/kit/view-tabs";
import { localTime } from "@renderer/util/local-time";
import { RefreshCw } from "lucide-react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { AcceptedClaims } from "./accepted-claims";
import { ProposedChanges } from "./proposed-changes";
import { editTopic } from "./proposing";
import { changeTopics } from "./requests";
import { TopicFeedback } from "./topic-feedback";
import { TopicHistory } from "./topic-history";
import { TopicSources } from "./topic-sources";
import { isHistorical, pendingProposals } from "./topic-view";
import { areTopicsBusy, type TopicProps, type TopicTab } from "./topics";

/**
 * The record type demands a component for each `TopicTab`, and all take the same props, so the
 * detail can render whichever is chosen without knowing it.
 */
const TABS: Record<TopicTab, (props: TopicProps) => React.ReactNode> = {
  now: AcceptedClaims,
  changes: ProposedChanges,
  history: TopicHistory,
  sources: TopicSources,
};

export function TopicDetail({ topics, view }: TopicProps) {
  const { t, i18n } = useTranslation();
  const state = useStore(topics.store);
  const { tab, items, openId, isExplaining } = state;
  const titleRef = useFocusIfLost<HTMLHeadingElement>();
  const { digest, revision, at, payload } = view.topic;
  // The title in the topic itself comes first. If that is empty, the list entry with the open id
  // supplies one, and without such an entry the title stays empty.
  const title = payload.topic.title || (items.find(({ id }) => id === openId)?.title ?? "");
  // Used only from revision 1 on; at revision 0 the heading says that the creation is pending.
  const reviewed = { version: revision, time: localTime(at, i18n.language) };
  // The capital letter matters: JSX would take `tab` for an HTML element.
  const Tab = TABS[tab];
  // The digest as key mounts the feedback anew when the accepted version changes, so no component
  // state from the former version carries over. Changing tabs also clears `feed`.
  return (
    <article aria-label={title}>
      <Head
        of="tab"
        title={title}
        titleRef={titleRef}
        line={revision ? t("topics.lastReviewed", reviewed) : t("topics.creationPending")}
      >
        <Button
          variant="bare"
          icon={RefreshCw}
          disabled={areTopicsBusy(state)}
          onClick={() => topics.run(() => topics.open(openId))}
        >
          {t("topics.reload")}
        </Button>
      </Head>
      <Actions topics={topics} view={view} />
      <Warnings topics={topics} view={view} />
      {isExplaining && <TopicFeedback key={digest} topics={topics} view={view} />}
      <ViewTabs
        label={t("topics.views")}
        value={tab}
        tabs={[
          { value: "now", label: t("topics.now") },
          { value: "changes", label: `${t("topics.changes")} (${pendingProposals(view).length})` },
          { value: "history", label: t("topics.history") },
          { value: "sources", label: t("topics.sources") },
        ]}
        onChange={(chosen) => topics.store.setState({ tab: chosen, feed: null })}
      />
      <Tab topics={topics} view={view} />
    </article>
  );
}

function Actions({ topics, view }: TopicProps) {
  const { t } = useTranslation();
  const state = useStore(topics.store);
  const { openId, isExplaining } = state;
  const { digest, revision, payload } = view.topic;
  // Stricter than the reload button, which waits only while the topics are busy and still works in
  // a historical view.
  const isLocked = areTopicsBusy(state) || isHistorical(view);
  // Preparing and discovering need an accepted version; explaining does not, and editing asks only
  // for a title in the topic itself.
  const isAccepted = revision > 0;
  // Returns a click handler for one of the two requests, which differ in nothing but their name.
  const ask = (op: "prepare" | "discover") => () =>
    topics.run(async () => {
      // What is expected here is the digest, not the number in `revision`.
      await changeTopics(op, { topic_id: openId, expected_revision: digest });
      // Names the tab where proposals wait for review. It runs only if the request did not throw.
      await topics.changed(openId, "changes");
    });
  // The explain button only flips a flag in the store; the detail above reads it and shows the
  // feedback.
  return (
    <Toolbar className="mb-5">
      <Button
        aria-expanded={isExplaining}
        disabled={isLocked}
        onClick={() => topics.store.setState({ isExplaining: !isExplaining })}
      >
        {t("topics.explain")}
      </Button>
      <Button disabled={isLocked || !payload.topic.title} onClick={() => editTopic(topics, view)}>
        {t("topics.editSources")}
      </Button>
      <Button disabled={isLocked || !isAccepted} onClick={ask("prepare")}>
        {t("topics.prepare")}
      </Button>
      <Button disabled={isLocked || !isAccepted} onClick={ask("discover")}>
        {t("topics.discover")}
      </Button>
    </Toolbar>
  );
}

function Warnings({ topics, view }: TopicProps) {
  const { t, i18n } = useTranslation();
  // Selects this one field, so other changes in the store do not render the warnings again. Its
  // value is also part of the text key for the historical notice.
  const mode = useStore(topics.store, (state) => state.viewMode);
  return (
    <>
      {isHistorical(view) && (
        <Notice variant="warn" className="mb-3">
          {t(`topics.${mode}`)} · {localTime(view.cutoff, i18n.language)}
        </Notice>
      )}
      {view.warnings.map((warning, index) => (
        <Notice key={warning.claim_id || index} variant="warn" className="mb-3">
          {t("topics.sourceChanged", { id: warning.claim_id })}
        </Notice>
      ))}
    </>
  );
}
