/*
 * Lists the invoices that pass the page's status filter, each with its remaining amount, its parts
 * and the actions open to it. InvoiceList groups the lines and allocations by invoice id once and
 * hands each row its own share, so rows needn't search those tables. The filter itself lives in
 * the page, not here. Actions go back through the page too, which opens a dialog, a form or a
 * record.
 */
import { Button } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { Head } from "@renderer/kit/head";
import { Select } from "@renderer/kit/select";
import { Table } from "@renderer/kit/table";
import { useGradualRows } from "@renderer/util/use-gradual-rows";
import type { FlatRow, MoneyInvoice } from "@shared/records/travel-operations";
import { travelNumber, travelText } from "@shared/travel/travel-values";
import { useMemo } from "react";
import { useTranslation } from "react-i18next";
import { issue, reconcile } from "./account-forms";
import { correction } from "./charge-forms";
import { type InvoiceFilter, type MoneyPage, rowsBy } from "./money-page";

/**
 * The order of the keys is the order of the options in the select. The satisfies clause turns a
 * filter without a label into a type error, while the const assertion keeps the literal text keys
 * for t.
 */
const INVOICE_FILTERS = {
  all: "travelOps.allInvoices",
  draft: "travelOps.draft",
  issued: "travelOps.issued",
  partially_paid: "travelOps.partiallyPaid",
  paid: "travelOps.paid",
  overdue: "travelOps.overdue",
} as const satisfies Record<InvoiceFilter, string>;

/** The invoices, with the charges on them and what was paid. */
export function InvoiceList(page: MoneyPage) {
  const { t } = useTranslation();
  const { records, money, invoiceFilter: filter } = page;
  // Apart from "all", a filter is compared literally with the invoice's status. The memo keeps the
  // same array while the invoices and the filter are unchanged, so useGradualRows isn't handed a
  // new one on each render.
  const chosen = useMemo(
    () => money.invoices.filter(({ status }) => filter === "all" || status === filter),
    [money.invoices, filter],
  );
  // The table draws only the shown rows, and the section is marked ready for navigation from
  // isComplete. The note about having no invoices looks at the unfiltered list instead.
  const { shown, isComplete } = useGradualRows(chosen);
  // An invoice without rows has no entry in these maps, so its row receives undefined, which
  // InvoiceParts turns into an empty list.
  const lines = useMemo(() => rowsBy(records.money_invoice_line, "invoice_id"), [records]);
  const allocations = useMemo(() => rowsBy(records.money_allocation, "invoice_id"), [records]);
  const title = t("operational.invoices");
  return (
    <section data-navigation-ready={isComplete}>
      <Head title={title}>
        <Select<InvoiceFilter>
          bare
          aria-label={t("travelOps.status")}
          value={filter}
          options={(Object.keys(INVOICE_FILTERS) as InvoiceFilter[]).map((value) => ({
            value,
            label: t(INVOICE_FILTERS[value]),
          }))}
          onChange={page.setInvoiceFilter}
        />
      </Head>
      {money.invoices.length === 0 && <p className="quiet">{t("travelOps.noInvoices")}</p>}
      {shown.length > 0 && (
        <Table label={title} variant="reflows">
          <tbody>
            {shown.map((invoice) => (
              <InvoiceRow
                key={invoice.id}
                invoice={invoice}
                lines={lines.get(invoice.id)}
                allocations={allocations.get(invoice.id)}
                page={page}
              />
            ))}
          </tbody>
        </Table>
      )}
    </section>
  );
}

interface InvoiceRowProps {
  invoice: MoneyInvoice;
  lines?: FlatRow[];
  allocations?: FlatRow[];
  page: MoneyPage;
}

/**
 * The rest of the props, lines and allocations, passes through untouched to InvoiceParts inside
 * the disclosure.
 */
