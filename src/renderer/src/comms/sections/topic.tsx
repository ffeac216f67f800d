import { Button } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { Item, Items } from "@renderer/kit/item";
import { Toolbar } from "@renderer/kit/toolbar";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { sourceIcon } from "../channel-icons";
import { Excerpts } from "./excerpts";
import { isPanelBusy, type Panel } from "./panel";
import type { ListItem } from "./section-replies";

const MAX_EVIDENCE = 12;

interface TopicProps {
  panel: Panel;
  selected: ListItem;
}

export function Topic({ panel, selected }: TopicProps) {
  const { t } = useTranslation();
  const context = useStore(panel.store, (state) => state.context);
  const conversations = context?.conversations ?? [];
  const evidence = context?.evidence.slice(0, MAX_EVIDENCE) ?? [];
  return (
    <>
      {selected.description && <p className="read">{selected.description}</p>}
      <p className="quiet">
        {selected.topic_type} · {selected.origin}
      </p>
      {conversations.length > 0 && (
        <Items className="w-full">
          {conversations.map((feed, index) => (
            <Item
              key={feed.id || index}
              icon={sourceIcon(feed.channel)}
              title={`${feed.channel} · ${feed.name}`}
              onOpen={() => panel.store.setState({ feed })}
            />
          ))}
        </Items>
      )}
      {evidence.length > 0 && (
        <Disclosure title={t("commsView.evidenceBrief")} className="w-full">
          <Excerpts evidence={evidence} />
        </Disclosure>
      )}
    </>
  );
}

/** The suggestion that something belongs to a topic. */
export function TopicLink({ panel, selected }: TopicProps) {
  const { t } = useTranslation();
  const busy = useStore(panel.store, isPanelBusy);
  const decide = (decision: "accept" | "reject") =>
    panel.mutate({ kind: "reviewLink", id: selected.id, decision });
  return (
    <>
      <p className="soft">{t("commsHome.linkOnly")}</p>
      <div>
        <Excerpts evidence={selected.evidence} />
      </div>
      <Toolbar>
        <Button variant="primary" disabled={busy} onClick={() => decide("accept")}>
          {t("commsView.accept")}
        </Button>
        <Button disabled={busy} onClick={() => decide("reject")}>
          {t("commsView.reject")}
        </Button>
      </Toolbar>
    </>
  );
}
