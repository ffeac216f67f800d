import type { FieldTexts } from "@renderer/records/operations/use-basis";
import type { Translate } from "@shared/i18n/translate";
import { type FeeInstallment, type FeeRow, moneyCents } from "@shared/records/trip-creation";
import type { TripSetupState } from "@shared/records/trip-operation-state";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolDocument, ZolRecord } from "@shared/records/zol-record";
import { travelText } from "@shared/travel/travel-values";
import type { TripFee } from "@shared/travel/trip-commercial";

interface FeeSubject {
  model: ZolModel;
  trip: ZolRecord;
  setup?: TripSetupState;
  /** Null for one that is added. */
  fee: TripFee | null;
  document?: ZolDocument;
}

/** What the form starts with. */
export function openingFee({ model, trip, setup, fee, document }: FeeSubject): FeeRow {
  const values = fee?.values ?? {};
  const basis = fee ? values.billing_basis : usualBasis(model);
  return {
    key: fee?.reference.recordId ?? crypto.randomUUID(),
    description: fee?.title || document?.name || "",
    kind: travelText(values, "kind") || "other",
    basis: basis === "hourly" ? "hourly" : "fixed",
    amount: travelText(values, "amount"),
    rate: travelText(values, "rate") || travelText(trip.values, "hourly_rate"),
    useDefault: false,
    estimatedHours: travelText(values, "estimated_hours"),
    notes: travelText(values, "notes") || document?.excerpt || "",
    installments: fee ? scheduleOf(setup, fee) : [],
  };
}

/** The fee as it is now, unless somebody else has removed it. */
export const latestFee = (setup: TripSetupState | undefined, fee: TripFee): TripFee | undefined =>
  setup?.fees.find(({ reference }) => reference.recordId === fee.reference.recordId);

/** What the form says, by its labels. */
export function feeTexts(t: Translate, fee: FeeRow, currency: string): FieldTexts {
  const { description, kind, basis, amount, rate, estimatedHours, notes, installments } = fee;
  const isHourly = basis === "hourly";
  return {
    [t("tripFlow.description")]: description,
    [t("tripFlow.category")]: kind,
    [t("tripFlow.basis")]: t(isHourly ? "tripFlow.hourly" : "tripFlow.fixed"),
    [t(isHourly ? "tripFlow.rate" : "tripFlow.amount", { currency })]: isHourly ? rate : amount,
    [t("tripFlow.estimatedHours")]: estimatedHours,
    [t("commercial.note")]: notes,
    ...Object.fromEntries(installments.map(({ label, amount, due }) => [label, `${amount} · ${due}`])),
  };
}

const usualBasis = ({ blueprint }: ZolModel) =>
  blueprint?.status === "ready" ? blueprint.effective.operationalDefaults?.fees.basis : undefined;

/** Why a fee follows from a document. It is kept with the fee, whatever language the reader has. */
export const openingReason = (document?: ZolDocument): string =>
  document ? `Document ${document.reference.recordId}: ${document.name}` : "";

const scheduleOf = (setup: TripSetupState | undefined, fee: TripFee): FeeInstallment[] =>
  (setup?.installments ?? [])
    .filter(({ values }) => values.fee_id === fee.reference.recordId)
    .map(({ reference, title, values }) => ({
      key: reference.recordId,
      label: title,
      amount: travelText(values, "amount"),
      due: travelText(values, "due_date"),
    }));

/** Whether it lacks a name or a price. */
export const isFeeIncomplete = ({ description, basis, amount, rate }: FeeRow): boolean =>
  !description.trim() || !moneyCents(basis === "hourly" ? rate : amount);

/** Whether the one date says when all of it is due. */
export const isPaidAtOnce = ({ basis, installments }: FeeRow): boolean =>
  basis === "fixed" && installments.length === 0;

/** What the payments of a fixed fee come to, and by how much they fall short of it, in cents. */
export function paymentTotals({ basis, amount, installments }: FeeRow) {
  const total = installments.reduce((sum, payment) => sum + (moneyCents(payment.amount) ?? 0), 0);
  const isSplit = basis === "fixed" && installments.length > 0;
  return { total, missing: isSplit ? (moneyCents(amount) ?? 0) - total : 0 };
}

/** One more payment. The first takes over what was typed while there was none. */
export const newPayment = (t: Translate, { amount, installments }: FeeRow, due = ""): FeeInstallment => ({
  key: crypto.randomUUID(),
  label: t("tripFlow.paymentNumber", { number: installments.length + 1 }),
  ...(installments.length === 0 ? { amount, due } : { amount: "", due: "" }),
});

/** The fee as it is sent. One that is paid at once has a single installment. */
export function feeToSend(t: Translate, fee: FeeRow, due: string): FeeRow {
  if (!isPaidAtOnce(fee)) return fee;
  return { ...fee, installments: [{ ...newPayment(t, fee, due), key: `${fee.key}-payment` }] };
}
