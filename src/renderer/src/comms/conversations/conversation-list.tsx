/*
 * Shows the conversations that the parent has already filtered, below a search field and, where
 * the sources have no column, a select for them. All choices go up through callbacks, and the
 * component keeps no selection or query itself. Arrow keys move the focus between rows without
 * opening any. Each row is put together from the conversation's newest message and from the names
 * linked to its loaded messages.
 */
import { Button } from "@renderer/kit/button";
import { Field } from "@renderer/kit/field";
import { Head } from "@renderer/kit/head";
import { Item, Items } from "@renderer/kit/item";
import { Select } from "@renderer/kit/select";
import { Waiting } from "@renderer/kit/waiting";
import { useToday } from "@renderer/util/use-today";
import { Search } from "lucide-react";
import type { KeyboardEvent } from "react";
import { useTranslation } from "react-i18next";
import { sourceKeyIcon } from "../channel-icons";
import { dayOrTime } from "../times";
import type { Conversation } from "./conversation";
import {
  ALL_SOURCES,
  type ConversationSource,
  conversationPreview,
  conversationSource,
  recentReviewedContexts,
} from "./conversation-model";
import { sourceLabel } from "./source-label";

const MAX_QUERY = 200;
const SHOWN_CONTEXTS = 2;

interface ConversationListProps {
  /** Those that match the source and the query. */
  found: Conversation[];
  /** Null where they stand in a column of their own. */
  sources: ConversationSource[] | null;
  /** Of all loaded conversations; null while none could be read. */
  total: number | null;
  /**
   * The key of the source in effect, or ALL_SOURCES.
   */
  source: string;
  query: string;
  selected: Conversation | null;
  /**
   * True during a further page as well, when the rows stay and just the button for more is
   * disabled.
   */
  loading: boolean;
  hasMore: boolean;
  onChoose(source: string): void;
  onSearch(query: string): void;
  onSelect(conversation: Conversation): void;
  onLoadMore(): void;
}

export function ConversationList({
  found,
  sources,
  total,
  source,
  query,
  selected,
  loading,
  hasMore,
  onChoose,
  onSearch,
  onSelect,
  onLoadMore,
}: ConversationListProps) {
  const { t } = useTranslation();
  // Taken once here and handed to the rows, so that they all judge by the same day whether to show
  // a date or a time.
  const today = useToday();
  // Undefined when sources is null, which also leaves out the select.
  const options = sources?.map(({ key, account, count }) => ({
    value: key,
    label: `${sourceLabel(t, key, account)} · ${count}`,
  }));
  const allSources = t("commsBrowser.allSources");
  // Reads like "All · 12" once a total is known. While it is null the name stands alone, so that
  // no false 0 appears.
  const all = { value: ALL_SOURCES, label: total === null ? allSources : `${allSources} · ${total}` };
  // The waiting text appears only while nothing is loaded. The text for no matches needs a
  // finished load and a known total, so after a failed first read neither is shown, and the error
  // is left to the panel's own notice.
  return (
    <>
      <Head title={t("commsHome.conversations")}>
        {total !== null && (
          <span className="small quiet">{t("commsBrowser.loadedCount", { count: total })}</span>
        )}
      </Head>
      <div className="flex gap-2 px-2">
        <Field
          className="min-w-0 flex-1"
          icon={Search}
          aria-label={t("commsBrowser.filterLoaded")}
          placeholder={t("commsBrowser.filterLoaded")}
          maxLength={MAX_QUERY}
          value={query}
          onChange={(event) => onSearch(event.target.value)}
        />
        {options && (
          <Select
            short
            className="max-w-1/2"
            aria-label={t("commsBrowser.sources")}
            value={source}
            options={[all, ...options]}
            onChange={onChoose}
          />
        )}
      </div>
      <div className="scroll">
        {loading && !total && (
          <div className="px-2">
            <Waiting>{t("commsView.loading")}</Waiting>
          </div>
        )}
        {!loading && total !== null && found.length === 0 && (
          <p className="quiet px-2">{t("commsBrowser.noMatches")}</p>
        )}
        <Items onKeyDown={moveFocus}>
          {found.map((conversation, index) => (
            <ConversationItem
              key={conversation.id || index}
              conversation={conversation}
              today={today}
              current={selected !== null && conversation.id === selected.id}
              onOpen={() => onSelect(conversation)}
            />
          ))}
        </Items>
        {hasMore && (
          <Button variant="bare" className="mt-2 ml-6" disabled={loading} onClick={onLoadMore}>
            {t("commsBrowser.loadMore")}
          </Button>
        )}
      </div>
    </>
  );
}

/** The arrow keys go from conversation to conversation. */
function moveFocus(event: KeyboardEvent<HTMLElement>): void {
  // Any other key gives 0 and is left alone by the check below.
  const step = event.key === "ArrowDown" ? 1 : event.key === "ArrowUp" ? -1 : 0;
  // Found by the attribute that ConversationItem sets; the two must stay in step. The rows come in
  // document order, which is the order on screen.
  const items = [...event.currentTarget.querySelectorAll("[data-conversation-row]")];
  // The focus is usually on a button inside the row, hence contains rather than a comparison. It
  // is -1 when the focus lies outside the rows.
  const at = items.findIndex((item) => item.contains(document.activeElement));
  if (!step || at < 0) return;
  // Undefined past either end: with three rows, down from index 2 asks for 3 and up from 0 asks
  // for -1. The focus doesn't wrap around.
  const next = items[at + step];
  if (!next) return;
  // Comes after the checks, so the page scrolls as usual when there is no row to go to.
  event.preventDefault();
  next.querySelector("button")?.focus();
}

interface ConversationItemProps {
  conversation: Conversation;
  today: string;
  current: boolean;
  onOpen(): void;
}

function ConversationItem({ conversation, today, current, onOpen }: ConversationItemProps) {
  const { t, i18n } = useTranslation();
  const key = conversationSource(conversation);
  const { name, chat_id, account, latest_at: latestAt, items } = conversation;
  // Undefined for a conversation without items, which the lines below allow for.
  const newest = items[0];
  // Cut after the duplicates are gone, so that two different names are shown where there are two.
  const names = recentReviewedContexts(conversation).slice(0, SHOWN_CONTEXTS);
  // Falsy for the owner's own messages and for an unnamed sender; the preview then has no name
  // before it.
  const sender = newest && !newest.from_me && newest.sender;
  // Without text, the last message's attachments decide between the wording for media and the one
  // for no preview.
  const preview =
    conversationPreview(conversation) ||
    t(newest?.attachments.length ? "commsBrowser.mediaOnly" : "commsBrowser.noPreview");
  return (
    <Item
      data-conversation-row
      icon={sourceKeyIcon(key)}
      title={name || chat_id}
      current={current}
      onOpen={onOpen}
      actions={
        <time className="small quiet" dateTime={latestAt}>
          {dayOrTime(latestAt, i18n.language, today)}
        </time>
      }
    >
      {names.length > 0 && (
        <span className="small quiet cut">
          {t("commsBrowser.taggedRecently", { names: names.join(" · ") })}
        </span>
      )}
      <span className="quiet cut">
        {sourceLabel(t, key, account)} · {sender && `${sender}: `}
        {preview}
      </span>
    </Item>
  );
}
