import { openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { Item, Items } from "@renderer/kit/item";
import { Notice } from "@renderer/kit/notice";
import { Waiting } from "@renderer/kit/waiting";
import { ReadErrorMessage } from "@renderer/records/zol-error-message";
import { referenceToRecord } from "@shared/records/record-reference";
import type { TravelOperations } from "@shared/records/travel-operations";
import type { ZolModel } from "@shared/records/zol-model";
import type { TravelOperationsState } from "@shared/records/zol-operations";
import { minorText, travelText } from "@shared/travel/travel-values";
import { useTranslation } from "react-i18next";
import { useTravelOperations } from "../use-operations";
import { highlightRows } from "./highlight-rows";

interface TravelWorkspaceHighlightsProps {
  workspaceId: string;
  model: ZolModel;
  /** Only what concerns this trip; otherwise that of the whole workspace. */
  reference?: TravelOperationsState["reference"];
}

/** The payments, decisions and hours that wait for somebody. Nothing, when there are none. */
export function TravelWorkspaceHighlights({
  workspaceId,
  model,
  reference = null,
}: TravelWorkspaceHighlightsProps) {
  const { t } = useTranslation();
  const { value, error, refresh } = useTravelOperations(workspaceId, model, reference);

  if (error === "invalid") {
    return (
      <Notice
        variant="warn"
        action={
          <Button size="short" onClick={() => void refresh()}>
            {t("workspaceHub.retry")}
          </Button>
        }
      >
        {t("travelOps.homeSummaryUnavailable")}
      </Notice>
    );
  }
  if (!value)
    return error ? (
      <ReadErrorMessage error={error} value={null} />
    ) : (
      <Waiting>{t("workspaceHub.loading")}</Waiting>
    );

  function openTrip(tripId: string, tab: string) {
    if (tripId)
      void openWorkspaceRecord(workspaceId, model.label ?? "", referenceToRecord(model, "trip", tripId), tab);
  }
  return (
    <>
      <ReadErrorMessage error={error} value={value} />
      <Highlights operations={value.data.operations} openTrip={openTrip} />
    </>
  );
}

interface HighlightsProps {
  operations: TravelOperations;
  openTrip(tripId: string, tab: string): void;
}

function Highlights({ operations, openTrip }: HighlightsProps) {
  const { t, i18n } = useTranslation();
  const { due, decisions, unbilled } = highlightRows(operations);
  const openRow = (row: object, tab: string) => () => openTrip(travelText(row, "trip_id"), tab);
  return (
    <>
      {due.rows.length > 0 && (
        <section>
          <Head title={t("travelOps.nextObligations")} />
          <Items>
            {due.rows.map((charge) => (
              <Item
                key={charge.id}
                title={travelText(charge, "name")}
                actions={
                  <span className="strong tabular-nums">
                    {minorText(charge.remaining_minor, charge.currency, i18n.language)}
                  </span>
                }
                onOpen={openRow(charge, "money")}
              >
                <span className="small quiet">{charge.next_due || t("travelOps.noSchedule")}</span>
              </Item>
            ))}
            <More count={due.more} />
          </Items>
        </section>
      )}
      {decisions.rows.length + unbilled.rows.length > 0 && (
        <section>
          <Head title={t("recordNavigation.decisionsBilling")} />
          <Items>
            {decisions.rows.map((decision) => (
              <Item
                key={decision.id}
                title={travelText(decision, "question")}
                onOpen={openRow(decision, "decisions")}
              />
            ))}
            <More count={decisions.more} />
            {unbilled.rows.map((entry) => (
              <Item
                key={entry.id}
                title={`${travelText(entry, "title")} · ${t("travelTime.unbilled")}`}
                onOpen={openRow(entry, "time")}
              />
            ))}
            <More count={unbilled.more} />
          </Items>
        </section>
      )}
    </>
  );
}

function More({ count }: { count: number }) {
  const { t } = useTranslation();
  return count > 0 && <li className="small quiet p-2">{t("common.moreCount", { count })}</li>;
}
