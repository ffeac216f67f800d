/*
 * Lists a person's events with their facts, attachments and ways to open them. The events and the
 * day in the title come from the profile store, and the button for more asks the local half of the
 * profile for the next page while a cursor is left. Opening a conversation or an activity is
 * handed up to the parent through the actions, whereas the link to the source leaves the app
 * directly from the item.
 */
import { Button, LinkButton } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { Head, Meta } from "@renderer/kit/head";
import { Item, Items } from "@renderer/kit/item";
import { openExternal } from "@renderer/util/open-external";
import { FileText } from "lucide-react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { channelIcon } from "../channel-icons";
import { mailLink } from "../links";
import { time } from "../times";
import type { PersonEvent } from "./person";
import type { Profile } from "./profile";

/**
 * Roles that have a wording. For any other role the lookup gives undefined, and the item simply
 * names none.
 */
const ROLES = new Map([
  ["sent_by", "commsPerson.roleSentBy"],
  ["in_chat_with", "commsPerson.roleInChat"],
  ["associated", "commsPerson.roleAssociated"],
] as const);

interface OpenActions {
  /** The conversation, at the message. */
  onOpenFeed(id: string, messageId: string): void;
  /**
   * Offered for calls and recordings only.
   */
  onOpenEvent(id: string): void;
}

interface PersonEventsProps extends OpenActions {
  profile: Profile;
  /**
   * Hides the section but keeps it mounted, so its items are not built anew when it is shown
   * again.
   */
  hidden: boolean;
}

/**
 * The actions are collected by the rest pattern and spread onto each item, so a prop added to
 * PersonEventsProps reaches the items too unless it is taken out here.
 */
export function PersonEvents({ profile, hidden, ...actions }: PersonEventsProps) {
  const { t } = useTranslation();
  const { events, day } = useStore(profile.store);
  return (
    <section hidden={hidden}>
      <Head title={day ? t("commsPerson.eventsOn", { day }) : t("commsPerson.recentEvents")} />
      {events.items.length > 0 && (
        <Items ruled>
          {events.items.map((event) => (
            <EventItem key={event.id} event={event} zone={profile.zone} {...actions} />
          ))}
        </Items>
      )}
      {events.cursor && (
        <Button className="mt-2" onClick={profile.local.loadMoreEvents}>
          {t("commsPerson.moreActivity")}
        </Button>
      )}
    </section>
  );
}

interface EventItemProps extends OpenActions {
  event: PersonEvent;
  zone: string;
}

function EventItem({ event, zone, onOpenFeed, onOpenEvent }: EventItemProps) {
  const { t } = useTranslation();
  const { id, channel, kind, feed_id, feed_name, at, direction, association, person_role, url } = event;
  // The role arrives as plain text, while the map accepts only its literal keys. The cast changes
  // nothing at run time: an unknown role still has to be handled as undefined.
  const role = ROLES.get(person_role as Parameters<typeof ROLES.get>[0]);
  const source = mailLink(url);
  // Independent of the conversation link: an event with a feed_id can be opened in its
  // conversation, and a call that has one gets both links.
  const canOpen = kind === "call" || kind === "recording";
  // Empty facts are dropped before they are joined, so no separator stands alone. A "phone" event
  // of kind "call" without direction, association or known role shows the channel, the time and
  // "call"; with a direction, that takes the place of the kind.
  const facts = [channel, time(at, zone), direction || kind, association, role ? t(role) : ""];
  return (
    <Item icon={channelIcon(channel)} title={feed_name}>
      <span className="small quiet">{facts.filter(Boolean).join(" · ")}</span>
      <Disclosure variant="slight" title={t("commsPerson.details")}>
        <p className="small quiet wrap-anywhere">{id}</p>
      </Disclosure>
      {event.attachments.map(({ name, mime_type }, index) => (
        <span key={index} className="lineup small soft">
          <FileText className="icon tiny" />
          {name || mime_type || t("commsPerson.mediaUnavailable")} · {t("commsPerson.previewUnavailable")}
        </span>
      ))}
      <Meta>
        {feed_id && (
          <LinkButton onClick={() => onOpenFeed(feed_id, id)}>{t("commsPerson.openFeed")}</LinkButton>
        )}
        {canOpen && <LinkButton onClick={() => onOpenEvent(id)}>{t("commsPerson.openActivity")}</LinkButton>}
        {source && (
          <LinkButton onClick={() => openExternal(source)}>{t("commsPerson.openInSource")}</LinkButton>
        )}
      </Meta>
    </Item>
  );
}
