/*
 * Holds the whole view of the topics and decides what is on screen. It creates one topics object
 * for each mount and hands it to the navigation and to the brief, the list or the detail, which
 * share its store. The brief goes first, then the list while no topic is open, then the detail
 * once its view has been read. Busy and failed come from the same store, so a task started
 * anywhere below shows up here.
 */
import { Head } from "@renderer/kit/head";
import { Notice } from "@renderer/kit/notice";
import { Page } from "@renderer/kit/page";
import { Select } from "@renderer/kit/select";
import { ViewTabs } from "@renderer/kit/view-tabs";
import type { TopicScope } from "@shared/comms/topic-request";
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { BackButton } from "./back-button";
import { BriefPreview } from "./brief-preview";
import type { Gate } from "./gate";
import { scopeLabel } from "./labels";
import { TopicDetail } from "./topic-detail";
import { TopicList } from "./topic-list";
import { areTopicsBusy, createTopics, type Topics } from "./topics";

/**
 * Here "all" is a choice, because this filters the list; the form for a topic leaves it out.
 */
const SCOPES: TopicScope[] = ["all", "personal", "family", "work"];

interface TopicWorkspaceProps {
  initialBrief: boolean;
  /** The account and workspace that the topics belong to. */
  owner: string;
  /**
   * Its store tells whether the connection is shut, which topics.isInterrupted uses.
   */
  gate: Gate;
  onBack(): void;
}

export function TopicWorkspace({ initialBrief, owner, gate, onBack }: TopicWorkspaceProps) {
  const { t, i18n } = useTranslation();
  // Created once, so later changes of these three props have no effect on it. Another owner needs
  // a new mount.
  const [topics] = useState(() => createTopics(initialBrief, owner, gate));
  const state = useStore(topics.store);
  const busy = areTopicsBusy(state);
  // Start returns the cleanup, which drops replies still on their way. Outside that span open and
  // changed return without doing anything.
  useEffect(() => topics.start(), [topics]);
  // The language is a dependency so that the list is read again when it changes. The void matters:
  // an effect may return only a cleanup, not a promise. loadList handles its own failure and isn't
  // counted as a task.
  useEffect(() => void topics.loadList(), [topics, i18n.language]);

  // While a topic is being read its view is null, and none of the three parts is rendered. Each
  // reread therefore unmounts the detail and all local state in it.
  return (
    <Page>
      <BackButton onBack={onBack} />
      <Head of="tab" title={t("topics.title")} line={t("topics.ownerOnly")}>
        <p className="small quiet" role="status">
          {busy && t("topics.working")}
        </p>
      </Head>
      <Navigation topics={topics} />
      {state.failed && (
        <Notice variant="bad" className="sticky top-2 z-10 mb-5">
          {t("topics.failed")}
        </Notice>
      )}
      {state.showsBrief && <BriefPreview topics={topics} />}
      {!state.showsBrief && !state.openId && <TopicList topics={topics} />}
      {!state.showsBrief && state.openId && state.view && <TopicDetail topics={topics} view={state.view} />}
    </Page>
  );
}

function Navigation({ topics }: { topics: Topics }) {
  const { t } = useTranslation();
  const state = useStore(topics.store);
  // Both tabs leave the open topic and drop a read that is still running, so its late reply can't
  // bring the topic back. A change of scope clears the brief, which was made for the scope before,
  // and reloads the list.
  return (
    <ViewTabs
      label={t("topics.title")}
      value={state.showsBrief ? "brief" : "topics"}
      tabs={[
        { value: "topics", label: t("topics.topicList") },
        { value: "brief", label: t("topics.brief") },
      ]}
      onChange={(place) => (place === "brief" ? topics.showBrief() : topics.showList())}
    >
      <Select
        bare
        short
        className="ml-auto"
        aria-label={t("topics.scope")}
        value={state.scope}
        disabled={areTopicsBusy(state)}
        options={SCOPES.map((value) => ({ value, label: scopeLabel(value, t) }))}
        onChange={topics.changeScope}
      />
    </ViewTabs>
  );
}
