/*
 * Reads one week of a workspace and lays it out as agenda, groceries, requests and sources. The
 * shown Sunday drives it: stepping to another week changes the key of the read, and its result is
 * handed to the cards. Without a result the user sees a waiting line or, once loading has ended,
 * the offer to connect.
 */
import { addDays, localToday, weekStart } from "@morlex/planning";
import { Button } from "@renderer/kit/button";
import { EmptyState } from "@renderer/kit/empty-state";
import { Toolbar } from "@renderer/kit/toolbar";
import { Waiting } from "@renderer/kit/waiting";
import { Widget, Widgets } from "@renderer/kit/widgets";
import { useZolRead } from "@renderer/records/use-zol-read";
import { ReadErrorMessage, ZolErrorMessage } from "@renderer/records/zol-error-message";
import { useCall } from "@renderer/util/use-call";
import { dayText } from "@shared/util/day-text";
import { RefreshCw } from "lucide-react";
import { useTranslation } from "react-i18next";
import { Agenda } from "./agenda";
import { GroceriesCard } from "./groceries-card";
import { readFamilyWeek } from "./read-family-week";
import { RequestsCard } from "./requests-card";
import { useShownWeek } from "./use-shown-week";
import { DAY_FORMAT, householdTimeZone } from "./week-events";
import { SourceDetails, SourceLines } from "./week-sources";
import { WeekSteps } from "./week-steps";

/** The weeks of one workspace. */
export function FamilyWorkspace({ workspaceId }: { workspaceId: string }) {
  const { t, i18n } = useTranslation();
  const [sunday, setSunday] = useShownWeek();
  // The key names both workspace and Sunday, so that the result for one week is not taken for that
  // of another.
  const read = useZolRead(workspaceId, `family:${workspaceId}:${sunday}`, () =>
    readFamilyWeek(oruDesktop.zol, workspaceId, sunday),
  );
  // Has its own `busy` and `error`, apart from those of the read, so a failed connection can be
  // told from a failed read.
  const connection = useCall();
  const { value: week } = read;

  async function connect() {
    // Has to come back before the refresh, which would otherwise still read without the
    // connection.
    await connection.call(() => oruDesktop.zol.connect(workspaceId));
    await read.refresh();
  }

  // The range ends six days after the Sunday: from the 3rd it runs to the 9th. "This week" starts
  // from today in the household's zone, which near midnight can be another day, and so another
  // week, than on the device. Once there is a week, its cards do not give way to the waiting line
  // while `loading` is true.
  return (
    <div className="parts gap-6">
      <Toolbar>
        <WeekSteps sunday={sunday} onChange={setSunday}>
          {[sunday, addDays(sunday, 6)].map((day) => dayText(day, i18n.language, DAY_FORMAT)).join(" — ")}
        </WeekSteps>
        <Button
          className="end"
          onClick={() => setSunday(weekStart(localToday(householdTimeZone(week?.household))))}
        >
          {t("groceries.thisWeek")}
        </Button>
        <Button icon={RefreshCw} disabled={read.loading} onClick={read.refresh}>
          {t("family.refresh")}
        </Button>
      </Toolbar>
      <ReadErrorMessage {...read} />
      {!week && read.loading && <Waiting>{t("family.loading")}</Waiting>}
      {!week && !read.loading && (
        <EmptyState
          action={
            <Button disabled={connection.busy} onClick={connect}>
              {t("groceries.connect")}
            </Button>
          }
        >
          {t("family.connectHelp")}
        </EmptyState>
      )}
      {!week && connection.error && <ZolErrorMessage error={connection.error} />}
      {week && (
        <>
          <SourceLines {...week} />
          <Widgets variant="wide">
            <Agenda {...week} />
            <Widget span="aside" className="grid grid-cols-[minmax(0,1fr)] content-start gap-3">
              <GroceriesCard {...week} workspaceId={workspaceId} sunday={sunday} />
              <RequestsCard {...week} />
            </Widget>
          </Widgets>
          <SourceDetails {...week} />
        </>
      )}
    </div>
  );
}
