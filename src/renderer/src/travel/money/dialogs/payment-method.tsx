/*
 * Lets the user pick one of the client's saved cards or describe the method in words. Which of the
 * two is shown depends on whether the draft's method_id matches one of the given cards. Both
 * choices are reported through onEdit, and adding a card is left to the parent through onAddCard.
 */
import { Button } from "@renderer/kit/button";
import { Field } from "@renderer/kit/field";
import { Head } from "@renderer/kit/head";
import { Notice } from "@renderer/kit/notice";
import { SelectField } from "@renderer/kit/select-field";
import type { FlatRow } from "@shared/records/travel-operations";
import { cardText, hasCardNumber, type PaymentDraft } from "@shared/travel/travel-payment-draft";
import { travelText } from "@shared/travel/travel-values";
import { useTranslation } from "react-i18next";

const MAX_METHOD_LENGTH = 180;

interface PaymentMethodProps {
  /**
   * Holds method_id and method side by side. Choosing a card changes only method_id, so words
   * typed before are still there when the user goes back to the one-time option.
   */
  draft: PaymentDraft;
  /** Those of the client that may be used. */
  cards: FlatRow[];
  clientName: string;
  /** The client for whom a card was saved on the way. */
  savedFor: string | null;
  /**
   * Called with one field at a time, either method_id or method; an empty method_id stands for the
   * one-time option.
   */
  onEdit(changes: Partial<PaymentDraft>): void;
  /**
   * Can't be triggered before the draft has a client, since a new card has to belong to one.
   */
  onAddCard(): void;
}

/** How it was paid: by a saved card, or in the user's own words. */
export function PaymentMethod({ draft, cards, clientName, savedFor, onEdit, onAddCard }: PaymentMethodProps) {
  const { t } = useTranslation();
  // Looked up instead of trusting the id: one that isn't among the cards, such as after a change
  // of the list, gives undefined. The select then falls back to the one-time option and the text
  // field appears, so the form never shows a card that isn't offered.
  const card = cards.find(({ id }) => id === draft.method_id);
  return (
    <>
      <Head of="group" title={t("financeDesign.paymentMethod")}>
        <Button variant="bare" size="short" disabled={!draft.client_id} onClick={onAddCard}>
          {t("financeDesign.newClientMethod")}
        </Button>
      </Head>
      {savedFor !== null && (
        <Notice variant="good" slim>
          {t("financeDesign.methodSaved", { client: savedFor })}
        </Notice>
      )}
      <SelectField
        label={t("financeDesign.chooseMethod")}
        value={card?.id ?? ""}
        options={[
          { value: "", label: t("financeDesign.oneTimeMethod") },
          ...cards.map((each) => ({
            value: each.id,
            label: `${travelText(each, "name")} · ${cardText(each)}`,
          })),
        ]}
        onChange={(method_id) => onEdit({ method_id })}
      />
      {card ? (
        <div className="self-end">
          <p>{`${travelText(card, "cardholder")} · ${travelText(card, "provider")}`}</p>
          <p className="small quiet">{t("financeDesign.savedOnClient", { client: clientName })}</p>
        </div>
      ) : (
        <Field
          label={t("financeDesign.methodUsed")}
          required
          maxLength={MAX_METHOD_LENGTH}
          placeholder={t("financeDesign.methodPlaceholder")}
          error={hasCardNumber(draft.method) ? t("financeDesign.maskedHint") : null}
          value={draft.method}
          onChange={({ target }) => onEdit({ method: target.value })}
        />
      )}
    </>
  );
}
