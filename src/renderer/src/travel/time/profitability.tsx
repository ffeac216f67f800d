import { Disclosure } from "@renderer/kit/disclosure";
import { Fact, Facts } from "@renderer/kit/facts";
import type { TravelOperations } from "@shared/records/travel-operations";
import { internalCosts } from "@shared/travel/time-billing";
import { minorText } from "@shared/travel/travel-values";
import { useTranslation } from "react-i18next";

/** What the agency earned, beside what its own effort cost. */
export function Profitability({ operations }: { operations: TravelOperations }) {
  const { t, i18n } = useTranslation();
  const { summaries } = operations.money;
  const costs = internalCosts(operations.records.time_entry ?? []);
  return (
    <Disclosure title={t("travelTime.profitability")}>
      <div className="grid gap-4">
        <p className="quiet">{t("travelTime.profitabilityHint")}</p>
        {summaries.length === 0 && <p>{t("travelTime.noRevenueConfigured")}</p>}
        {summaries.map(({ currency, agency_fees_minor: fees }) => {
          const cost = costs && (costs.get(currency) ?? 0);
          const amount = (minor: number | null) =>
            minor === null ? t("travelTime.costNotConfigured") : minorText(minor, currency, i18n.language);
          return (
            <Facts key={currency} variant="across">
              <Fact label={t("travelOps.agencyFees")}>{amount(fees)}</Fact>
              <Fact label={t("travelTime.internalCost")}>{amount(cost)}</Fact>
              <Fact label={t("travelTime.margin")}>{amount(cost === null ? null : fees - cost)}</Fact>
            </Facts>
          );
        })}
      </div>
    </Disclosure>
  );
}
