/*
 * Draws the heading of a trip's page: whom it is for, its title and dates, two buttons and, if so
 * chosen, a picture. The facts come from the helpers in trip-facts, and a missing client or date
 * is replaced by a translated text, so the heading reads as a whole before everything is known.
 */
import { Button } from "@renderer/kit/button";
import { Head, Meta } from "@renderer/kit/head";
import { Toolbar } from "@renderer/kit/toolbar";
import { Widget } from "@renderer/kit/widgets";
import { daySpanText } from "@shared/util/day-text";
import { Calendar } from "lucide-react";
import { useTranslation } from "react-i18next";
import { Landscape } from "./landscape";
import { tripClient, tripDates, tripPageTitle } from "./trip-facts";
import type { TripWidgetProps } from "./trip-page";

/** Names the trip, in place of the page's own title. */
export function Cover({ trip, span }: TripWidgetProps) {
  const { t, i18n } = useTranslation();
  const { state, record, page, openTab } = trip;
  // The helpers for dates, client and title each take the state and the record together, so the
  // widget itself doesn't choose between the two sources.
  const { start, end } = tripDates(state, record);
  // The || matters here: an empty text has to give way to the note that the dates are pending, and
  // ?? would let it through. The client's name in the eyebrow is handled the same way.
  const dates = daySpanText(start, end, i18n.language) || t("tripPage.datesPending");
  return (
    <Widget span={span} className="flex flex-wrap items-center gap-x-8 gap-y-4">
      <div className="min-w-0 flex-[3_1_20rem]">
        <Head
          of="page"
          className="mb-4"
          eyebrow={t("tripPage.journeyFor", {
            name: tripClient(state, record) || t("tripPage.yourTravelers"),
          })}
          title={tripPageTitle(state, record, page)}
          line={
            <Meta>
              <span>
                <Calendar className="icon" />
                {dates}
              </span>
            </Meta>
          }
        />
        <Toolbar>
          <Button variant="primary" onClick={() => openTab("itinerary")}>
            {t("tripPage.openItinerary")}
          </Button>
          <Button onClick={() => openTab("overview")}>{t("tripPage.tripDetails")}</Button>
        </Toolbar>
      </div>
      {trip.cover === "landscape" && (
        <figure className="min-w-0 flex-[1_1_13rem]">
          <Landscape className="mb-1 h-30 w-full rounded-card text-tone" />
          <figcaption className="small quiet">{t("tripPage.illustration")}</figcaption>
        </figure>
      )}
    </Widget>
  );
}
