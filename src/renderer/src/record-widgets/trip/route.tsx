/*
 * Lists the legs of a trip as numbered steps with arrows between them, or a button where there are
 * none. The legs come from the trip's state, and both the button and each step lead to the
 * overview tab.
 */
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { Item } from "@renderer/kit/item";
import { StepMark } from "@renderer/kit/steps";
import { Widget } from "@renderer/kit/widgets";
import { daySpanText } from "@shared/util/day-text";
import { ArrowRight, MapPin, Route as RouteIcon } from "lucide-react";
import { useTranslation } from "react-i18next";
import { tripRoute } from "./trip-facts";
import type { TripWidgetProps } from "./trip-page";

/** The places that the trip leads to, one after the other. */
export function Route({ trip, span }: TripWidgetProps) {
  const { t, i18n } = useTranslation();
  // A missing state and a route that isn't an array both come back as an empty list, so the code
  // below needs no check for null.
  const legs = tripRoute(trip.state);
  const openOverview = () => trip.openTab("overview");
  return (
    <Widget span={span}>
      <Head className="mb-1" lead={<RouteIcon className="icon text-dim" />} title={t("tripPage.route")} />
      {legs.length === 0 && (
        <Button icon={MapPin} onClick={openOverview}>
          {t("tripPage.addRoute")}
        </Button>
      )}
      <ol className="-mx-2 flex flex-wrap items-center gap-1">
        {legs.map(({ id, label, start, end }, index) => {
          const dates = daySpanText(start, end, i18n.language);
          // The arrow is left out after the last leg: three legs are numbered 1 to 3, with arrows
          // after 1 and 2.
          return (
            <li key={id} className="flex min-w-0 items-center gap-1">
              <Item as="div" lead={<StepMark>{index + 1}</StepMark>} title={label} onOpen={openOverview}>
                {dates && <span className="small quiet">{dates}</span>}
              </Item>
              {index < legs.length - 1 && <ArrowRight className="icon text-dim" />}
            </li>
          );
        })}
      </ol>
    </Widget>
  );
}
