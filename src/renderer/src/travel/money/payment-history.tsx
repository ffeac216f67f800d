/*
 * Lists the transactions, with reversed ones and the refunds and reversals that took money back.
 * PaymentHistory prepares lookups by id, and payment-rules supplies the signed amount, the state
 * and the actions for each row. A chosen action leads from PaymentRow back to the page: a refund
 * opens the payment dialog, the others open a form built in payment-forms.
 */
import { Badge, type BadgeProps } from "@renderer/kit/badge";
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { Table, TableRow } from "@renderer/kit/table";
import { useGradualRows } from "@renderer/util/use-gradual-rows";
import type { TextKey } from "@shared/i18n/translate";
import type { FlatRow, TravelOperations } from "@shared/records/travel-operations";
import { travelNumber, travelText } from "@shared/travel/travel-values";
import { useTranslation } from "react-i18next";
import type { MoneyPage } from "./money-page";
import { allocate, confirm, reverse } from "./payment-forms";
import {
  type PaymentAction,
  type PaymentState,
  paymentActions,
  paymentState,
  signedAmount,
} from "./payment-rules";

/**
 * A reversed payment gets the badge's plain look. The Record type demands an entry for each state.
 */
const BADGES: Record<PaymentState, BadgeProps["variant"]> = {
  reversed: undefined,
  pending: "warn",
  confirmed: "good",
};

/**
 * The usual label of each action; PaymentRow replaces the one for allocating when the payment is a
 * retainer.
 */
const ACTIONS = {
  confirm: "travelOps.confirmRecordedPayment",
  allocate: "travelOps.allocate",
  refund: "travelOps.recordRefund",
  reverse: "travelOps.reverse",
} as const satisfies Record<PaymentAction, string>;

/**
 * Kinds that take money back. For the others the lookup gives undefined, and the row leaves out
 * the line that names the original payment.
 */
const TOOK_BACK = new Map<unknown, TextKey>([
  ["refund", "travelOps.refund"],
  ["reversal", "travelOps.reversal"],
]);

/** All money that moved, also what was taken back. */
export function PaymentHistory(page: MoneyPage) {
  const { t } = useTranslation();
  const { records, money } = page;
  const payments = records.money_transaction ?? [];
  const { shown, isComplete } = useGradualRows(payments);
  const reversedIds = new Set(money.reversed_ids);
  // Not each payment needs a receipt here. Without one, the row says nothing about an unallocated
  // amount.
  const receipts = new Map(money.receipts.map((receipt) => [receipt.id, receipt]));
  // Built from all payments rather than the shown ones, so that a refund finds its original even
  // while that row is still waiting to be drawn.
  const byId = new Map(payments.map((payment) => [payment.id, payment]));
  const title = t("financeDesign.paymentHistory");
  return (
    <section data-navigation-ready={isComplete}>
      <Head title={title} />
      {payments.length === 0 ? (
        <p className="quiet">{t("travelOps.noPayments")}</p>
      ) : (
        <Table label={title} variant="reflows">
          <tbody>
            {shown.map((payment) => (
              <PaymentRow
                key={payment.id}
                payment={payment}
                amount={signedAmount(payment, byId)}
                original={byId.get(travelText(payment, "original_id"))}
                state={paymentState(payment, reversedIds)}
                receipt={receipts.get(payment.id)}
                page={page}
              />
            ))}
          </tbody>
        </Table>
      )}
    </section>
  );
}

interface PaymentRowProps {
  payment: FlatRow;
  amount: number | null;
  /** The payment that it took back. */
  original?: FlatRow;
  state: PaymentState;
  receipt?: FlatRow;
  page: MoneyPage;
}

function PaymentRow({ payment, amount, original, state, receipt, page }: PaymentRowProps) {
  const { t } = useTranslation();
  const { fmt } = page;
  const text = (key: string) => travelText(payment, key);
  const currency = text("currency");
  const tookBack = TOOK_BACK.get(payment.kind);
  // A function because it is needed twice: for the row as drawn, and for the form's subject with
  // whatever receipt is current then. Without a receipt it gives undefined.
  const unallocatedOf = (current?: FlatRow) =>
    current &&
    `${t("travelOps.unallocatedAmount")}: ${fmt(travelNumber(current, "unapplied_minor"), currency)}`;
  const unallocated = unallocatedOf(receipt);

  function ask(action: PaymentAction) {
    // A refund is a payment of its own and needs the full payment dialog. Returning here also
    // narrows action to the three that have a builder below.
    if (action === "refund") return page.ask({ kind: "payment", refund: payment });
    const build = { confirm, allocate, reverse }[action];
    // Describes the payment above the form's fields. The unallocated amount is read from the data
    // passed in, so it can change while the form is open; the amount, date and reference stay
    // those of the row that was clicked. Empty parts are dropped before joining.
    function subject({ money }: TravelOperations) {
      const left = unallocatedOf(money.receipts.find(({ id }) => id === payment.id));
      const line = [fmt(amount, currency), text("date"), text("external_reference"), left];
      return { name: text("name"), line: line.filter(Boolean).join(" · ") };
    }
    // The builder runs with the forms that the page provides, and the subject is added last, to
    // whichever form came out.
    page.askForm((forms) => ({ ...build(forms, payment), subject }));
  }

  return (
    <TableRow
      name={text("name")}
      line={
        <>
          {tookBack && (
            <>
              {[t(tookBack), original && travelText(original, "name")].filter(Boolean).join(": ")}
              <br />
            </>
          )}
          {`${text("payer")} → ${text("payee")} · ${text("date")}`}
          {unallocated && (
            <>
              <br />
              {unallocated}
            </>
          )}
        </>
      }
    >
      <td>
        <Badge variant={BADGES[state]}>{t(`travelOps.${state}`)}</Badge>
        {"\u2002"}
        <span className="quiet wrap-anywhere">{text("external_reference")}</span>
      </td>
      <td className="number">
        <span className="amount">{fmt(amount, currency)}</span>
      </td>
      <td className="acts">
        {paymentActions(payment, state).map((action) => (
          <Button key={action} variant="bare" size="short" onClick={() => ask(action)}>
            {t(
              action === "allocate" && payment.kind === "retainer"
                ? "travelOps.applyRetainer"
                : ACTIONS[action],
            )}
          </Button>
        ))}
      </td>
    </TableRow>
  );
}
