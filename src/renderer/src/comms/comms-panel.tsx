/*
 * Lays out the messages tab: a head, the section tabs, a strip for errors and notes, and the
 * chosen section. These parts share the one panel store that usePanel supplies. They read their
 * state from it, and clicks go back through panel methods such as changeSection and refresh. Two
 * things are kept outside that store: whether the topics page takes the place of the whole tab,
 * and whether there is width for two panes. A refusal in the store goes before whatever section is
 * chosen.
 */
import { HostedConnectionPanel } from "@renderer/hosted/hosted-connection-panel";
import { Button, LinkButton } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { Notice } from "@renderer/kit/notice";
import { Page } from "@renderer/kit/page";
import { Toolbar } from "@renderer/kit/toolbar";
import { ViewTabs } from "@renderer/kit/view-tabs";
import { useAppStore } from "@renderer/store/app-store";
import { useElementMeasure } from "@renderer/util/element-measure";
import type { CommsRefusal } from "@shared/comms/refusals";
import type { HostedConnection } from "@shared/hosted/hosted-workspace";
import { Network, RefreshCw } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { CommsConversationBrowser } from "./conversations/conversation-browser";
import { OpenWorkspace } from "./open-workspace";
import { Connections } from "./sections/connections";
import { ListAndReader } from "./sections/list-and-reader";
import { isPanelBusy, type Panel } from "./sections/panel";
import { countTroubles } from "./sections/sections";
import { usePanel } from "./sections/use-panel";
import { CommsTopics } from "./topics/comms-topics";

/**
 * The limit itself counts as wide: a panel of 850 pixels has two panes, one of 849 has not.
 */
const TWO_PANES_PX = 850;
const hasTwoPanes = (panel: HTMLElement) => panel.clientWidth >= TWO_PANES_PX;

/** The user's private messages, and what they ask for. */
export function CommsPanel() {
  const { panel, workspaceId } = usePanel();
  // Undefined shows the sections; either mode replaces them with the topics page.
  const [topicsMode, setTopicsMode] = useState<"topics" | "brief">();
  const [wide, measured] = useElementMeasure(hasTwoPanes, false);

  // Must stay below the hooks, because React needs the same hooks in the same order on each
  // render. CommsPanel stays mounted while the topics are open, so going back shows the section
  // that the store holds by then.
  if (topicsMode)
    return <CommsTopics brief={topicsMode === "brief"} onBack={() => setTopicsMode(undefined)} />;
  // The key on SectionView builds it anew when the workspace changes. Without it, local state
  // further down, such as the search text or the open conversation of CommsConversationBrowser,
  // would carry over from one workspace to the next.
  return (
    <Page variant="fill" ref={measured}>
      <PanelHead panel={panel} />
      <SectionTabs panel={panel} onOpenTopics={setTopicsMode} />
      <Messages panel={panel} />
      <SectionView key={workspaceId} panel={panel} wide={wide} />
    </Page>
  );
}

function PanelHead({ panel }: { panel: Panel }) {
  const { t } = useTranslation();
  // Selects health alone, so that changes to other parts of the store don't render the head again.
  // Without health there is nothing to count, and the button bears its plain label instead of a
  // count of 0.
  const health = useStore(panel.store, (state) => state.health);
  return (
    <Head of="tab" title={t("commsView.title")} line={t("commsHome.private")}>
      <Toolbar>
        <Button icon={Network} onClick={() => panel.changeSection("connections")}>
          {health
            ? t("commsHome.connectionSummary", { count: countTroubles(health) })
            : t("commsHome.connections")}
        </Button>
        <Button icon={RefreshCw} onClick={panel.refresh}>
          {t("commsView.refresh")}
        </Button>
      </Toolbar>
    </Head>
  );
}

interface SectionTabsProps {
  panel: Panel;
  /**
   * Tells the parent to swap the whole page, unlike a change of tab, which goes through the store.
   */
  onOpenTopics(mode: "topics" | "brief"): void;
}

