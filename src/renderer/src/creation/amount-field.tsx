import { Field } from "@renderer/kit/field";
import { amountStep, isUnclearAmount } from "@shared/travel/travel-values";
import type { ComponentProps } from "react";
import { useTranslation } from "react-i18next";

interface AmountFieldProps extends ComponentProps<typeof Field> {
  value: string;
  currency: string;
  /** What the record has so far, which holds up no other change. */
  saved?: string;
}

/** An amount of a record. It is refused where a payment's is, and in the same words. */
export function AmountField({ currency, saved, ...field }: AmountFieldProps) {
  const { t } = useTranslation();
  const isRefused = field.value !== saved && isUnclearAmount(field.value, amountStep(currency));
  const error = isRefused ? t("commercial.amountUnclear") : "";
  return (
    <Field
      {...field}
      type="number"
      step="any"
      error={error}
      // A form that judges its steps itself lets the user go back first.
      ref={(input) => input?.setCustomValidity(input.form?.noValidate ? "" : error)}
    />
  );
}
