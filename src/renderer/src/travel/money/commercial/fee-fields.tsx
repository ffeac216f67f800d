/*
 * Renders the inputs of a fee draft that its parent owns. Nothing is stored here: each input
 * reports a partial change through onEdit, or the sole due date through onDue, and the new values
 * return as props. The billing basis decides which inputs appear, with hours for an hourly fee and
 * a due date or a payment schedule for a fixed one. The helpers from fee-form work out whether the
 * payments add up to the fee, and a hint shows the difference when they don't.
 */
import { Disclosure } from "@renderer/kit/disclosure";
import { Field, TextArea } from "@renderer/kit/field";
import { Fields } from "@renderer/kit/fields";
import { SelectField } from "@renderer/kit/select-field";
import { own } from "@renderer/records/display-value";
import { type FeeRow, moneyCents, withAmount } from "@shared/records/trip-creation";
import type { ZolModel } from "@shared/records/zol-model";
import { formatMoney } from "@shared/util/money";
import { useTranslation } from "react-i18next";
import { isPaidAtOnce, paymentTotals } from "./fee-form";
import { FeePayments } from "./fee-payments";

interface FeeFieldsProps {
  model: ZolModel;
  fee: FeeRow;
  currency: string;
  /** When a fee without a schedule is paid. */
  due: string;
  /** What the fee is called after, until the user names it. */
  documentName?: string;
  onEdit(changes: Partial<FeeRow>): void;
  onDue(due: string): void;
}

/** What a fee is for, and what it comes to. */
export function FeeFields({ model, fee, currency, due, documentName, onEdit, onDue }: FeeFieldsProps) {
  const { t, i18n } = useTranslation();
  const isHourly = fee.basis === "hourly";
  // Rate and amount are separate fields of the draft. Switching the basis clears the installments
  // but leaves both prices, so a price typed under one basis is still there on return.
  const price = isHourly ? fee.rate : fee.amount;
  // In cents. A fixed fee of 100 with payments of 60 and 30 gives total 9000 and missing 1000,
  // shown as 90 paid in parts and 10 short. A negative value means the payments exceed the fee.
  // Hourly fees and fees without installments give 0, which hides the hint.
  const { total, missing } = paymentTotals(fee);
  // formatMoney is given whole currency units, as in feeMoney, so the cents are divided first.
  const money = (cents: number) => formatMoney(cents / 100, currency, i18n.language);

  function editPayments(changes: Partial<FeeRow>) {
    // Paid at once again, the fee is due when its only payment was.
    const [only] = fee.installments;
    // Compares the list before the change with the one after it, so it has to read
    // fee.installments from the current props. Removing the last payment hands its date to the due
    // field, which reappears once the list is empty. This is the reverse of newPayment, which
    // moves the sole date into the first payment.
    if (only && changes.installments?.length === 0) onDue(only.due);
    onEdit(changes);
  }

  return (
    <>
      <Field
        label={t("tripFlow.description")}
        span="full"
        required
        madeUp={fee.description === documentName}
        value={fee.description}
        onChange={({ target }) => onEdit({ description: target.value })}
      />
      <SelectField
        label={t("tripFlow.category")}
        value={fee.kind}
        options={kindOptions(model, fee.kind, t("commercial.other"))}
        onChange={(kind) => onEdit({ kind })}
      />
      <SelectField
        label={t("tripFlow.basis")}
        value={fee.basis}
        options={[
          { value: "fixed", label: t("tripFlow.fixed") },
          { value: "hourly", label: t("tripFlow.hourly") },
        ]}
        onChange={(basis) => onEdit({ basis, installments: [] })}
      />
      <Field
        label={t(isHourly ? "tripFlow.rate" : "tripFlow.amount", { currency })}
        type="number"
        min="0.01"
        step="0.01"
        required
        error={price && !moneyCents(price) ? t("commercial.amountUnclear") : null}
        value={price}
        onChange={({ target }) => onEdit(isHourly ? { rate: target.value } : withAmount(fee, target.value))}
      />
      {isPaidAtOnce(fee) && (
        <Field
          label={t("commercial.due")}
          type="date"
          required
          value={due}
          onChange={({ target }) => onDue(target.value)}
        />
      )}
      {isHourly && (
        <Field
          label={t("tripFlow.estimatedHours")}
          type="number"
          data-unit="hours"
          min="0"
          step="0.25"
          value={fee.estimatedHours}
          onChange={({ target }) => onEdit({ estimatedHours: target.value })}
        />
      )}
      {missing !== 0 && (
        <p className="hint bad" data-span="full" role="status">
          {t(missing > 0 ? "commercial.paymentsShort" : "commercial.paymentsOver", {
            total: money(total),
            rest: money(Math.abs(missing)),
          })}
        </p>
      )}
      <Disclosure title={t("commercial.feeOptions")} defaultOpen={fee.installments.length > 1}>
        <Fields>
          <TextArea
            label={t("commercial.note")}
            span="full"
            rows={2}
            value={fee.notes}
            onChange={({ target }) => onEdit({ notes: target.value })}
          />
          {!isHourly && <FeePayments fee={fee} currency={currency} due={due} onEdit={editPayments} />}
        </Fields>
      </Disclosure>
    </>
  );
}

/** The model's categories, and the fee's own where the model doesn't have it. */
function kindOptions(model: ZolModel, kind: string, otherLabel: string) {
  // A model without a fee entity, or without a kind field on it, yields no options here. The list
  // then consists of the fee's own kind alone.
  const fields = model.entities.find(({ key }) => key === "fee")?.fields ?? {};
  const options = (own(fields, "kind")?.options ?? []).map(({ key, label }) => ({ value: key, label }));
  if (options.some(({ value }) => value === kind)) return options;
  // Keeps the select from holding a value that has no option. An unlisted "other" gets the
  // translated label, and an unlisted "visa" would be shown as "visa". The extra entry follows the
  // draft's current kind, so it leaves the list once a listed kind is chosen.
  return [...options, { value: kind, label: kind === "other" ? otherLabel : kind }];
}
