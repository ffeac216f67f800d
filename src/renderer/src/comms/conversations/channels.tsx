/*
 * Draws the column of sources beside the conversation list, with links to other sections below it.
 * It holds no state: the parent passes in the chosen key, and a click hands a key back through
 * onChoose.
 */
import { Row } from "@renderer/kit/row";
import { Layers, type LucideIcon, MessagesSquare, Network, Users } from "lucide-react";
import { useTranslation } from "react-i18next";
import { sourceKeyIcon } from "../channel-icons";
import { ALL_SOURCES, type ConversationSource } from "./conversation-model";
import { sourceLabel } from "./source-label";

interface ChannelsProps {
  sources: ConversationSource[];
  /** Null while none could be read. */
  total: number | null;
  /**
   * The key of the chosen source, or ALL_SOURCES. It is compared with the row keys to mark the
   * pressed one.
   */
  source: string;
  onChoose(key: string): void;
  onOpenPeople(): void;
  onOpenTopics(): void;
  onOpenConnections(): void;
}

/** Beside the list where there is room: the sources of the conversations, and other ways to find one. */
export function Channels({ sources, total, source, onChoose, ...ways }: ChannelsProps) {
  const { t } = useTranslation();
  // A plain function that returns a row, not a component, so it may use t and source from here.
  // The key serves React, the comparison and onChoose alike, and so must be unique among the rows.
  const channel = (key: string, icon: LucideIcon, label: string, count: number | null) => (
    <Row
      key={key}
      icon={icon}
      label={label}
      more={count}
      aria-pressed={key === source}
      className={key === source ? "bg-wash-hover" : undefined}
      onClick={() => onChoose(key)}
    />
  );
  // The counts of the sources add up to the total, as a conversation belongs to exactly one
  // source. They grow as further pages are loaded, which the line at the bottom tells the user.
  return (
    <aside
      aria-label={t("commsBrowser.sources")}
      className="scroll flex w-56 shrink-0 flex-col border-r border-border p-2"
    >
      <h2 className="caption px-2">{t("commsBrowser.sources")}</h2>
      {channel(ALL_SOURCES, MessagesSquare, t("commsBrowser.allSources"), total)}
      {sources.map(({ key, account, count }) =>
        channel(key, sourceKeyIcon(key), sourceLabel(t, key, account), count),
      )}
      <h2 className="caption mt-4 px-2">{t("commsBrowser.browse")}</h2>
      <Row icon={Users} label={t("commsBrowser.byPerson")} onClick={ways.onOpenPeople} />
      <Row icon={Layers} label={t("commsBrowser.byTopic")} onClick={ways.onOpenTopics} />
      <Row icon={Network} label={t("commsHome.connections")} onClick={ways.onOpenConnections} />
      <p className="small quiet mt-auto px-2 pt-4 pb-2">{t("commsBrowser.loadedCounts")}</p>
    </aside>
  );
}
