import { openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { Toolbar } from "@renderer/kit/toolbar";
import { Waiting } from "@renderer/kit/waiting";
import { OperationsRecovery } from "@renderer/records/operations/operations-recovery";
import { ReadErrorMessage } from "@renderer/records/zol-error-message";
import { localDate } from "@renderer/util/local-date";
import { useKeptValue } from "@renderer/util/use-kept-value";
import type { ZolReference } from "@shared/content/workspace-references";
import type { TextKey } from "@shared/i18n/translate";
import { referenceToRecord } from "@shared/records/record-reference";
import type { ZolModel } from "@shared/records/zol-model";
import type { TravelOperationsState, TripOperationState } from "@shared/records/zol-operations";
import type { ZolRecord } from "@shared/records/zol-record";
import { travelText } from "@shared/travel/travel-values";
import { type ComponentType, useState } from "react";
import { useTranslation } from "react-i18next";
import { madeFrom } from "../forms/travel-operation-spec";
import { useTravelOperations } from "../use-operations";
import { BillingContact, SavedCards } from "./billing-details";
import { BudgetList } from "./budget-list";
import { TripCommercial } from "./commercial/trip-commercial";
import { Exceptions } from "./exceptions";
import { FeeCollection } from "./fee-collection";
import { InvoiceList } from "./invoice-list";
import { amountText } from "./ledger-names";
import { type MoneyDialog, MoneyDialogs } from "./money-dialogs";
import type { MoneyForms } from "./money-forms";
import type { InvoiceFilter, MoneyPage } from "./money-page";
import { CurrencyTotals, MoneyFigures } from "./money-totals";
import { PaymentHistory } from "./payment-history";
import { TrackedCharges } from "./tracked-charges";

const SECTIONS = {
  figures: MoneyFigures,
  totals: CurrencyTotals,
  exceptions: Exceptions,
  charges: TrackedCharges,
  payments: PaymentHistory,
  invoices: InvoiceList,
  budget: BudgetList,
  contact: BillingContact,
  cards: SavedCards,
} satisfies Record<string, ComponentType<MoneyPage>>;

interface ViewParts {
  title: TextKey;
  sections: (keyof typeof SECTIONS)[];
}

const VIEWS = {
  money: {
    title: "operational.money",
    sections: ["figures", "totals", "exceptions", "charges", "payments", "invoices"],
  },
  payments: { title: "operational.payments", sections: ["exceptions", "payments"] },
  invoices: { title: "operational.invoices", sections: ["exceptions", "invoices"] },
  budget: { title: "operational.budget", sections: ["totals", "exceptions", "charges", "budget"] },
  billing: {
    title: "travelOps.billingMethods",
    sections: ["totals", "exceptions", "payments", "invoices", "contact", "cards"],
  },
  fees: { title: "tripPage.commercial", sections: ["exceptions"] },
} satisfies Record<string, ViewParts>;

export type MoneyView = keyof typeof VIEWS;

const INVOICING: MoneyView[] = ["money", "invoices", "fees"];

interface TravelMoneyProps {
  workspaceId: string;
  model: ZolModel;
  /** A trip, a client or a supplier. */
  reference: ZolReference;
  view?: MoneyView;
  /** The page shows the requests of open outcome elsewhere. */
  recovered?: boolean;
  /** Of the trip's setup: puts its contract and fees into the "fees" view. */
  commercial?: { record: ZolRecord; data: TripOperationState; refresh(): void };
}

/** The money side of a trip, a client or a supplier. */
export function TravelMoney(props: TravelMoneyProps) {
  const { t } = useTranslation();
  if (props.model.travelOperations !== 1) return <p className="quiet">{t("operational.unsupported")}</p>;
  return <LiveMoney {...props} />;
}

function LiveMoney(props: TravelMoneyProps) {
  const { t } = useTranslation();
  const { workspaceId, model, reference, commercial, recovered } = props;
  const read = useTravelOperations(workspaceId, model, reference);
  const { value: state, error } = read;
  // An open form outlasts a refused read, and one that starts over for a new model: the user's words are in it.
  const known = useKeptValue(state);
  const [opened, setOpened] = useState<{ dialog: MoneyDialog; clientId: string } | null>(null);
  const [invoiceFilter, setInvoiceFilter] = useState<InvoiceFilter>("all");

  function refresh() {
    void read.refresh();
    commercial?.refresh();
  }

  return (
    <section className="parts" data-navigation-ready={!!(state || error)}>
      <ReadErrorMessage error={error} value={state} />
      {!error && !state && <Waiting>{t("workspaceHub.loading")}</Waiting>}
      {known && (
        // Only hidden meanwhile, since a form of the trip's fees or contract hangs on it.
        <div className="parts" hidden={!state}>
          <MoneySections
            {...props}
            state={known}
            refresh={refresh}
            invoiceFilter={invoiceFilter}
            setInvoiceFilter={setInvoiceFilter}
            ask={(dialog) => setOpened({ dialog, clientId: clientOf(reference, known) })}
          />
        </div>
      )}
      {!recovered && <OperationsRecovery workspaceId={workspaceId} reference={reference} />}
      {known && opened && (
        <MoneyDialogs
          workspaceId={workspaceId}
          model={model}
          state={known}
          {...opened}
          close={() => setOpened(null)}
          refresh={() => {
            // Another status, and the new invoice would seem not to be saved.
            if (opened.dialog.kind === "invoice") setInvoiceFilter("all");
            refresh();
          }}
        />
      )}
    </section>
  );
}

const tripOf = ({ entity, recordId }: ZolReference, { data }: TravelOperationsState) =>
  entity === "trip" ? data.operations.records.trip?.find(({ id }) => id === recordId) : undefined;

/** Empty on a supplier's page. */
function clientOf(reference: ZolReference, state: TravelOperationsState): string {
  return reference.entity === "client"
    ? reference.recordId
    : travelText(tripOf(reference, state) ?? {}, "client_id");
}

interface MoneySectionsProps
  extends TravelMoneyProps,
    Pick<MoneyPage, "invoiceFilter" | "setInvoiceFilter" | "ask"> {
  state: TravelOperationsState;
  refresh(): void;
}

function MoneySections({
  workspaceId,
  model,
  reference,
  view = "money",
  commercial,
  state,
  refresh,
  ...held
}: MoneySectionsProps) {
  const { t } = useTranslation();
  const { operations } = state.data;
  const forms: MoneyForms = {
    t,
    records: operations.records,
    model,
    trip: tripOf(reference, state),
    clientId: clientOf(reference, state),
    today: localDate(),
  };
  const page: MoneyPage = {
    ...operations,
    ...held,
    forms,
    askForm(make) {
      // The page may have been drawn yesterday.
      const today = localDate();
      const spec = madeFrom(operations.records, (records) => make({ ...forms, records, today }));
      held.ask({ kind: "form", spec });
    },
    fmt: (minor, currency) => amountText({ t }, minor, currency),
    openRecord: (entity, recordId) =>
      void openWorkspaceRecord(workspaceId, model.label ?? "", referenceToRecord(model, entity, recordId)),
  };
  const { title, sections }: ViewParts = VIEWS[view];

  return (
    <>
      <Head
        of="tab"
        title={t(title)}
        line={t(view === "fees" ? "financeDesign.feesHint" : "financeDesign.moneyHint")}
        className="mb-0"
      >
        <Toolbar>
          {INVOICING.includes(view) && (
            <Button onClick={() => page.ask({ kind: "invoice" })}>{t("travelOps.prepareInvoice")}</Button>
          )}
          {/* The contract and the fees have their own next step. */}
          <Button
            variant={view === "fees" ? undefined : "primary"}
            onClick={() => page.ask({ kind: "payment" })}
          >
            {t("travelOps.recordPayment")}
          </Button>
        </Toolbar>
      </Head>
      {view === "fees" && commercial && (
        <TripCommercial
          workspaceId={workspaceId}
          model={model}
          record={commercial.record}
          data={commercial.data}
          refresh={refresh}
          recovered
          renderCollection={(fee) => <FeeCollection agreed={fee} page={page} />}
        />
      )}
      {sections.map((section) => {
        const Section = SECTIONS[section];
        return <Section key={section} {...page} />;
      })}
    </>
  );
}