function SectionTabs({ panel, onOpenTopics }: SectionTabsProps) {
  const { t } = useTranslation();
  const { section, refusal } = useStore(panel.store);
  // Without a connection, the topics lead to where they are open. Any other refusal holds for them too.
  const hasTopics = refusal === null || refusal === "notConnected";
  // The topics tab has contents in SectionView like the others; the two buttons below the tabs are
  // an extra that leads to the separate topics page.
  return (
    <>
      <ViewTabs
        label={t("commsView.views")}
        value={section}
        tabs={[
          { value: "attention", label: t("commsHome.attention") },
          { value: "conversations", label: t("commsHome.conversations") },
          { value: "people", label: t("commsView.people") },
          { value: "topics", label: t("commsHome.topics") },
          { value: "connections", label: t("commsHome.connections") },
        ]}
        onChange={panel.changeSection}
      />
      {section === "topics" && hasTopics && (
        <Toolbar className="pt-3">
          <Button onClick={() => onOpenTopics("topics")}>{t("topics.topicList")}</Button>
          <Button onClick={() => onOpenTopics("brief")}>{t("topics.brief")}</Button>
        </Toolbar>
      )}
    </>
  );
}

function Messages({ panel }: { panel: Panel }) {
  const { t } = useTranslation();
  // Both are functions of t rather than finished texts, so a message that is already shown follows
  // a change of language.
  const { error, note } = useStore(panel.store);
  // Without this, the empty grid would still take up its top padding.
  if (!error && !note) return null;
  return (
    <div className="grid gap-2 pt-3">
      {error && (
        <Notice variant="bad" slim>
          {error(t)}
        </Notice>
      )}
      {note && (
        <p className="small quiet" role="status">
          {note(t)}
        </p>
      )}
    </div>
  );
}

/** In place of every section, where the host shows none of the messages. */
function Refusal({ refusal }: { refusal: CommsRefusal }) {
  const { t } = useTranslation();
  // Read from the app store, not from the panel. With no active workspace the notice stands alone,
  // since the connection panel needs an id.
  const workspaceId = useAppStore((state) => state.activeWorkspace?.id);
  return (
    <div className="scroll grid max-w-180 content-start gap-6 pt-4 pb-24">
      <Notice variant="bad" action={<OpenWorkspace as={LinkButton} suits={isOtherAccount} />}>
        {t(`commsView.refusals.${refusal}`)}
      </Notice>
      {workspaceId && <HostedConnectionPanel workspaceId={workspaceId} />}
    </div>
  );
}

/**
 * Holds for connections of another account than the active one. Without an active connection the
 * right side is undefined, so one with any account id passes.
 */
const isOtherAccount = ({ binding }: HostedConnection, active?: HostedConnection) =>
  binding.accountId !== active?.binding.accountId;

/**
 * The order of the checks matters. A refusal comes first and so hides even the connections
 * section, which is why Refusal brings a connection panel of its own. Attention, people and topics
 * share ListAndReader; what is left at the end is conversations.
 */
function SectionView({ panel, wide }: { panel: Panel; wide: boolean }) {
  const state = useStore(panel.store);
  if (state.refusal) return <Refusal refusal={state.refusal} />;
  if (state.section === "connections") return <Connections panel={panel} />;
  if (state.section !== "conversations") return <ListAndReader panel={panel} wide={wide} />;
  // The browser's own links to people, topics and connections call changeSection just as the tabs
  // do, so the tabs above stay in step with them.
  return (
    <CommsConversationBrowser
      data={state.data.conversations}
      loading={isPanelBusy(state)}
      request={panel.request}
      onLoadMore={panel.loadMoreConversations}
      onOpenPeople={() => panel.changeSection("people")}
      onOpenTopics={() => panel.changeSection("topics")}
      onOpenConnections={() => panel.changeSection("connections")}
    />
  );
}
