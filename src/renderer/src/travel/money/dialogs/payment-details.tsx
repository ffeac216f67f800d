/*
 * Renders the fields for a payment's amount, date, status and parties, without any state of its
 * own. Each change goes up through onEdit as a partial draft, and the new draft comes back down as
 * a prop. Choosing a client or a flow changes several fields at once, through withClient and
 * withFlow, so that parties filled in automatically follow the choice while typed ones are kept.
 * The amount accepts any step in the input; whether it is clear in the chosen currency is checked
 * on each render, so changing the currency can bring up the error as well.
 */
import { Field } from "@renderer/kit/field";
import { SelectField } from "@renderer/kit/select-field";
import type { FlatRow } from "@shared/records/travel-operations";
import { PAYMENT_FLOWS, type PaymentDraft } from "@shared/travel/travel-payment-draft";
import { amountStep, isUnclearAmount, rowOptions } from "@shared/travel/travel-values";
import { useTranslation } from "react-i18next";
import { CurrencyField } from "../../forms/currency-field";
import { flowLabel, withClient, withFlow } from "./payment-form";

const MAX_TEXT_LENGTH = 1_000;

interface DraftProps {
  draft: PaymentDraft;
  /**
   * Takes only the fields that change. The receiver has to merge them into the draft, since the
   * other fields aren't repeated.
   */
  onEdit(changes: Partial<PaymentDraft>): void;
}

interface PaymentDetailsProps extends DraftProps {
  /** Given where the user says whose payment it is. */
  clients?: FlatRow[];
  /**
   * Here only for filling in a party when the flow changes; it isn't displayed.
   */
  clientName: string;
  /**
   * Without it, flows that are paid to the agency leave the payee empty for the user to type.
   */
  agency?: string;
}

/** How much moved, when, and from whom to whom. */
export function PaymentDetails({ draft, onEdit, clients, clientName, agency }: PaymentDetailsProps) {
  const { t } = useTranslation();
  // Taken out as a constant so that the check against "refund" narrows it to a flow, also inside
  // onChange; withFlow needs that type, hence the spread with kind. For client Ana and agency Sol,
  // going from client_receipt to direct_payment empties the payee Sol, while a payer typed as
  // Maria stays, as both flows fill in the client there.
  const { kind } = draft;
  return (
    <>
      {clients && (
        <SelectField
          label={t("travelOps.client")}
          required
          value={draft.client_id}
          options={[{ value: "", label: t("travelOps.choose") }, ...rowOptions(clients)]}
          onChange={(client_id) => onEdit(withClient(draft, client_id, clients))}
        />
      )}
      {kind !== "refund" && (
        <SelectField
          label={t("travelOps.paymentKind")}
          value={kind}
          options={PAYMENT_FLOWS.map((flow) => ({ value: flow, label: t(flowLabel(flow)) }))}
          onChange={(flow) => onEdit(withFlow({ ...draft, kind }, flow, clientName, agency))}
        />
      )}
      <Field
        label={t("travelOps.amount")}
        span="short"
        type="number"
        min="0.001"
        step="any"
        required
        error={
          isUnclearAmount(draft.amount, amountStep(draft.currency)) ? t("commercial.amountUnclear") : null
        }
        value={draft.amount}
        onChange={({ target }) => onEdit({ amount: target.value })}
      />
      <CurrencyField span="short" value={draft.currency} onChange={(currency) => onEdit({ currency })} />
      <Field
        label={t("travelOps.date")}
        span="short"
        type="date"
        required
        value={draft.date}
        onChange={({ target }) => onEdit({ date: target.value })}
      />
      <SelectField
        label={t("travelOps.status")}
        span="short"
        value={draft.status}
        options={[
          { value: "confirmed", label: t("travelOps.confirmed") },
          { value: "pending", label: t("travelOps.pending") },
        ]}
        onChange={(status) => onEdit({ status })}
      />
      <PaymentText label={t("travelOps.description")} name="name" span="full" draft={draft} onEdit={onEdit} />
      <PaymentText label={t("travelOps.payer")} name="payer" draft={draft} onEdit={onEdit} />
      <PaymentText label={t("travelOps.payee")} name="payee" draft={draft} onEdit={onEdit} />
    </>
  );
}

interface PaymentTextProps extends DraftProps {
  label: string;
  /**
   * Both the field that is read and the key of the change, so it must be a text field of the
   * draft. All five are also required by isPaymentIncomplete, where blanks alone count as missing.
   */
  name: "name" | "payer" | "payee" | "source" | "external_reference";
  span?: "full";
}

export function PaymentText({ label, name, span, draft, onEdit }: PaymentTextProps) {
  return (
    <Field
      label={label}
      span={span}
      required
      maxLength={MAX_TEXT_LENGTH}
      value={draft[name]}
      onChange={({ target }) => onEdit({ [name]: target.value })}
    />
  );
}
