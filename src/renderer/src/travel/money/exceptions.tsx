/*
 * Shows a warning notice with the number of exceptions and one line for each kind, or nothing when
 * there are none. The names come from exceptionNames; a kind that has none stands alone, without a
 * colon.
 */
import { Notice } from "@renderer/kit/notice";
import { useTranslation } from "react-i18next";
import { exceptionNames } from "./ledger-names";
import type { MoneyPage } from "./money-page";

/** What the service found not to add up. */
export function Exceptions({ money, forms }: MoneyPage) {
  const { t } = useTranslation();
  const count = money.exceptions.length;
  if (count === 0) return null;
  return (
    <Notice variant="bad">
      <span className="block">{t("travelOps.reconciliationExceptions", { count })}</span>
      {[...exceptionNames(forms, money)].map(([kind, names]) => (
        <span key={kind} className="block first-letter:uppercase">
          {[kind, names.join(", ")].filter(Boolean).join(": ")}
        </span>
      ))}
    </Notice>
  );
}
