import { Fact, Facts } from "@renderer/kit/facts";
import { Head } from "@renderer/kit/head";
import { Notice } from "@renderer/kit/notice";
import type { FamilyTripDetail } from "@shared/records/family-trip-replies";
import { useTranslation } from "react-i18next";

/** A trip of which only an imported source tells, and that briefly. */
export function FamilyTripSourceSummary({ detail: { trip } }: { detail: FamilyTripDetail }) {
  const { t } = useTranslation();
  return (
    <>
      <Head of="page" title={trip.title ?? ""} line={t("familyTravel.planningRecord")} />
      <div className="grid gap-6">
        <Notice variant="plain">{t("familyTravel.summaryOnly")}</Notice>
        {!!trip.source && <Notice variant="warn">{t("familyTravel.sourceReview")}</Notice>}
        <Facts>
          <Fact label={t("familyTravel.status")}>{trip.status}</Fact>
          <Fact label={t("familyTravel.destination")}>
            {trip.destination || t("familyTravel.destinationTbd")}
          </Fact>
          <Fact label={t("familyTravel.startDate")}>{trip.startDate || t("familyTravel.datesTbd")}</Fact>
          <Fact label={t("familyTravel.endDate")}>{trip.endDate || t("familyTravel.datesTbd")}</Fact>
        </Facts>
        <p className="small quiet">{t("familyTravel.coverage")}</p>
      </div>
    </>
  );
}
