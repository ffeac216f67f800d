/*
 * Collects the details that identify a client's card and sends them as a "save-payment-reference"
 * operation. The draft starts from EMPTY_CARD and stays in local state as text, while useBasis
 * supplies the state that the operation is sent against. isCardIncomplete blocks saving until the
 * required texts and four digits are there, and cardValues converts the draft just before sending.
 * From the reply, report works out which card is new and hands it to the caller.
 */
import { Disclosure } from "@renderer/kit/disclosure";
import { Field } from "@renderer/kit/field";
import { Fields } from "@renderer/kit/fields";
import { Head } from "@renderer/kit/head";
import { OperationDialog } from "@renderer/records/operations/operation-dialog";
import { sendOperation } from "@renderer/records/operations/send-operation";
import { useBasis } from "@renderer/records/operations/use-basis";
import type { FlatRow } from "@shared/records/travel-operations";
import type { OperationState, TravelOperationsState } from "@shared/records/zol-operations";
import { type ComponentProps, useState } from "react";
import { useTranslation } from "react-i18next";
import { addedCard, cardValues, EMPTY_CARD, isCardIncomplete } from "./card-form";
import type { MoneyDialogProps } from "./money-dialog-props";

const MAX_TEXT_LENGTH = 500;
/**
 * Has to agree with the pattern of the field and with isCardIncomplete, which accepts exactly four
 * digits. Non-digits are removed before the cut, so "1234 5678" becomes "5678", while a shorter
 * entry such as "12" stays and keeps saving blocked.
 */
const LAST_DIGITS = 4;

interface ClientPaymentMethodDialogProps extends MoneyDialogProps {
  clientId: string;
  clientName: string;
  /** The added card is missing where the reply doesn't tell which one it is. */
  saved(state: TravelOperationsState, added?: FlatRow): void;
}

/** Saves how to recognise a client's card, and never its number. */
export function ClientPaymentMethodDialog({
  workspaceId,
  model,
  state,
  clientId,
  clientName,
  close,
  saved,
}: ClientPaymentMethodDialogProps) {
  const { t } = useTranslation();
  // Kept apart from useBasis, which is given no fields here, so renewing the basis doesn't reset
  // what was typed.
  const [draft, setDraft] = useState(EMPTY_CARD);
  const { basis, renew } = useBasis(workspaceId, state, { model });

  // Merges into the current draft through an updater, so several changes before the next render
  // don't overwrite one another.
  const edit = (changes: Partial<typeof EMPTY_CARD>) => setDraft((current) => ({ ...current, ...changes }));
  /** What every field has in common. */
  const field = (key: keyof typeof EMPTY_CARD): ComponentProps<typeof Field> => ({
    maxLength: MAX_TEXT_LENGTH,
    value: draft[key],
    // The digits field spreads these props first and then sets its own onChange, which must come
    // later to win. It keeps the long maxLength on purpose of the paste: a limit of four would cut
    // a pasted number to its first digits before the handler could take the last ones.
    onChange: ({ target }) => edit({ [key]: target.value }),
  });

  function report(next: OperationState) {
    // A reply of another kind is ignored, and saved isn't called. The comparison uses the basis,
    // the state the operation was sent against. If the client had cards a and b there and the
    // reply has a, b and c, then c is passed on. Two new cards give undefined, since either could
    // be the one just added.
    if (next.kind === "travel-operations") saved(next, addedCard(basis, next, clientId));
  }

  return (
    <OperationDialog
      workspaceId={workspaceId}
      title={t("financeDesign.newClientMethod")}
      hint={t("financeDesign.saveMethodHint", { client: clientName })}
      label={t("financeDesign.saveClientMethod")}
      invalidHint={t("workspaceOps.invalidValues")}
      blocked={isCardIncomplete(draft)}
      save={(requestId) =>
        sendOperation(workspaceId, basis, {
          requestId,
          action: "save-payment-reference",
          // Adds the client's id and turns the expiry texts into numbers: "7" becomes 7, and an
          // empty month or year becomes null rather than 0.
          values: () => cardValues(draft, clientId),
        })
      }
      renew={renew}
      onSaved={report}
      close={close}
    >
      <Head of="group" title={t("financeDesign.cardDetails")} line={t("financeDesign.maskedHint")} />
      <Field label={t("financeDesign.methodName")} required {...field("name")} />
      <Field label={t("travelOps.cardholder")} required {...field("cardholder")} />
      <Field label={t("travelOps.brand")} required {...field("brand")} />
      <Field
        label={t("travelOps.lastFour")}
        required
        inputMode="numeric"
        pattern="[0-9]{4}"
        {...field("last_four")}
        // Of the whole number, should it be pasted.
        onChange={({ target }) => edit({ last_four: target.value.replace(/\D/g, "").slice(-LAST_DIGITS) })}
      />
      <Head of="group" title={t("financeDesign.methodSource")} line={t("financeDesign.methodSourceHint")} />
      <Field
        label={t("financeDesign.methodStorage")}
        required
        placeholder={t("financeDesign.methodStoragePlaceholder")}
        {...field("provider")}
      />
      <Field
        label={t("financeDesign.methodPermission")}
        required
        placeholder={t("financeDesign.methodPermissionPlaceholder")}
        {...field("authorization_source")}
      />
      <Disclosure title={t("financeDesign.optionalMethodDetails")}>
        <Fields>
          <Field
            label={t("travelOps.expiryMonth")}
            span="short"
            type="number"
            min={1}
            max={12}
            step={1}
            {...field("expiry_month")}
          />
          <Field
            label={t("travelOps.expiryYear")}
            span="short"
            type="number"
            min={2000}
            max={2200}
            step={1}
            {...field("expiry_year")}
          />
          <Field label={t("travelOps.providerReference")} {...field("provider_reference")} />
        </Fields>
      </Disclosure>
    </OperationDialog>
  );
}
