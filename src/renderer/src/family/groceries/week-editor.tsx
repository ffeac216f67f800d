/*
 * Lays out the screen for one grocery week: heading with week steps and status, the list with its
 * add row and notes, the household and calendar evidence beside it, then stock check, version
 * history and footer. The week, the view and the plan come in from the caller and are handed down;
 * the components here keep no state of their own. Changes go the other way, through calls on the
 * plan such as edit and selectWeek, so what is shown follows from the next props.
 */
import { addDays, type GroceryWeek } from "@morlex/planning";
import { Badge } from "@renderer/kit/badge";
import { TextArea } from "@renderer/kit/field";
import { Head } from "@renderer/kit/head";
import { IconButton } from "@renderer/kit/icon-button";
import { Notice } from "@renderer/kit/notice";
import { Widget, Widgets } from "@renderer/kit/widgets";
import { ChevronLeft, ChevronRight } from "lucide-react";
import { useTranslation } from "react-i18next";
import { AddItem } from "./add-item";
import { weekOf } from "./grocery-commands";
import { GroceryList } from "./grocery-list";
import type { GroceryPlan } from "./grocery-plan";
import { HouseholdContext } from "./household-context";
import { StockCheck } from "./stock-check";
import { VersionHistory } from "./version-history";
import { CalendarEvidence, SharedRequests } from "./week-evidence";
import { WeekFooter } from "./week-footer";
import { type GroceryView, weekRange } from "./week-view";

interface WeekEditorProps {
  /**
   * Passed apart from the view, whose own week may be undefined. Here it is required, so neither
   * this component nor its children have to check for a missing week.
   */
  week: GroceryWeek;
  view: GroceryView;
  plan: GroceryPlan;
}

/** Works out one week's list. Nothing is kept until it is saved or accepted. */
export function WeekEditor({ week, view, plan }: WeekEditorProps) {
  const { t } = useTranslation();
  // Read for display only. The notes handler builds the next draft from the week that plan.edit
  // hands it, and spreads that whole draft, because what it returns stands for the complete draft
  // and not for a patch.
  const { draft } = week;
  // Also false while the plan is being read or worked on, since groceryView joins the right to
  // write with not being busy. The notes field is therefore disabled during a save as well as for
  // a reader.
  const { canEdit } = view;
  return (
    <>
      <WeekHead week={week} view={view} plan={plan} />
      <Widgets variant="wide">
        <Widget span="main" className="grid grid-cols-[minmax(0,1fr)] content-start gap-6">
          {draft.context.skip && <Notice variant="plain">{t("groceries.skipHelp")}</Notice>}
          <GroceryList draft={draft} canEdit={canEdit} plan={plan} />
          <AddItem state={view.state} canEdit={canEdit} plan={plan} />
          <TextArea
            label={t("groceries.notes")}
            rows={2}
            maxLength={4000}
            value={draft.notes}
            disabled={!canEdit}
            onChange={({ target }) => plan.edit((edited) => ({ ...edited.draft, notes: target.value }))}
          />
        </Widget>
        <Widget span="aside" className="grid grid-cols-[minmax(0,1fr)] content-start gap-8">
          <HouseholdContext context={draft.context} canEdit={canEdit} plan={plan} />
          <CalendarEvidence week={week} view={view} />
          <SharedRequests week={week} view={view} plan={plan} />
        </Widget>
      </Widgets>
      <div className="mt-8">
        <StockCheck plan={plan} view={view} />
        <VersionHistory week={week} />
      </div>
      <WeekFooter week={week} view={view} plan={plan} />
    </>
  );
}

function WeekHead({ week, view: { state, status, isDirty }, plan }: WeekEditorProps) {
  const { t } = useTranslation();
  // Builds the props of one step button. From a week that starts on the 13th, -7 looks for the 6th
  // and 7 for the 20th; the button is disabled if the state holds no week with that start. Unsaved
  // edits disable both, so the user saves or drops them before leaving the week.
  const neighbour = (days: number) => {
    const start = addDays(week.start, days);
    return { disabled: isDirty || !weekOf(state, start), onClick: () => plan.selectWeek(start) };
  };
  // A draft has no entry in the badge's table, so its variant is undefined; the cast only lets the
  // lookup compile. The version number is read when the status is accepted, which weekStatus gives
  // only to a week with at least one version.
  return (
    <Head
      of="tab"
      eyebrow={`${week.merchant} · ${t("groceries.proposedStore")}`}
      title={weekRange(week.start)}
      className="mb-5"
      line={
        <Badge variant={({ changed: "warn", accepted: "good" } as const)[status as "changed"]}>
          {status === "draft" && t("groceries.draft")}
          {status === "changed" && t("groceries.changed")}
          {status === "accepted" && t("groceries.acceptedVersion", { number: week.versions.at(-1)?.number })}
        </Badge>
      }
    >
      <span className="-mr-2">
        <IconButton icon={ChevronLeft} label={t("groceries.previousWeek")} {...neighbour(-7)} />
        <IconButton icon={ChevronRight} label={t("groceries.nextWeek")} {...neighbour(7)} />
      </span>
    </Head>
  );
}
