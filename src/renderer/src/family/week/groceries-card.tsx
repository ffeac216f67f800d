/*
 * Sums up the grocery plan of the week and leads to it. Without a plan it tells apart a week that
 * has none from groceries this member may not see. A model with a snapshot is read-only: the
 * button to the plan is left out and, if there is a plan, a hint takes its place.
 */
import { openGroceryWeek } from "@renderer/family/groceries/use-grocery-navigation";
import { Badge } from "@renderer/kit/badge";
import { Button, LinkButton } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { own, valueText } from "@renderer/records/display-value";
import { openReference } from "@renderer/references/follow-reference";
import { useAppStore } from "@renderer/store/app-store";
import { zolContentReference } from "@shared/content/workspace-references";
import type { ZolRecord } from "@shared/records/zol-record";
import { travelNumber } from "@shared/travel/travel-values";
import { useTranslation } from "react-i18next";
import { planState } from "./plan-state";
import type { FamilyWeek } from "./read-family-week";

interface GroceriesCardProps extends Pick<FamilyWeek, "model" | "week" | "groceriesVisible"> {
  workspaceId: string;
  sunday: string;
}

/** What the household plans to buy, and the way to the plan. */
export function GroceriesCard({ model, week, groceriesVisible, workspaceId, sunday }: GroceriesCardProps) {
  const { t } = useTranslation();
  // One flag for the whole app: the hint shows whichever week or workspace the unsaved draft
  // belongs to.
  const isUnsaved = useAppStore((state) => state.groceryDraftDirty);
  const isReadOnly = model.snapshot !== undefined;
  // Changes just the label of the button; both labels lead to the same week.
  const needsReview = week !== null && valueText(week, "plan_status") === "needs_review";

  // The button is there also without a plan, as long as groceries are visible, so that one can be
  // begun. The link to the record needs the plan itself.
  return (
    <section className="card" aria-label={t("groceries.title")}>
      <Head title={t("groceries.title")} />
      {week && <Plan week={week} />}
      {!week && (
        <p className="quiet">{t(groceriesVisible ? "family.noPlan" : "family.groceriesRestricted")}</p>
      )}
      {week && isReadOnly && <p className="hint mt-3">{t("family.readOnlyPlan")}</p>}
      {(week || groceriesVisible) && !isReadOnly && (
        <Button
          variant="primary"
          className="mt-3 self-start"
          onClick={() => openGroceryWeek(workspaceId, sunday)}
        >
          {t(needsReview ? "family.reviewChanges" : "family.openGroceries")}
        </Button>
      )}
      {isUnsaved && (
        <p className="hint mt-2" role="status">
          {t("family.unsavedGroceries")}
        </p>
      )}
      {week && (
        <LinkButton onClick={() => openReference(zolContentReference(week.reference))}>
          {t("family.record")}
        </LinkButton>
      )}
    </section>
  );
}

function Plan({ week }: { week: ZolRecord }) {
  const { t } = useTranslation();
  const { variant, label } = planState(week);
  // Missing text gives 0 and text that is no number gives NaN. Neither is above 0, so the badge
  // then has no version, while "3" adds "v3".
  const versions = Number(valueText(week, "accepted_versions"));
  // Null hides the line, but a count of 0 is still shown, which a plain truth test would drop.
  const items = travelNumber(week.values, "item_count");
  const people = travelNumber(week.values, "people");
  const reason = valueText(week, "context_reason");
  // For values where a gap must not read as none: empty text becomes "unknown", while "0" is not
  // empty and stays "0".
  const known = (key: string) => valueText(week, key) || t("groceries.unknown");
  // Missing `away_person_days` are shown as 0 and not as unknown, unlike the days and meals beside
  // them. The reason is left out when it is empty.
  return (
    <>
      <p>
        <Badge variant={variant}>
          {t(label)}
          {versions > 0 && ` · v${versions}`}
        </Badge>
      </p>
      <h3 className="strong mt-3">{valueText(week, "merchant")}</h3>
      {items !== null && <p className="soft">{t("family.itemCount", { count: items })}</p>}
      <h3 className="strong mt-3">{t("family.assumptions")}</h3>
      {people !== null && <p className="soft">{t("family.people", { count: people })}</p>}
      <p className="soft">
        {t("family.context", {
          days: known("away_days"),
          personDays: valueText(week, "away_person_days") || 0,
          meals: known("guest_meals"),
        })}
      </p>
      {Boolean(own(week.values, "skipped")) && <p className="soft">{t("groceries.skipped")}</p>}
      {reason && <p className="soft wrap-anywhere">{reason}</p>}
      <p className="hint mt-2">{t("family.assumptionsHelp")}</p>
    </>
  );
}