function InvoiceRow({ invoice, page, ...parts }: InvoiceRowProps) {
  const { t } = useTranslation();
  const { fmt } = page;
  // Without a currency the remaining amount can't be worded, so that cell says the currency is
  // missing instead.
  const currency = travelText(invoice, "currency");
  return (
    <tr>
      <th scope="row">
        {travelText(invoice, "number")}
        <span className="quiet"> · {invoice.status.replaceAll("_", " ")}</span>
        {!!invoice.opening_balance_minor && (
          <span className="small">
            {t("travelOps.openingBalance", { amount: fmt(invoice.opening_balance_minor, currency) })}
          </span>
        )}
        <Disclosure title={t("travelOps.invoiceLines")} variant="slight">
          <InvoiceParts invoice={invoice} page={page} {...parts} />
        </Disclosure>
      </th>
      <td className="number quiet">
        {currency ? (
          <>
            <span className="amount">{fmt(invoice.remaining_minor, currency)}</span>{" "}
            {t("bookingOverview.remaining")}
          </>
        ) : (
          t("travelOps.currencyMissing")
        )}
      </td>
      <td className="acts">
        <InvoiceActions invoice={invoice} page={page} />
      </td>
    </tr>
  );
}

function InvoiceParts({ invoice, lines = [], allocations = [], page }: InvoiceRowProps) {
  const { t } = useTranslation();
  const { fmt, records } = page;
  const currency = travelText(invoice, "currency");
  // Words one allocation. The row holds only the id of its payment, so the kind and the external
  // reference are looked up in the transactions. If the payment isn't there, the empty row stands
  // in and the amount keeps its sign.
  function allocated(allocation: FlatRow): string {
    const payment = records.money_transaction?.find(({ id }) => id === allocation.transaction_id) ?? {};
    const minor = travelNumber(allocation, "amount_minor");
    // Money from a refund counts against the invoice: 2500 allocated from a refund reads as -2500,
    // from another payment as 2500. A null or zero amount skips the negation, so null reaches fmt
    // as null.
    const amount = fmt(minor && travelText(payment, "kind") === "refund" ? -minor : minor, currency);
    return `${t("travelOps.allocatedAmount", { amount })} · ${travelText(payment, "external_reference")}`;
  }
  // Each line is worded in its own currency, whereas the allocations use the invoice's.
  return (
    <ul className="small font-normal text-secondary wrap-anywhere">
      {lines.map((line) => (
        <li key={line.id}>
          {`${travelText(line, "name")} · ${fmt(travelNumber(line, "amount_minor"), travelText(line, "currency"))}`}
        </li>
      ))}
      {allocations.map((allocation) => (
        <li key={allocation.id}>{allocated(allocation)}</li>
      ))}
      {!!invoice.issuance_source && <li>{travelText(invoice, "issuance_source")}</li>}
    </ul>
  );
}

/**
 * Which buttons appear depends on ledger_managed, the status and the opening balance. A managed
 * draft with an opening balance gets all but the legacy button; an unmanaged invoice gets only its
 * details and the legacy reconciliation, whatever its status.
 */
function InvoiceActions({ invoice, page }: { invoice: MoneyInvoice; page: MoneyPage }) {
  const { t } = useTranslation();
  const { ask, askForm, openRecord } = page;
  const isManaged = !!invoice.ledger_managed;
  return (
    <>
      <Button variant="bare" size="short" onClick={() => openRecord("invoice", invoice.id)}>
        {t("travelOps.details")}
      </Button>
      {isManaged && invoice.status === "draft" && (
        <Button variant="bare" size="short" onClick={() => askForm((forms) => issue(forms, invoice))}>
          {t("travelOps.recordIssuance")}
        </Button>
      )}
      {!isManaged && (
        <Button variant="bare" size="short" onClick={() => ask({ kind: "invoice", legacy: invoice })}>
          {t("travelOps.reconcileLegacy")}
        </Button>
      )}
      {isManaged && !!invoice.opening_balance_minor && (
        <Button variant="bare" size="short" onClick={() => askForm((forms) => reconcile(forms, invoice))}>
          {t("travelOps.reconcileOpening")}
        </Button>
      )}
      {isManaged && (
        <Button
          variant="bare"
          size="short"
          onClick={() => askForm((forms) => correction(forms, { invoice }))}
        >
          {t("travelOps.adjustment")}
        </Button>
      )}
    </>
  );
}
