/*
 * Records a payment, a fee payment or a refund, and can open a second dialog on the way to save a
 * card for the client. The draft, held by useBasis, starts from openingPayment and is changed
 * through edit by the detail, method and evidence fields. While a card is being added, that dialog
 * takes the place of the form, but the draft stays in this component and is there again
 * afterwards. Clients, cards and the refund summary are derived from the current basis, which the
 * save is sent against as well.
 */
import { Head, Meta } from "@renderer/kit/head";
import { OperationDialog } from "@renderer/records/operations/operation-dialog";
import { sendOperation } from "@renderer/records/operations/send-operation";
import { useBasis } from "@renderer/records/operations/use-basis";
import { localDate } from "@renderer/util/local-date";
import type { FlatRow } from "@shared/records/travel-operations";
import type { TravelOperationsState } from "@shared/records/zol-operations";
import { type PaymentDraft, paymentValues } from "@shared/travel/travel-payment-draft";
import { clientPaymentMethods, travelText } from "@shared/travel/travel-values";
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { FormSubject } from "../../forms/form-subject";
import { ClientPaymentMethodDialog } from "./client-payment-method-dialog";
import type { MoneyDialogProps } from "./money-dialog-props";
import { PaymentDetails, PaymentText } from "./payment-details";
import { clientNameOf, isPaymentIncomplete, openingPayment, refundSubject } from "./payment-form";
import { PaymentMethod } from "./payment-method";

interface TravelPaymentDialogProps extends MoneyDialogProps {
  /** Empty where the page belongs to no client. */
  clientId: string;
  /**
   * Called after the payment is saved, and also after a card is saved on the way, even if the
   * payment is then given up.
   */
  refresh(): void;
  /** The payment that is given back. */
  refund?: FlatRow;
  /** The fee that is paid. */
  fee?: FlatRow;
  /** Whose fee it is. The page doesn't know them where the trip has had another client since. */
  feeClient?: FlatRow;
}

/** Records money that has moved. */
export function TravelPaymentDialog({
  workspaceId,
  model,
  state,
  clientId,
  close,
  refresh,
  refund,
  fee,
  feeClient,
}: TravelPaymentDialogProps) {
  const { t } = useTranslation();
  // Fixed at the first render, so the default date stays the same if the opening fields are worked
  // out again after midnight.
  const [today] = useState(() => localDate());
  // Takes the state as an argument because it serves both the opening fields and the current
  // basis. The fee's client is appended only if its id isn't known yet, so no client is listed
  // twice.
  function clientsIn({ data }: TravelOperationsState) {
    const known = data.operations.records.client ?? [];
    return feeClient?.id && !known.some(({ id }) => id === feeClient.id) ? [...known, feeClient] : known;
  }
  const {
    basis,
    renew,
    goOn,
    fields: draft,
    setFields: setDraft,
  } = useBasis(workspaceId, state, {
    // The state here is the one handed in by useBasis, not the prop of that name, so the payer's
    // name comes from the same data as the rest of the draft.
    fieldsOf: (state) => openingPayment({ clientId, refund, fee }, model, clientsIn(state), today),
    textsOf: ({ payer, payee }) => ({ [t("travelOps.payer")]: payer, [t("travelOps.payee")]: payee }),
  });
  const { payment_reference: references } = basis.data.operations.records;
  const clients = clientsIn(basis);
  // The first draft object, compared by identity for wasTyped. Each edit makes a new object, so
  // typing something and then restoring it still counts as typed.
  const [opened] = useState(draft);
  const [isAddingCard, setAddingCard] = useState(false);
  const [savedFor, setSavedFor] = useState<string | null>(null);
  // Only the value from the first render is kept: the element that had focus when the dialog was
  // opened. The form is removed while a card is added, so on its return it couldn't find that
  // element by itself.
  const opener = useRef(document.activeElement instanceof HTMLElement ? document.activeElement : null);

  const edit = (changes: Partial<PaymentDraft>) => setDraft((current) => ({ ...current, ...changes }));
  const clientName = clientNameOf(clients, draft.client_id);
  const cards = clientPaymentMethods(references, draft.client_id);
  // Undefined when the draft's method_id isn't among this client's cards. The payment then stays
  // blocked until a method is typed.
  const card = cards.find(({ id }) => id === draft.method_id);
  const ownTrip = basis.reference?.entity === "trip" ? basis.reference.recordId : null;
  // A refund belongs to the trip of the payment it gives back, even when opened from another page,
  // and to no trip if that payment had none. Any other payment takes the trip of the page, or null
  // where the page isn't a trip's.
  const tripId = refund ? travelText(refund, "trip_id") || null : ownTrip;

  // Has to come after all hooks, as React needs the same hooks on every render.
  if (isAddingCard) {
    return (
      <ClientPaymentMethodDialog
        workspaceId={workspaceId}
        model={model}
        state={basis}
        clientId={draft.client_id}
        clientName={clientName}
        close={() => setAddingCard(false)}
        saved={(next, added) => {
          // The card list is read from the basis, so the basis has to move on to the state with
          // the new card for its id to match. If no card is handed over, the id is emptied and the
          // method must be typed or chosen.
          goOn(next);
          edit({ method_id: added?.id ?? "" });
          setSavedFor(clientName);
          refresh();
        }}
      />
    );
  }

  return (
    <OperationDialog
      workspaceId={workspaceId}
      title={t(refund ? "travelOps.recordRefund" : "travelOps.recordPayment")}
      hint={t("financeDesign.paymentHint")}
      label={t("travelOps.recordPayment")}
      invalidHint={t("financeDesign.invalidPayment")}
      blocked={isPaymentIncomplete(draft, card !== undefined)}
      save={(requestId) =>
        sendOperation(workspaceId, basis, {
          requestId,
          model: { modelDigest: basis.modelDigest ?? model.modelDigest },
          action: "record-payment",
          // Gets the same references that the card list was made from, so a chosen method_id is
          // resolved against the data it was picked from.
          values: () => paymentValues(draft, references, tripId, refund),
        })
      }
      renew={renew}
      onSaved={refresh}
      close={close}
      wasTyped={draft !== opened}
      returnFocusRef={opener}
    >
      <Meta>
        <span className="quiet">{t("travelOps.client")}</span>
        <strong className="strong">{clientName}</strong>
        <span className="quiet">
          {t(
            draft.kind === "retainer" || !tripId
              ? "financeDesign.clientPayment"
              : "financeDesign.tripPayment",
          )}
        </span>
      </Meta>
      {refund && <FormSubject {...refundSubject(t, refund, basis.data.operations)} />}
      <Head
        of="group"
        title={t("financeDesign.paymentDetails")}
        line={fee && t("financeDesign.feePaymentHint")}
      />
      <PaymentDetails
        draft={draft}
        clients={clientId ? undefined : clients}
        clientName={clientName}
        agency={model.label}
        onEdit={edit}
      />
      <PaymentMethod
        draft={draft}
        cards={cards}
        clientName={clientName}
        savedFor={savedFor}
        onEdit={edit}
        onAddCard={() => setAddingCard(true)}
      />
      <Head of="group" title={t("financeDesign.receiptEvidence")} line={t("financeDesign.evidenceHint")} />
      <PaymentText label={t("travelOps.source")} name="source" draft={draft} onEdit={edit} />
      <PaymentText
        label={t("financeDesign.receiptReference")}
        name="external_reference"
        draft={draft}
        onEdit={edit}
      />
    </OperationDialog>
  );
}
