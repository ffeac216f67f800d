import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { ArrowLeft } from "lucide-react";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { CommsFeedReader } from "../conversations/feed-reader";
import { CommsPersonProfile } from "../people/person-profile";
import { moment } from "../times";
import { AttentionItem } from "./attention-item";
import { ContactCandidate } from "./contact-candidate";
import type { Panel, PanelState } from "./panel";
import type { ListItem } from "./section-replies";
import type { Selected } from "./sections";
import { Topic, TopicLink } from "./topic";

interface ReaderProps {
  panel: Panel;
  selected: Selected;
}

export function Reader({ panel, selected }: ReaderProps) {
  const { t } = useTranslation();
  return (
    <section aria-label={t("commsView.context")}>
      <ReaderContent panel={panel} selected={selected} />
    </section>
  );
}

function ReaderContent({ panel, selected }: ReaderProps) {
  const state = useStore(panel.store);
  const { section, reviewing, feed } = state;
  const close = () => panel.store.setState({ selected: null });
  const { id, name, cloudId } = selected;

  // A contact that was just created opens even over the queue of those to review.
  if (section === "people" && (!reviewing || cloudId))
    return (
      <CommsPersonProfile
        key={id}
        personId={id}
        directCloudId={cloudId || undefined}
        name={name}
        onBack={panel.closeProfile}
        onOpenConnections={() => panel.changeSection("connections")}
      />
    );
  if (feed)
    return (
      <CommsFeedReader
        key={feed.id}
        feed={feed}
        request={panel.requestFromFeed}
        onBack={() => panel.store.setState({ feed: null })}
      />
    );
  return (
    <Card item={selected} onBack={close}>
      <CardContent panel={panel} selected={selected} place={state} />
    </Card>
  );
}

function CardContent({ place: { section, reviewing }, ...rest }: ReaderProps & { place: PanelState }) {
  if (section === "attention") return <AttentionItem {...rest} />;
  if (section === "people") return <ContactCandidate {...rest} />;
  return reviewing ? <TopicLink {...rest} /> : <Topic {...rest} />;
}

interface CardProps {
  item: ListItem;
  onBack(): void;
  children: ReactNode;
}

function Card({ item, onBack, children }: CardProps) {
  const { t, i18n } = useTranslation();
  const when = moment(item.source_at || item.at, i18n.language);
  return (
    <>
      <Button variant="bare" size="short" icon={ArrowLeft} className="mb-2 -ml-2.5" onClick={onBack}>
        {t("commsView.backToList")}
      </Button>
      <Head
        of="tab"
        title={item.proposed_action || item.name || item.title || item.display_name}
        line={[item.channel, item.account, when].filter(Boolean).join(" · ")}
      />
      <div className="grid justify-items-start gap-4">{children}</div>
    </>
  );
}
