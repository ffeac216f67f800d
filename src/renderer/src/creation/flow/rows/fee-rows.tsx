/*
 * Edits the fees of a trip as a list that the parent owns: each change goes through `editRows` to
 * `change`. The basis of a fee decides what is shown, an amount with its payment schedule for a
 * fixed fee or hours and a rate for an hourly one. New fees come from `newFee`, either empty or
 * filled from a preset, and `withBasis` rebuilds the installments when the basis changes.
 * `HourlyFields` only previews an estimate, which is not stored in the fee.
 */
import { Button } from "@renderer/kit/button";
import { Checkbox } from "@renderer/kit/checkbox";
import { onAdd } from "@renderer/kit/on-add";
import { Select } from "@renderer/kit/select";
import { SelectField } from "@renderer/kit/select-field";
import { Toolbar } from "@renderer/kit/toolbar";
import { useTypedChoice } from "@renderer/kit/use-typed-choice";
import { editRows } from "@renderer/util/edit-rows";
import { type FeePreset, type FeeRow, moneyCents, withAmount } from "@shared/records/trip-creation";
import { formatMoney } from "@shared/util/money";
import { Plus } from "lucide-react";
import { useTranslation } from "react-i18next";
import { newFee, withBasis } from "./fee-drafts";
import { FeeSchedule } from "./fee-schedule";
import { RowAmount, RowFields, RowOption, type RowsPlace, RowText } from "./row-fields";

/**
 * At this many rows the button for an empty fee is disabled.
 */
const MAX_FEES = 30;

interface FeeRowsProps extends RowsPlace {
  presets: FeePreset[];
  rows: FeeRow[];
  change(rows: FeeRow[]): void;
}

/** What the advisor charges for the trip. */
export function FeeRows({ model, input, presets, rows, change }: FeeRowsProps) {
  const { t } = useTranslation();
  // An empty currency falls back too, as `||` is used and not `??`.
  const currency = model.currency || "USD";
  const { edit, remove, add } = editRows(rows, change);

  function addPreset(id: string) {
    const preset = presets.find((each) => each.id === id);
    // The prompt at the top of the select has the value "", which is meant to match no preset, so
    // going back to it adds nothing.
    if (!preset) return;
    add(newFee(t, preset));
    // In the closed list, the next key that scrolls would add another one.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
  }
  // The value passed in is a constant: the select works as a menu of things to add, and no chosen
  // preset is remembered here.
  const presetChoice = useTypedChoice("", addPreset);

  return (
    <>
      <p className="quiet">{t("tripFlow.feesHint", { currency })}</p>
      {rows.map((fee) => {
        const { key, basis } = fee;
        // Takes only the fields that change. Switching the basis sends the new basis together with
        // its installments in one edit, so the two can't get out of step. A fixed fee of 900 in
        // three parts loses them when it becomes hourly; switched back, it has one payment of 900,
        // because the amount itself was kept.
        const editFee = (changes: Partial<FeeRow>) => edit(key, changes);
        return (
          <RowFields key={key} title={fee.description || t("tripFlow.newFee")} onRemove={() => remove(key)}>
            <RowText
              label={t("tripFlow.description")}
              span="full"
              required
              value={fee.description}
              onChange={(description) => editFee({ description })}
            />
            <RowOption
              label={t("tripFlow.category")}
              model={model}
              of={["fee", "kind"]}
              required
              value={fee.kind}
              onChange={(kind) => editFee({ kind })}
            />
            <SelectField
              label={t("tripFlow.basis")}
              value={basis}
              options={[
                { value: "fixed", label: t("tripFlow.fixed") },
                { value: "hourly", label: t("tripFlow.hourly") },
              ]}
              onChange={(next) => editFee(withBasis(t, fee, next))}
            />
            {basis === "fixed" ? (
              <>
                <RowAmount
                  label={t("tripFlow.amount", { currency })}
                  required
                  value={fee.amount}
                  onChange={(amount) => editFee(withAmount(fee, amount))}
                />
                <FeeSchedule fee={fee} currency={currency} edit={editFee} />
              </>
            ) : (
              <HourlyFields
                fee={fee}
                currency={currency}
                tripRate={input.values.hourly_rate}
                edit={editFee}
              />
            )}
            <RowText
              label={t("tripFlow.notes")}
              span="full"
              value={fee.notes}
              onChange={(notes) => editFee({ notes })}
            />
          </RowFields>
        );
      })}
      <Toolbar>
        <Button icon={Plus} disabled={rows.length >= MAX_FEES} onClick={onAdd(() => add(newFee(t)))}>
          {t("tripFlow.addFee")}
        </Button>
        {presets.length > 0 && (
          <Select
            className="w-auto"
            aria-label={t("tripFlow.preset")}
            options={[
              { value: "", label: t("tripFlow.preset") },
              ...presets.map(({ id, label }) => ({ value: id, label })),
            ]}
            {...presetChoice}
          />
        )}
      </Toolbar>
    </>
  );
}

interface HourlyFieldsProps {
  fee: FeeRow;
  currency: string;
  /** What the trip charges by the hour. */
  tripRate: unknown;
  edit(changes: Partial<FeeRow>): void;
}

/**
 * Shows which rate applies and what the estimated hours would come to. The checkbox is the reverse
 * of `useDefault`, so ticking it means that the fee has a rate of its own.
 */
function HourlyFields({ fee, currency, tripRate, edit }: HourlyFieldsProps) {
  const { t, i18n } = useTranslation();
  // Clearing the checkbox changes `useDefault` alone. A rate typed before stays in the fee and
  // shows again when the box is ticked.
  const { useDefault, rate, estimatedHours } = fee;
  // A rate that can't be read becomes 0, which the text below treats as no rate and answers with
  // the message that one is required.
  const cents = moneyCents(useDefault ? tripRate : rate) ?? 0;
  // Empty text gives 0 and unreadable text gives NaN. Neither is greater than 0, so the estimate
  // stays hidden in both cases.
  const hours = Number(estimatedHours);
  // Takes cents and divides only for display. A rate of 12500 cents for 2.5 hours makes 31250
  // cents, shown as 312.50 in the currency.
  const money = (amount: number) => formatMoney(amount / 100, currency, i18n.language);
  return (
    <>
      <RowText
        label={t("tripFlow.estimatedHours")}
        type="number"
        unit="hours"
        value={estimatedHours}
        onChange={(text) => edit({ estimatedHours: text })}
      />
      <Checkbox
        className="self-end py-1.5"
        label={t("tripFlow.overrideRate")}
        checked={!useDefault}
        onChange={(isOverridden) => edit({ useDefault: !isOverridden })}
      />
      {!useDefault && (
        <RowAmount
          label={t("tripFlow.rate", { currency })}
          required
          value={rate}
          onChange={(text) => edit({ rate: text })}
        />
      )}
      <p className="small quiet grid gap-1">
        <span>
          {cents > 0 ? t("tripFlow.effectiveRate", { rate: money(cents) }) : t("tripFlow.rateRequired")}
        </span>
        {cents > 0 && hours > 0 && <span>{t("tripFlow.estimate", { amount: money(cents * hours) })}</span>}
        <span>{t("tripFlow.unfinalized")}</span>
      </p>
    </>
  );
}
