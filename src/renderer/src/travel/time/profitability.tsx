/*
 * Sets the agency fees of each currency in the money summaries against the internal cost of the
 * time entries, and shows the margin between them. The fees come ready from the summaries, while
 * the costs are worked out here from the entries. Rows follow the summaries alone, so a currency
 * that has only costs gets no row.
 */
import { Disclosure } from "@renderer/kit/disclosure";
import { Table } from "@renderer/kit/table";
import type { TravelOperations } from "@shared/records/travel-operations";
import { internalCosts } from "@shared/travel/time-billing";
import { minorText } from "@shared/travel/travel-values";
import { useTranslation } from "react-i18next";

/** What the agency earned in each currency, beside what its own effort cost. */
export function Profitability({ operations }: { operations: TravelOperations }) {
  const { t, i18n } = useTranslation();
  const { summaries } = operations.money;
  // Null means that no cost can be given at all; the cost and margin cells then say so in words.
  const costs = internalCosts(operations.records.time_entry ?? []);
  const heads = [t("travelOps.agencyFees"), t("travelTime.internalCost"), t("travelTime.margin")];
  return (
    <Disclosure title={t("travelTime.profitability")}>
      <p className="quiet mb-3">{t("travelTime.profitabilityHint")}</p>
      {summaries.length === 0 ? (
        <p>{t("travelTime.noRevenueConfigured")}</p>
      ) : (
        <Table label={t("travelTime.profitability")}>
          <thead>
            <tr>
              <th scope="col">
                <span className="sr-only">{t("travelOps.currency")}</span>
              </th>
              {heads.map((head) => (
                <th key={head} scope="col" className="number">
                  {head}
                </th>
              ))}
            </tr>
          </thead>
          <tbody>
            {summaries.map(({ currency, agency_fees_minor: fees }) => {
              const amount = (minor: number) => minorText(minor, currency, i18n.language);
              // A currency missing from the map costs 0, so its margin equals the fees, but a null
              // map stays null and isn't taken for zero. Fees of 50000 and a cost of 12000 minor
              // units leave 38000.
              const cost = costs && (costs.get(currency) ?? 0);
              const unknown = <span className="quiet">{t("travelTime.costNotConfigured")}</span>;
              return (
                <tr key={currency}>
                  <th scope="row">{currency}</th>
                  <td className="number">{amount(fees)}</td>
                  <td className="number">{cost === null ? unknown : amount(cost)}</td>
                  <td className="number">{cost === null ? unknown : amount(fees - cost)}</td>
                </tr>
              );
            })}
          </tbody>
        </Table>
      )}
    </Disclosure>
  );
}
