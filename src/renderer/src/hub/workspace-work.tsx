/*
 * Renders the work page of one workspace in one of two forms, chosen from the model alone. A
 * travel model with workspace commands gets the trip form, whose tabs switch between follow-up
 * work and time. Every other model gets the booking form: a query over the bookings entity that a
 * checkbox narrows by status, or an empty state where there are no bookings. Both forms close with
 * the other changes of the workspace, except while the time view is shown.
 */
import { openAppView, openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { Badge } from "@renderer/kit/badge";
import { Button } from "@renderer/kit/button";
import { Checkbox } from "@renderer/kit/checkbox";
import { EmptyState } from "@renderer/kit/empty-state";
import { FaultGuard } from "@renderer/kit/fault-guard";
import { Head } from "@renderer/kit/head";
import { Toolbar } from "@renderer/kit/toolbar";
import { ViewTabs } from "@renderer/kit/view-tabs";
import { useVisitState } from "@renderer/navigation/use-visit-state";
import { ZolQueryView } from "@renderer/records/zol-query-view";
import { openReference } from "@renderer/references/follow-reference";
import { TravelTime } from "@renderer/travel/panels";
import { WorkspaceTripWork } from "@renderer/travel/plan/workspace-trip-work";
import { zolContentReference } from "@shared/content/workspace-references";
import { workspaceExperience } from "@shared/records/workspace-experience";
import type { ZolEntity, ZolModel } from "@shared/records/zol-model";
import { Check } from "lucide-react";
import { useTranslation } from "react-i18next";
import { OtherChanges } from "./change-list";

interface WorkspaceWorkProps {
  workspaceId: string;
  name: string;
  model: ZolModel;
}

type WorkView = "follow-up" | "time";

/** What still needs doing across a workspace. */
export function WorkspaceWork(props: WorkspaceWorkProps) {
  const { model } = props;
  const experience = workspaceExperience(model);
  // Both conditions must hold. A travel model without workspace commands falls through to the
  // booking list, which carries a read-only badge.
  if (experience.kind === "travel" && model.workspaceCommands) return <TripWork {...props} />;
  // Only the travel kind is asked for bookings; for any other kind undefined goes down, and
  // BookingWork shows its empty state.
  return <BookingWork {...props} bookings={experience.kind === "travel" ? experience.bookings : undefined} />;
}

function TripWork({ workspaceId, model }: WorkspaceWorkProps) {
  const { t } = useTranslation();
  const [view, setView] = useVisitState<WorkView>("work", "follow-up");
  // Checked again next to the view below, not just for the tabs: if the kept view is "time" but
  // this model has none, the follow-up view shows, as there would be no tabs to leave the other
  // one.
  const hasTime = model.travelOperations === 1;
  return (
    <>
      <Head of="page" title={t("workspaceHub.work")} line={t("tripOps.workspaceWorkHint")} />
      {hasTime && (
        <ViewTabs<WorkView>
          label={t("workspaceHub.recordViews")}
          value={view}
          tabs={[
            { value: "follow-up", label: t("workspaceHub.needsFollowUp") },
            { value: "time", label: t("operational.time") },
          ]}
          onChange={setView}
        />
      )}
      {hasTime && view === "time" ? (
        <TravelTime workspaceId={workspaceId} model={model} reference={null} />
      ) : (
        <div className="parts">
          <FaultGuard>
            <WorkspaceTripWork workspaceId={workspaceId} model={model} embedded />
          </FaultGuard>
          <OtherChanges workspaceId={workspaceId} />
        </div>
      )}
    </>
  );
}

function BookingWork({
  workspaceId,
  name,
  model,
  bookings,
}: WorkspaceWorkProps & { bookings: ZolEntity | undefined }) {
  const { t } = useTranslation();
  // Starts narrowed to open bookings. Once unchecked, the filters become undefined and the query
  // runs over all bookings under the same query id.
  const [openOnly, setOpenOnly] = useVisitState("open bookings", true);
  return (
    <>
      <Head of="page" title={t("workspaceHub.work")} line={t("workspaceHub.workIntro")} />
      {bookings ? (
        <>
          <Toolbar>
            <Checkbox checked={openOnly} label={t("workspaceHub.needsFollowUp")} onChange={setOpenOnly} />
            <Badge className="end">{t("workspaceHub.readOnly")}</Badge>
          </Toolbar>
          <ZolQueryView
            workspaceId={workspaceId}
            model={model}
            query={{
              queryId: `${bookings.key}:all`,
              modelDigest: model.modelDigest,
              filters: openOnly ? openBookings(bookings) : undefined,
            }}
            columns={bookingColumns(bookings)}
            open={({ reference }, beside) =>
              beside
                ? openReference(zolContentReference(reference))
                : void openWorkspaceRecord(workspaceId, name, reference)
            }
          />
          <p className="small quiet mt-3">{t("workspaceHub.workBoundary")}</p>
        </>
      ) : (
        <EmptyState icon={Check} title={t("workspaceHub.noWorkModel")}>
          {t("workspaceHub.noWorkModelHint")}
        </EmptyState>
      )}
      <Button className="my-6" onClick={() => openAppView("mission-control")}>
        {t("workspaceHub.agentRuns")}
      </Button>
      <OtherChanges workspaceId={workspaceId} />
    </>
  );
}

/** The bookings that somebody still has to follow up, where the model can tell. */
function openBookings({ fields }: ZolEntity): { status: string[] } | undefined {
  // A missing status field and one without options both end as an empty list, which the next check
  // turns into undefined.
  const options = fields.status?.options?.map(({ key }) => key) ?? [];
  // "requested" decides whether the model can tell: options of "booked" and "done" alone give
  // undefined, hence no filter and the full list.
  if (!options.includes("requested")) return undefined;
  // Names only statuses that the field really offers: "requested" and "cancelled" give
  // ["requested"], while "booked", "requested" and "done" give ["requested", "booked"].
  return { status: ["requested", "booked"].filter((key) => options.includes(key)) };
}

/** The trip first. */
function bookingColumns({ fields, columns }: ZolEntity): string[] {
  // The set keeps the first occurrence, so "title", "trip_id", "status" become "trip_id", "title",
  // "status" without a second trip column.
  return Object.hasOwn(fields, "trip_id") ? [...new Set(["trip_id", ...columns])] : columns;
}
