import { Button } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { Head } from "@renderer/kit/head";
import { Table, TableRow } from "@renderer/kit/table";
import { useGradualRows } from "@renderer/util/use-gradual-rows";
import type { MoneyObligation } from "@shared/records/travel-operations";
import { travelText } from "@shared/travel/travel-values";
import { useTranslation } from "react-i18next";
import { correction, define } from "./charge-forms";
import { chargeSource, untrackedSources } from "./charge-rules";
import type { MoneyPage } from "./money-page";

/** What was agreed, with what is paid of it. */
export function TrackedCharges(page: MoneyPage) {
  const { t } = useTranslation();
  const { money } = page;
  const { shown, isComplete } = useGradualRows(money.obligations);
  const title = t("financeDesign.trackedCharges");
  return (
    <section data-navigation-ready={isComplete}>
      <Head title={title} />
      {money.obligations.length === 0 ? (
        <p className="quiet">{t("travelOps.noObligations")}</p>
      ) : (
        <Table label={title} variant="reflows">
          <tbody>
            {shown.map((charge) => (
              <ChargeRow key={charge.id} charge={charge} page={page} />
            ))}
          </tbody>
        </Table>
      )}
      <ChargesToSetUp {...page} />
    </section>
  );
}

function ChargeRow({ charge, page }: { charge: MoneyObligation; page: MoneyPage }) {
  const { t } = useTranslation();
  const { fmt, ask, askForm, openRecord } = page;
  const { currency, next_due, paid_minor, remaining_minor, supplier_remaining_minor } = charge;
  const source = chargeSource(charge);
  const notes = [
    next_due ? t("travelOps.dueOn", { date: next_due }) : t("travelOps.noSchedule"),
    charge.route === "agency" &&
      t("travelOps.supplierStillDue", { amount: fmt(supplier_remaining_minor, currency) }),
  ];
  return (
    <TableRow name={travelText(charge, "name")} line={notes.filter(Boolean).join(" · ")}>
      <td className="number quiet">
        <PaidAndRemaining paid={fmt(paid_minor, currency)} remaining={fmt(remaining_minor, currency)} />
      </td>
      <td className="acts">
        <Button variant="bare" size="short" onClick={() => ask({ kind: "installments", obligation: charge })}>
          {t("travelOps.schedule")}
        </Button>
        <Button
          variant="bare"
          size="short"
          onClick={() => askForm((forms) => correction(forms, { obligation: charge }))}
        >
          {t("travelOps.adjustment")}
        </Button>
        {source && (
          <Button variant="bare" size="short" onClick={() => openRecord(source.entity, source.id)}>
            {t("travelOps.source")}
          </Button>
        )}
      </td>
    </TableRow>
  );
}

/** The sentence, with each amount in a column of its own. */
function PaidAndRemaining(amounts: { paid: string; remaining: string }) {
  const { t } = useTranslation();
  const parts = t("travelOps.remaining", { skipInterpolation: true }).split(/\{\{(paid|remaining)\}\}/);
  return parts.map((part) =>
    part === "paid" || part === "remaining" ? (
      <span key={part} className="amount">
        {amounts[part]}
      </span>
    ) : (
      part
    ),
  );
}

const KINDS = {
  trip_item: "operational.bookings",
  fee: "travelOps.agencyFees",
  commission: "travelOps.commissions",
} as const;

function ChargesToSetUp({ records, askForm }: MoneyPage) {
  const { t } = useTranslation();
  const untracked = untrackedSources(records);
  return (
    <Disclosure title={t("financeDesign.setUpCharges")} count={untracked.length} variant="plain">
      <p className="quiet">{t("financeDesign.chargeSetupHint")}</p>
      {untracked.length > 0 && (
        <Table label={t("financeDesign.setUpCharges")} variant="reflows">
          <tbody>
            {untracked.map(({ entity, source }) => (
              <TableRow key={`${entity} ${source.id}`} name={sourceLabel(source)} line={t(KINDS[entity])}>
                <td className="acts">
                  <Button
                    variant="bare"
                    size="short"
                    onClick={() => askForm((forms) => define(forms, source, entity))}
                  >
                    {t("travelOps.defineCharge")}
                  </Button>
                </td>
              </TableRow>
            ))}
          </tbody>
        </Table>
      )}
    </Disclosure>
  );
}

const sourceLabel = (source: object) =>
  travelText(source, "name") || travelText(source, "description") || travelText(source, "supplier");
