import type { ZolRecord } from "@shared/records/zol-record";
import { formatMoney } from "@shared/util/money";
import { useTranslation } from "react-i18next";

/** What is known of a fee by the hour. An estimate is never shown as an amount that is due. */
export function HourlyFee({ fee, currency }: { fee: ZolRecord; currency: string }) {
  const { t, i18n } = useTranslation();
  const { rate, estimated_hours: hours, amount } = fee.values;
  const money = (value: number) => formatMoney(value, currency, i18n.language);
  return (
    <div className="grid gap-1 border-border border-t py-3">
      <strong>{fee.title}</strong>
      {isGiven(rate) && <p>{t("tripFlow.effectiveRate", { rate: money(Number(rate)) })}</p>}
      {isGiven(rate) && isGiven(hours) && (
        <p>{t("tripFlow.estimate", { amount: money(Number(rate) * Number(hours)) })}</p>
      )}
      {amount === null && <p className="small quiet">{t("tripFlow.unfinalized")}</p>}
    </div>
  );
}

const isGiven = (value: unknown) => value !== undefined && value !== null;
