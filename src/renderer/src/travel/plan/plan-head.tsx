import { Head } from "@renderer/kit/head";
import type { ReactNode, RefObject } from "react";
import { useTranslation } from "react-i18next";
import type { PlanMode } from "./plan-view";

interface PlanHeadProps {
  mode: PlanMode;
  /** The view is about a single booking. */
  focused: boolean;
  titleRef: RefObject<HTMLHeadingElement | null>;
  children: ReactNode;
}

export function PlanHead({ mode, focused, titleRef, children }: PlanHeadProps) {
  const { t } = useTranslation();
  const titles = {
    work: t("tripOps.work"),
    itinerary: t("tripOps.itinerary"),
    bookings: t("tripOps.bookings"),
  };
  const line = t(mode === "bookings" ? "tripOps.bookingsIntro" : "tripOps.serviceDates");
  return (
    <Head
      of="tab"
      className="mb-0"
      titleRef={titleRef}
      title={focused ? t("bookingOverview.detail") : titles[mode]}
      line={focused ? undefined : line}
    >
      {children}
    </Head>
  );
}

/** Names a trip in a list of trips, and opens it. */
export function WorkHead({ title, onOpen }: { title: string; onOpen(): void }) {
  return (
    <h2 className="read">
      <button type="button" className="name-link" onClick={onOpen}>
        {title}
      </button>
    </h2>
  );
}
