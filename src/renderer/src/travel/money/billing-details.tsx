/*
 * Shows two parts of a trip's money page: the client's billing contact, and the cards noted for
 * them. Both read straight from the page's `records` and keep no state; their buttons hand over to
 * the page, one with `askForm` and a form definition, the other with `ask` and a kind of dialog.
 * Card rows are drawn one by one from `payment_reference`.
 */
import { Button } from "@renderer/kit/button";
import { Fact, Facts } from "@renderer/kit/facts";
import { Head } from "@renderer/kit/head";
import type { FlatRow } from "@shared/records/travel-operations";
import { travelText } from "@shared/travel/travel-values";
import { useTranslation } from "react-i18next";
import { billingContact } from "./account-forms";
import type { MoneyPage } from "./money-page";

/** Whom the invoices go to. */
export function BillingContact({ records, askForm }: MoneyPage) {
  const { t } = useTranslation();
  // Only the first client row counts. Without one, the empty object lets the section render, with
  // the contact shown as missing and the other two lines blank.
  const client = records.client?.[0] ?? {};
  return (
    <section>
      <Head title={t("travelOps.billingContact")}>
        <Button size="short" onClick={() => askForm(billingContact)}>
          {t("travelOps.updateBillingContact")}
        </Button>
      </Head>
      <p className="strong">{travelText(client, "billing_contact") || t("travelOps.missingInformation")}</p>
      <p>{travelText(client, "billing_email")}</p>
      <p className="quiet">{travelText(client, "billing_reference")}</p>
    </section>
  );
}

/** How to recognise the client's cards. Their numbers are kept elsewhere. */
export function SavedCards({ records, ask }: MoneyPage) {
  const { t } = useTranslation();
  return (
    <section>
      <Head title={t("financeDesign.savedCards")} line={t("financeDesign.savedCardsHint")}>
        <Button size="short" onClick={() => ask({ kind: "card" })}>
          {t("financeDesign.newClientMethod")}
        </Button>
      </Head>
      <ul className="grid gap-4">
        {records.payment_reference?.map((card) => (
          <SavedCard key={card.id} card={card} />
        ))}
      </ul>
    </section>
  );
}

/**
 * `maskedCard` is worded from the brand and the last four digits alone.
 */
function SavedCard({ card }: { card: FlatRow }) {
  const { t } = useTranslation();
  const text = (key: string) => travelText(card, key);
  const missing = t("travelOps.missingInformation");
  const month = text("expiry_month");
  const year = text("expiry_year");
  // An expiry needs both its parts: month 4 and year 2027 give "4/2027", while either one alone
  // counts as missing. A card without `verified_at` is worded as not verified.
  return (
    <li className="grid gap-1">
      <strong className="strong">
        {t("travelOps.maskedCard", { brand: text("brand"), lastFour: text("last_four") })}
      </strong>
      <span>{`${text("cardholder")} · ${text("provider")}`}</span>
      <span className="small quiet">
        {`${t("travelOps.manualReference")} · ${text("verified_at") || t("travelOps.notVerified")}`}
      </span>
      <span className="small quiet">{text("authorization_source")}</span>
      <Facts>
        <Fact label={t("travelOps.providerReference")}>{text("provider_reference") || missing}</Fact>
        <Fact label={t("travelOps.expiry")}>{month && year ? `${month}/${year}` : missing}</Fact>
      </Facts>
    </li>
  );
}
