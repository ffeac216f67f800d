import { Badge, type BadgeProps } from "@renderer/kit/badge";
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { Table, TableRow } from "@renderer/kit/table";
import { useGradualRows } from "@renderer/util/use-gradual-rows";
import type { FlatRow } from "@shared/records/travel-operations";
import { travelNumber, travelText } from "@shared/travel/travel-values";
import { useTranslation } from "react-i18next";
import type { MoneyDialog } from "./money-dialogs";
import type { MoneyForms } from "./money-forms";
import type { MoneyPage } from "./money-page";
import { allocate, confirm, reverse } from "./payment-forms";
import { type PaymentAction, type PaymentState, paymentActions, paymentState } from "./payment-rules";

const BADGES: Record<PaymentState, BadgeProps["variant"]> = {
  reversed: undefined,
  pending: "warn",
  confirmed: "good",
};

const ACTIONS = {
  confirm: "travelOps.confirmRecordedPayment",
  allocate: "travelOps.allocate",
  refund: "travelOps.recordRefund",
  reverse: "travelOps.reverse",
} as const satisfies Record<PaymentAction, string>;

/** All money that moved, also what was taken back. */
export function PaymentHistory(page: MoneyPage) {
  const { t } = useTranslation();
  const { records, money } = page;
  const payments = records.money_transaction ?? [];
  const { shown, isComplete } = useGradualRows(payments);
  const reversedIds = new Set(money.reversed_ids);
  const receipts = new Map(money.receipts.map((receipt) => [receipt.id, receipt]));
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
  state: PaymentState;
  receipt?: FlatRow;
  page: MoneyPage;
}

function PaymentRow({ payment, state, receipt, page }: PaymentRowProps) {
  const { t } = useTranslation();
  const { forms, fmt, ask } = page;
  const text = (key: string) => travelText(payment, key);
  const currency = text("currency");
  return (
    <TableRow
      name={text("name")}
      line={
        <>
          {`${text("payer")} → ${text("payee")} · ${text("date")}`}
          {receipt && (
            <>
              <br />
              {`${t("travelOps.unallocatedAmount")}: ${fmt(travelNumber(receipt, "unapplied_minor"), currency)}`}
            </>
          )}
        </>
      }
    >
      <td>
        <Badge variant={BADGES[state]}>{t(`travelOps.${state}`)}</Badge>{" "}
        <span className="quiet ml-1">{text("external_reference")}</span>
      </td>
      <td className="number">
        <span className="amount">{fmt(travelNumber(payment, "amount_minor"), currency)}</span>
      </td>
      <td className="acts">
        {paymentActions(payment, state).map((action) => (
          <Button
            key={action}
            variant="bare"
            size="short"
            onClick={() => ask(paymentDialog(forms, payment, action))}
          >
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

function paymentDialog(forms: MoneyForms, payment: FlatRow, action: PaymentAction): MoneyDialog {
  if (action === "refund") return { kind: "payment", refund: payment };
  const build = { confirm, allocate, reverse }[action];
  return { kind: "form", spec: build(forms, payment) };
}
