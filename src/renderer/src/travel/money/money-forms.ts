import type { Translate } from "@shared/i18n/translate";
import type { FlatRow, TravelOperations } from "@shared/records/travel-operations";
import type { ZolModel } from "@shared/records/zol-model";
import { amountStep, travelText } from "@shared/travel/travel-values";
import type { TravelFormValues, TravelOperationField } from "../forms/travel-operation-spec";

/** What the forms of a money view offer and start from. */
export interface MoneyForms {
  t: Translate;
  records: TravelOperations["records"];
  model: ZolModel;
  /** Of a trip's page. */
  trip?: FlatRow;
  /** Empty where the page belongs to no client. */
  clientId: string;
  today: string;
}

const SMALLEST_AMOUNT = 0.01;
const USUAL_CURRENCY = "USD";

export const usualCurrency = ({ model }: Pick<MoneyForms, "model">) => model.currency || USUAL_CURRENCY;

/** An amount above zero, in the given currency or the one that the form asks for. */
export const amountField = ({ t }: MoneyForms, currency?: string): TravelOperationField => ({
  key: "amount",
  label: t("travelOps.amount"),
  type: "number",
  required: true,
  min: SMALLEST_AMOUNT,
  step: (values: TravelFormValues) => amountStep(currency ?? travelText(values, "currency")),
});

export const currencyField = ({ t }: Pick<MoneyForms, "t">): TravelOperationField => ({
  key: "currency",
  label: t("travelOps.currency"),
  required: true,
});

export const dateField = ({ t }: Pick<MoneyForms, "t">): TravelOperationField => ({
  key: "date",
  label: t("travelOps.date"),
  type: "date",
  required: true,
});

export const reasonField = ({ t }: Pick<MoneyForms, "t">): TravelOperationField => ({
  key: "reason",
  label: t("travelOps.reason"),
  required: true,
});

export const evidenceField = ({ t }: MoneyForms): TravelOperationField => ({
  key: "source",
  label: t("travelOps.evidence"),
  required: true,
});

export const externalReferenceField = ({ t }: MoneyForms): TravelOperationField => ({
  key: "external_reference",
  label: t("travelOps.externalReference"),
  required: true,
});
