/*
 * Shows the beginning of a trip's plan. TripStateCard hands the state to Moments, which takes two
 * things from it: the plan, which fills the version line and the list, and the working draft,
 * which gives the badge and decides the wording of an empty list. A click on an item opens the
 * bookings tab at that item; the badge and the link lead to the itinerary tab.
 */
import { LinkButton } from "@renderer/kit/button";
import { Meta } from "@renderer/kit/head";
import { Item, Items, When } from "@renderer/kit/item";
import { TripItemTypeIcon } from "@renderer/travel/plan/arrangements/trip-item-type-icon";
import type { TripOperationState } from "@shared/records/zol-operations";
import { workingTripDraft } from "@shared/travel/trip-presentation";
import { dayText } from "@shared/util/day-text";
import { useTranslation } from "react-i18next";
import { tripPagePlan } from "./trip-facts";
import { type TripPage, TripStateCard, type TripWidgetProps } from "./trip-page";

const MAX_ITEMS = 4;

/** How far the plan is, and what it begins with. */
export function ItineraryCard(props: TripWidgetProps) {
  return (
    <TripStateCard {...props} title="tripPage.itinerary" tab="itinerary">
      {(state) => <Moments state={state} openTab={props.trip.openTab} />}
    </TripStateCard>
  );
}

function Moments({ state, openTab }: { state: TripOperationState } & Pick<TripPage, "openTab">) {
  const { t, i18n } = useTranslation();
  // The version number is shown for an approved plan only; otherwise the line speaks of a starting
  // plan. The items keep the order they come in, and of six the first four are drawn.
  const { version, approved, items } = tripPagePlan(state);
  // Without a draft there is no badge. The draft's changes aren't put into the list; if the plan
  // has no items but the draft has at least one change, the text for a drafted itinerary replaces
  // the one for an empty itinerary.
  const draft = workingTripDraft(state.data.orders);
  const openItinerary = () => openTab("itinerary");
  // Used for an item whose planning names no kind: the booking detail with the same id is asked
  // instead. If the details are missing or none matches, the icon gets undefined.
  const kindOf = (itemId: string) => state.bookingDetails?.find(({ id }) => id === itemId)?.kind;
  return (
    <>
      <Meta small>
        <span>
          {approved ? t("tripPage.currentVersion", { number: version }) : t("tripPage.startingPlan")}
        </span>
        {draft && (
          <button type="button" className="badge warn cursor-pointer" onClick={openItinerary}>
            {t("tripPage.draftChanges", { count: draft.changes.length })}
          </button>
        )}
      </Meta>
      {items.length === 0 && (
        <p className="soft mt-3">
          {t(draft?.changes.length ? "tripPage.draftItinerary" : "tripPage.emptyItinerary")}
        </p>
      )}
      <Items className="mt-2 [--when:5.75rem]">
        {items.slice(0, MAX_ITEMS).map(({ id, title, date, time, planning }) => (
          <Item
            key={id}
            className="items-start"
            lead={
              <>
                <When
                  day={date ? dayText(date, i18n.language) : t("tripPage.datePending")}
                  time={time ?? undefined}
                />
                <TripItemTypeIcon kind={planning?.kind || kindOf(id)} />
              </>
            }
            title={title}
            onOpen={() => openTab("bookings", id)}
          >
            {planning?.description && <span className="small quiet two-lines">{planning.description}</span>}
          </Item>
        ))}
      </Items>
      <LinkButton onClick={openItinerary}>{t("tripPage.viewItinerary")}</LinkButton>
    </>
  );
}
