/*
 * Lists the events of a week in one section for each entry of `EVENT_CATEGORIES`, matched by the
 * name of their calendar. A row opens the event's record in the app and, where a usable source
 * address exists, also offers a link to it outside.
 */
import { Head } from "@renderer/kit/head";
import { Item, Items, When } from "@renderer/kit/item";
import { OutsideLink } from "@renderer/kit/outside-link";
import { Widget } from "@renderer/kit/widgets";
import { own, valueText } from "@renderer/records/display-value";
import { openReference } from "@renderer/references/follow-reference";
import { zolContentReference, zolIdentity } from "@shared/content/workspace-references";
import type { ZolRecord } from "@shared/records/zol-record";
import { dayText } from "@shared/util/day-text";
import { useTranslation } from "react-i18next";
import type { FamilyWeek } from "./read-family-week";
import { StaleMark } from "./stale-mark";
import { DAY_FORMAT, EVENT_CATEGORIES, googleEventURL, householdTimeZone, timeLabel } from "./week-events";

/** What the shared calendars have for the week. */
export function Agenda({ events, household }: Pick<FamilyWeek, "events" | "household">) {
  const { t } = useTranslation();
  // Passed down to each row, so that times are worked out for the household's zone and not for
  // that of the device.
  const timeZone = householdTimeZone(household);
  return (
    <Widget span="main">
      <Head title={t("family.schedule")} line={t("family.scheduleHelp")} />
      <div className="mt-5 grid grid-cols-[minmax(0,1fr)] gap-6">
        {EVENT_CATEGORIES.map(({ heading, calendars }) => {
          // Keeps the order in which `events` came; nothing is sorted here. An event whose
          // calendar no category names is not listed at all, and one named by two categories is
          // listed under both.
          const listed = events.filter((event) => calendars.includes(valueText(event, "calendar")));
          // A category without events keeps its heading and says that there are none.
          return (
            <section key={heading} aria-label={t(heading)}>
              <h3 className="strong mb-2">{t(heading)}</h3>
              {listed.length === 0 && <p className="quiet">{t("family.noCapturedEvents")}</p>}
              <Items ruled className="[--when:8rem]">
                {listed.map((event) => (
                  <Event key={zolIdentity(event.reference)} event={event} timeZone={timeZone} />
                ))}
              </Items>
            </section>
          );
        })}
      </div>
    </Widget>
  );
}

function Event({ event, timeZone }: { event: ZolRecord; timeZone: string }) {
  const { t, i18n } = useTranslation();
  // Without a result here, the row simply has no link; opening the record does not depend on it.
  const link = googleEventURL(own(event.values, "source_url"));
  // The day comes from `starts_on` alone, so an event that lasts several days has one row, at its
  // first day. The class lets long titles wrap, where `.cut` would otherwise keep them on one
  // line.
  return (
    <Item
      className="items-start [&_.cut]:whitespace-normal"
      lead={
        <When
          day={dayText(valueText(event, "starts_on"), i18n.language, DAY_FORMAT)}
          time={timeLabel(event, timeZone, i18n.language, t)}
        />
      }
      title={event.title}
      onOpen={() => openReference(zolContentReference(event.reference))}
      actions={link && <OutsideLink address={link}>{t("family.googleSource")}</OutsideLink>}
    >
      <span className="small quiet">
        {valueText(event, "calendar")}
        <StaleMark of={event} />
      </span>
    </Item>
  );
}
