/*
 * Turns the stored values of a fee into display text, choosing between rate and amount by the
 * billing basis and settling the currency along the way.
 */
import type { Translate } from "@shared/i18n/translate";
import { formatMoney } from "@shared/util/money";

/**
 * Zero counts as given, so a fee of 0 is formatted as money and not reported as unknown.
 */
const isGiven = (value: unknown) => value !== undefined && value !== null && value !== "";

/** What a fee comes to, or its hourly rate. Nothing where neither is known. */
export function feeMoney(
  values: Record<string, unknown>,
  modelCurrency: string | undefined,
  t: Translate,
  language: string,
): string | null {
  const isHourly = values.billing_basis === "hourly";
  const amount = isHourly ? values.rate : values.amount;
  if (!isGiven(amount)) return null;
  const money = formatMoney(Number(amount), feeCurrency(values, modelCurrency), language);
  return isHourly ? t("commercial.hourlyValue", { rate: money }) : money;
}

/**
 * Empty strings are skipped too: a currency of "" with a model currency of "EUR" gives "EUR".
 */
export const feeCurrency = (values: Record<string, unknown> = {}, modelCurrency?: string): string =>
  String(values.currency || modelCurrency || "USD");
