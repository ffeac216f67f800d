/*
 * Counts the verified bookings of a trip and lists the ones still pending. TripStateCard passes
 * the trip's state to the child function, bookingProgress turns it into figures and a pending
 * list, and Tally draws them. A click on a pending booking opens the bookings tab at that very
 * item.
 */
import { LinkButton } from "@renderer/kit/button";
import { Item, Items } from "@renderer/kit/item";
import { Progress } from "@renderer/kit/progress";
import { bookingStatusLabel } from "@renderer/travel/plan/bookings/booking-labels";
import type { TripOperationState } from "@shared/records/zol-operations";
import { Check, CircleAlert } from "lucide-react";
import { useTranslation } from "react-i18next";
import { bookingProgress } from "./trip-facts";
import { type TripPage, TripStateCard, type TripWidgetProps } from "./trip-page";

/**
 * Cuts the drawn list, not the figures. With five pending, three are listed and the link below
 * leads to all bookings.
 */
const MAX_PENDING = 3;

/** How many bookings are verified, and which need something first. */
export function BookingsCard(props: TripWidgetProps) {
  return (
    <TripStateCard {...props} title="tripPage.bookings" tab="bookings">
      {(state) => <Tally state={state} openTab={props.trip.openTab} />}
    </TripStateCard>
  );
}

function Tally({ state, openTab }: { state: TripOperationState } & Pick<TripPage, "openTab">) {
  const { t } = useTranslation();
  // With 2 of 5 done, the figures read 2 / 5 above the bar. With a total of 0 the bar gives way to
  // the text for no bookings. The line for all verified needs a total above 0 besides an empty
  // pending list, or a trip without bookings would look finished.
  const { total, done, pending } = bookingProgress(state);
  return (
    <>
      <p>
        <span className="title figures">
          {done} / {total}
        </span>{" "}
        <span className="quiet">{t("tripPage.verified")}</span>
      </p>
      {total > 0 && <Progress className="my-2" label={t("tripPage.verified")} done={done} total={total} />}
      {total === 0 && <p className="soft">{t("tripPage.noBookings")}</p>}
      {total > 0 && pending.length === 0 && (
        <p className="lineup">
          <Check className="icon good" />
          {t("tripPage.allVerified")}
        </p>
      )}
      <Items>
        {pending.slice(0, MAX_PENDING).map(({ item, status }) => (
          <Item
            key={item.id}
            lead={<CircleAlert className="icon warn" />}
            title={item.title}
            onOpen={() => openTab("bookings", item.id)}
          >
            <span className="small quiet">{bookingStatusLabel(status, t)}</span>
          </Item>
        ))}
      </Items>
      <LinkButton onClick={() => openTab("bookings")}>{t("tripPage.viewBookings")}</LinkButton>
    </>
  );
}
