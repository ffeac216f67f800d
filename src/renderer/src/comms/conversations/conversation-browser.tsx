/*
 * Shows the loaded conversations as a list that can be narrowed by source and text, with the
 * selected one open beside it. The source, query and selection live here, while Channels and
 * ConversationList just display them and report changes. Sources and matches are worked out from
 * the loaded items on each render, so they follow when a page is added. The measured width decides
 * whether the sources get a column and whether list and reader stand side by side.
 */
import { EmptyState } from "@renderer/kit/empty-state";
import { ListDetail } from "@renderer/kit/list-detail";
import { readClientWidth, useElementMeasure } from "@renderer/util/element-measure";
import { MessageCircle } from "lucide-react";
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import type { requestComms } from "../request";
import { useReaderFocus } from "../sections/use-reader-focus";
import { CommsClientSharePanel } from "../sharing/client-share-panel";
import { CommsMemoryPanel } from "../sharing/memory-panel";
import { Channels } from "./channels";
import type { Conversation, Conversations } from "./conversation";
import { ConversationList } from "./conversation-list";
import { ALL_SOURCES, conversationSources, filterConversations } from "./conversation-model";
import { CommsFeedReader } from "./feed-reader";

/**
 * From 1100 pixels the sources have their own column. From 690 to 1099 they move into the list's
 * select, and below 690 list and reader share a single pane.
 */
const WIDE_PX = 1100;
const MEDIUM_PX = 690;

interface CommsConversationBrowserProps {
  /** Those that are loaded; undefined while none could be read. */
  data: Conversations | undefined;
  loading: boolean;
  request: typeof requestComms;
  onLoadMore(): void;
  onOpenPeople(): void;
  onOpenTopics(): void;
  onOpenConnections(): void;
}

/** All conversations of the index, and the one that is read. */
export function CommsConversationBrowser({
  data,
  loading,
  request,
  onLoadMore,
  ...ways
}: CommsConversationBrowserProps) {
  const { t } = useTranslation();
  const [width, area] = useElementMeasure(readClientWidth, 0);
  // What the user last chose. Below, source is the one in effect, after a check that it still
  // exists.
  const [chosen, setChosen] = useState(ALL_SOURCES);
  const [query, setQuery] = useState("");
  // Keeps the conversation itself, not just its id, so the reader stays open even if the list is
  // read anew without it.
  const [selected, setSelected] = useState<Conversation | null>(null);
  const panes = useRef<HTMLDivElement>(null);
  useReaderFocus(panes, selected);

  const conversations = data?.items ?? [];
  // Null means that nothing could be read, 0 that there are no conversations; the list words the
  // two differently.
  const total = data ? conversations.length : null;
  const sources = conversationSources(conversations);
  // A source can be gone after the list was read anew. It must not narrow the list again when a later page brings it back.
  const source = sources.some(({ key }) => key === chosen) ? chosen : ALL_SOURCES;
  // Setting state while rendering makes React render again at once. It can't loop: the next pass
  // has ALL_SOURCES in both, so they are equal.
  if (source !== chosen) setChosen(source);
  const isWide = width >= WIDE_PX;
  const isNarrow = width < MEDIUM_PX;

  // Closes the open conversation, as it may not belong to the new source.
  function chooseSource(key: string) {
    setChosen(key);
    setSelected(null);
  }

  // Runs on each change of the text, so typing closes the reader too.
  function search(text: string) {
    setQuery(text);
    setSelected(null);
  }

  // The key on the detail pane gives another conversation fresh sharing panels and a fresh reader.
  // The reader gets the list's current entry rather than the selected one, because a changed
  // latest_at is what makes it load new messages.
  return (
    <section ref={area} aria-label={t("commsBrowser.browser")} className="flex min-h-0 flex-1 px-0">
      {isWide && (
        <Channels sources={sources} total={total} source={source} onChoose={chooseSource} {...ways} />
      )}
      <div ref={panes} className="flex min-w-0 flex-1">
        <ListDetail
          label={t("commsView.list")}
          listWidth={isWide ? "350px" : "42%"}
          single={isNarrow}
          bare
          list={
            <ConversationList
              found={filterConversations(conversations, source, query)}
              sources={isWide ? null : sources}
              total={total}
              loading={loading}
              hasMore={Boolean(data?.next_cursor)}
              {...{ source, query, selected, onLoadMore }}
              onChoose={chooseSource}
              onSearch={search}
              onSelect={setSelected}
            />
          }
          placeholder={
            !isNarrow && (
              <EmptyState icon={MessageCircle} title={t("commsBrowser.selectConversation")}>
                {t("commsBrowser.privateReader")}
              </EmptyState>
            )
          }
        >
          {selected && (
            <div key={selected.id} className="detail scroll flex flex-col pb-0">
              <div className="mb-4 flex shrink-0 flex-wrap gap-x-4 gap-y-2">
                <CommsMemoryPanel conversation={selected} request={request} />
                <CommsClientSharePanel conversation={selected} request={request} />
              </div>
              <CommsFeedReader
                // As the list has it by now.
                feed={conversations.find(({ id }) => id === selected.id) ?? selected}
                request={request}
                onBack={() => setSelected(null)}
                pane
              />
            </div>
          )}
        </ListDetail>
      </div>
    </section>
  );
}
