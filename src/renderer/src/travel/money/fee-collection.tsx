/*
 * Shows how far one agreed fee has been collected and offers the next steps. The fee's record id
 * is looked up twice: in the records for the fee row, and in the money data for the obligation
 * that tracks it. With an obligation, the figures, the schedule and the adjustment appear. Without
 * one, a note says so, and collection can be set up if the fee row exists and isn't hourly.
 */
import { Button } from "@renderer/kit/button";
import { Fact, Facts } from "@renderer/kit/facts";
import { Toolbar } from "@renderer/kit/toolbar";
import { feeClient, type TripFee } from "@shared/travel/trip-commercial";
import { useTranslation } from "react-i18next";
import { correction, define } from "./charge-forms";
import type { MoneyPage } from "./money-page";

/** How much of a trip's fee has come in, and what can be done about the rest. */
export function FeeCollection({ agreed, page }: { agreed: TripFee; page: MoneyPage }) {
  const { t } = useTranslation();
  const { records, money, fmt, ask, askForm } = page;
  const feeId = agreed.reference.recordId;
  // The row can be missing. Then no payment can be recorded and no collection set up, but the
  // figures of an existing obligation still show.
  const fee = records.fee?.find(({ id }) => id === feeId);
  const balance = money.obligations.find(({ fee_id }) => fee_id === feeId);
  // Also false when no fee row was found. An hourly fee without an obligation gets an explanation
  // instead of the set-up button, yet a payment can still be recorded for it.
  const isHourly = fee?.billing_basis === "hourly";
  // Its payment goes to the charge, which can be in another currency than the fee.
  const paid = fee && balance ? { ...fee, currency: balance.currency } : fee;

  return (
    <div className="grid gap-3">
      {balance && (
        <Facts>
          <Fact label={t("travelOps.paid")}>{fmt(balance.paid_minor, balance.currency)}</Fact>
          <Fact label={t("bookingOverview.remaining")}>{fmt(balance.remaining_minor, balance.currency)}</Fact>
          <Fact label={t("financeDesign.nextPayment")}>{balance.next_due || t("travelOps.noSchedule")}</Fact>
        </Facts>
      )}
      {!balance && <p className="quiet">{t("financeDesign.feeNotTracked")}</p>}
      {!balance && isHourly && <p className="quiet">{t("financeDesign.hourlyCollection")}</p>}
      <Toolbar>
        {balance && (
          <>
            <Button size="short" onClick={() => ask({ kind: "installments", obligation: balance })}>
              {t("travelOps.schedule")}
            </Button>
            <Button
              size="short"
              onClick={() => askForm((forms) => correction(forms, { obligation: balance }))}
            >
              {t("travelOps.adjustment")}
            </Button>
          </>
        )}
        {fee && !balance && !isHourly && (
          <Button
            size="short"
            onClick={() => askForm((forms) => define(forms, fee, "fee", feeClient(agreed)))}
          >
            {t("financeDesign.setUpCollection")}
          </Button>
        )}
        {paid && (
          <Button
            size="short"
            onClick={() => ask({ kind: "payment", fee: paid, feeClient: feeClient(agreed) })}
          >
            {t("travelOps.recordPayment")}
          </Button>
        )}
      </Toolbar>
    </div>
  );
}
