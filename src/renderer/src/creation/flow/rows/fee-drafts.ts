import {
  type FeeInstallment,
  type FeePreset,
  type FeeRow,
  moneyCents,
  splitAmount,
  splitEqually,
} from "@shared/records/trip-creation";
import type { TFunction } from "i18next";

export function newInstallment(t: TFunction, number: number, amount = ""): FeeInstallment {
  return { key: crypto.randomUUID(), label: t("tripFlow.paymentNumber", { number }), amount, due: "" };
}

/** A fee from a preset, or an empty one: fixed, and collected at once. */
export function newFee(t: TFunction, preset: Partial<FeePreset> = {}): FeeRow {
  const { basis = "fixed", amount = "", rate = "", allocations } = preset;
  const shares = splitAmount(amount, allocations?.length ? allocations : [100]);
  return {
    key: crypto.randomUUID(),
    description: preset.description ?? "",
    kind: preset.kind ?? "other",
    basis,
    amount,
    rate,
    useDefault: rate === "",
    estimatedHours: "",
    notes: preset.notes ?? "",
    installments: basis === "hourly" ? [] : shares.map((share, index) => newInstallment(t, index + 1, share)),
  };
}

/** An hourly fee is collected once its hours are known. */
export function withBasis(t: TFunction, { amount }: FeeRow, basis: FeeRow["basis"]): Partial<FeeRow> {
  return { basis, installments: basis === "hourly" ? [] : [newInstallment(t, 1, amount)] };
}

/** Nothing while there is no amount or no installment to split it over. */
export function equalInstallments({ amount, installments }: FeeRow): FeeInstallment[] | null {
  const cents = moneyCents(amount);
  if (!cents || installments.length === 0) return null;
  const shares = splitEqually(cents, installments.length);
  return installments.map((each, index) => ({ ...each, amount: shares[index] ?? "" }));
}
