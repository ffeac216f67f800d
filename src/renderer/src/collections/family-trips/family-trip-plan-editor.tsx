import { Head, Meta } from "@renderer/kit/head";
import { Notice } from "@renderer/kit/notice";
import { ViewTabs } from "@renderer/kit/view-tabs";
import { useZolRead } from "@renderer/records/use-zol-read";
import { pointToUnfinished } from "@renderer/util/point-to-unfinished";
import { type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import type { FamilyTravelPeople, FamilyTripDetail } from "@shared/records/family-trip-replies";
import { type ReactNode, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { PlanFooter } from "./plan-footer";
import { notTraveling, withoutBlankItems, withTraveler } from "./trip-document";
import { TripHistory } from "./trip-history";
import { journeyLine, planChanges, planStateLabel } from "./trip-labels";
import { OvertakenPlan, TripNotices } from "./trip-notices";
import { TripOverview } from "./trip-overview";
import { TripPeople } from "./trip-people";
import { TripPlan } from "./trip-plan";
import { newRequest } from "./trip-requests";
import { useTripChanges } from "./use-trip-changes";
import { isEdited, savedPlan, useWorkingCopy } from "./working-copies";

const isNamed = ({ displayName }: { displayName: string }, name: string) =>
  displayName.toLocaleLowerCase() === name.toLocaleLowerCase();

const TABS = ["overview", "plan", "people", "history"] as const;

type Tab = (typeof TABS)[number];

interface FamilyTripPlanEditorProps {
  workspaceId: string;
  reference: ZolReference;
  writable: boolean;
  detail: FamilyTripDetail;
  /** Reads the trip again. */
  refresh(): Promise<void>;
}

/** The plan of a trip: a working draft, which becomes a numbered version once it is accepted. */
export function FamilyTripPlanEditor({
  workspaceId,
  reference,
  writable,
  detail,
  refresh,
}: FamilyTripPlanEditorProps) {
  const { t } = useTranslation();
  const { trip, componentVersion } = detail;
  const { revision = 0 } = trip;
  const tripId = reference.recordId;
  const people = useZolRead(workspaceId, "family-travel-people", () =>
    oruDesktop.zol.familyTravelPeople(workspaceId),
  );
  const versions = useZolRead(workspaceId, `family-trip-versions:${zolIdentity(reference)}`, () =>
    oruDesktop.zol.familyTravelVersions(workspaceId, tripId),
  );
  const working = useWorkingCopy(workspaceId, reference, detail);
  const { copy, edit, newName } = working;
  const changes = useTripChanges(workspaceId, () =>
    Promise.all([refresh(), people.refresh(), versions.refresh()]),
  );
  const [tab, setTab] = useState<Tab>("overview");
  /** Added from here. The roster may not have been read again yet. */
  const [added, setAdded] = useState<FamilyTravelPeople["rows"]>([]);
  const known = people.value?.rows ?? [];
  const roster = [...known, ...added.filter(({ id }) => !known.some((person) => person.id === id))];
  /** What somebody else had changed when a command was refused; the edits have gone on from there. */
  const [changedMeanwhile, setChangedMeanwhile] = useState<string[]>([]);
  const [chosen, setChosen] = useState<{ version?: number; revision: number }>();

  // Once the trip has moved on, the current plan is shown again.
  const chosenVersion = chosen?.revision === revision ? chosen.version : undefined;
  const past = chosenVersion
    ? versions.value?.rows.find(({ version }) => version === chosenVersion)
    : undefined;
  const document = past?.document ?? copy.document;
  const edited = isEdited(copy);
  const readOnly = !writable || trip.archived === true || changes.pending !== null || past !== undefined;
  const canWrite = !readOnly && !changes.busy;
  const fields = useRef<HTMLFieldSetElement>(null);

  async function save() {
    if (!(await addPerson())) return;
    let plan = copy.document;
    edit((newest) => {
      plan = withoutBlankItems(newest);
      return plan;
    });
    working.noteSent(plan);
    await changes.run(
      {
        ...newRequest(),
        type: "travel.trip.draft.replace",
        expectedRevision: copy.revision,
        tripId,
        document: plan,
      },
      { overtaken },
    );
  }
  async function overtaken() {
    const latest = await oruDesktop.zol.familyTravelTrip(workspaceId, tripId);
    if (!latest.ok) return;
    setChangedMeanwhile(planChanges(copy, savedPlan(latest.value), t));
    working.goOn(latest.value);
    await Promise.all([refresh(), versions.refresh()]);
  }
  const accept = () =>
    changes.run(
      {
        ...newRequest(),
        type: "travel.trip.plan.accept",
        // After a save, the trip may not have been read again yet.
        expectedRevision: copy.revision,
        tripId,
      },
      { settle: working.noteAccepted, overtaken },
    );
  /** Somebody whom the household knows comes along. False when it knows nobody of that name. */
  function addKnown(displayName: string, people: FamilyTravelPeople["rows"]): boolean {
    const known = notTraveling(copy.document, people).find((person) => isNamed(person, displayName));
    if (known) {
      if (!roster.some(({ id }) => id === known.id)) setAdded((before) => [...before, known]);
      edit((trip) => withTraveler(trip, known.id));
    }
    const isThere = copy.document.travelers.some(({ personId }) =>
      people.some((person) => person.id === personId && isNamed(person, displayName)),
    );
    return known !== undefined || isThere;
  }
  /** Whoever is typed, if anybody: somebody whom the household knows, or else somebody new. False when it failed. */
  async function addTyped(): Promise<boolean> {
    const displayName = newName.trim();
    if (displayName === "") return true;
    if (!addKnown(displayName, roster)) {
      // Another member may have added them to another trip a moment ago.
      const latest = await oruDesktop.zol.familyTravelPeople(workspaceId);
      const isKnown = latest.ok && addKnown(displayName, latest.value.rows);
      if (!isKnown && !(await createPerson(displayName))) return false;
    }
    working.settleName(newName);
    return true;
  }
  /** A second press adds nobody else. */
  const adding = useRef<Promise<boolean>>(null);
  function addPerson(): Promise<boolean> {
    adding.current ??= addTyped().finally(() => {
      adding.current = null;
    });
    return adding.current;
  }
  const createPerson = (displayName: string) =>
    changes.run(
      { ...newRequest(), type: "travel.person.create", expectedRevision: 0, person: { displayName } },
      {
        settle({ reference: { recordId: id } }) {
          setAdded((before) => [...before, { id, displayName, archived: false }]);
          edit((trip) => withTraveler(trip, id));
        },
      },
    );

  const panels: Record<Tab, ReactNode> = {
    overview: <TripOverview trip={document} readOnly={readOnly} edit={edit} />,
    plan: <TripPlan trip={document} readOnly={readOnly} edit={edit} />,
    people: (
      <TripPeople
        trip={document}
        roster={roster}
        readOnly={readOnly}
        edit={edit}
        addPerson={addPerson}
        newName={newName}
        setNewName={working.setNewName}
      />
    ),
    history: (
      <TripHistory
        versions={versions.value?.rows ?? []}
        chosen={chosenVersion}
        onChoose={(version) => setChosen({ version, revision })}
      />
    ),
  };

  return (
    <>
      <Head
        of="page"
        // Not empty while the name is being changed, or the field would move under the cursor.
        title={document.title.trim() || t("familyTravel.tripName")}
        line={
          <>
            <p className="read soft">{journeyLine(document, t)}</p>
            <Meta small className="mt-1">
              {t("familyTravel.componentVersion", { version: componentVersion })}
              {" · "}
              {past ? t("familyTravel.acceptedVersion", { version: past.version }) : planStateLabel(trip, t)}
            </Meta>
          </>
        }
      />
      <ViewTabs<Tab>
        label={t("workspaceHub.recordViews")}
        value={tab}
        tabs={TABS.map((value) => ({ value, label: t(`familyTravel.tab.${value}`) }))}
        // A day without its year would be gone with its tab.
        onChange={(next) => !(canWrite && pointToUnfinished(fields.current)) && setTab(next)}
      />
      <div className="mb-6 grid gap-3 empty:hidden">
        {!!trip.source && <Notice variant="warn">{t("familyTravel.sourceReview")}</Notice>}
        {edited && trip.archived && <Notice variant="warn">{t("familyTravel.archivedPlan")}</Notice>}
        {edited && !trip.archived && copy.revision < revision && (
          <OvertakenPlan
            names={planChanges(copy, savedPlan(detail), t)}
            onContinue={canWrite ? () => working.goOn(detail) : undefined}
          />
        )}
        <TripNotices
          workspaceId={workspaceId}
          changes={changes}
          edited={edited}
          changedMeanwhile={changedMeanwhile}
        />
      </div>
      <fieldset ref={fields} className="min-w-0" disabled={changes.busy}>
        {panels[tab]}
      </fieldset>
      {(writable || edited) && !past && (
        <PlanFooter
          working={working}
          canWrite={canWrite}
          canDiscard={!changes.busy && changes.pending === null}
          hasDraft={detail.draft !== null && !copy.accepted}
          onSave={() => !pointToUnfinished(fields.current) && save()}
          onAccept={() => !pointToUnfinished(fields.current) && accept()}
        />
      )}
    </>
  );
}
