/*
 * Lists the people on a trip in groups and lets the user add, edit or open them. useRelationships
 * supplies the page of rows and the switch to removed ones; groupedPeople arranges the rows in
 * sections, and each Assignment turns one row into a person with days, supplier and notes. The ids
 * of the people already on the page go to ClientContacts, together with the trip and its client.
 * Both ways of adding report back so that the list is read again.
 */
import { openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { RecordEditControls } from "@renderer/creation/editing/record-edit-controls";
import { ZolCreateControls } from "@renderer/creation/flow/zol-create-controls";
import { Button, LinkButton } from "@renderer/kit/button";
import { Checkbox } from "@renderer/kit/checkbox";
import { Disclosure } from "@renderer/kit/disclosure";
import { Head, Monogram } from "@renderer/kit/head";
import { Items } from "@renderer/kit/item";
import { Toolbar } from "@renderer/kit/toolbar";
import { Waiting } from "@renderer/kit/waiting";
import { displayValue, valueText } from "@renderer/records/display-value";
import { PageSteps } from "@renderer/records/page-steps";
import { ReadErrorMessage } from "@renderer/records/zol-error-message";
import { TripDateWarning } from "@renderer/travel/plan/arrangements/trip-date-warning";
import type { ZolReference } from "@shared/content/workspace-references";
import { readableTripTitle } from "@shared/records/workspace-experience";
import type { ZolEntity } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { outsideTripDates } from "@shared/travel/trip-presentation";
import { Users } from "lucide-react";
import { useTranslation } from "react-i18next";
import { ClientContacts } from "./client-contacts";
import { assignedPerson, groupedPeople, linkedPerson } from "./people-groups";
import { RelationshipRow } from "./relationship-row";
import { type RelationshipsProps, useRelationships } from "./use-relationships";

/**
 * Rows read at a time. The compact preview of a trip's people uses the same number, so both ask
 * for the same page size.
 */
export const ASSIGNMENTS_PAGE = 100;

/** Everybody who is on a trip, and whom of the client's people to add. */
export function TripAssignments(relationships: RelationshipsProps) {
  const { t, i18n } = useTranslation();
  const { workspaceId, model, record, query } = relationships;
  // showAdded serves the create button, which is also there while removed rows are on show: it
  // goes back to the current ones, or reads again if they are shown already. ClientContacts exists
  // only in the current view, so a plain refresh is enough for it.
  const { value, error, refresh, pages, entity, removed, setRemoved, showAdded, isReady } = useRelationships(
    relationships,
    ASSIGNMENTS_PAGE,
  );
  if (!entity) return null;
  const name = model.label ?? "";
  const open = (reference: ZolReference) => void openWorkspaceRecord(workspaceId, name, reference);
  // ClientContacts is left out for a trip without this reference.
  const client = record.references.client_id;
  const trip = {
    field: "trip_id",
    id: record.reference.recordId,
    title: readableTripTitle(record, i18n.resolvedLanguage),
  };
  // Rows without a linked traveler add nothing, because flatMap flattens the empty array away.
  // Only loaded rows count, so this covers the page on show, not the whole of a trip with more
  // than ASSIGNMENTS_PAGE people.
  const assigned = (value?.rows ?? []).flatMap(
    (row) => linkedPerson(row, "traveler_id")?.reference.recordId ?? [],
  );

  // The counter under the list is capped by the total: on the second page of 130 people, offset
  // 100 plus 100 gives 200, and Math.min makes it 130.
  return (
    <section className="in-turn" aria-label={t("tripPeople.title")} data-navigation-ready={isReady}>
      <Head of="tab" lead={<Users className="icon text-dim" />} title={t("tripPeople.title")}>
        <ZolCreateControls
          {...{ workspaceId, name, model, entity }}
          context={trip}
          label={t("workspacePeople.addPerson")}
          navigateOnCreated={false}
          onCreated={showAdded}
        />
      </Head>
      {!entity.creation && <p className="quiet">{t("tripPeople.readOnly")}</p>}
      <ReadErrorMessage error={error} value={value} />
      {!isReady && <Waiting>{t("workspaceHub.loading")}</Waiting>}
      {groupedPeople(value?.rows ?? [], "trip").map(({ group, label, rows }) => (
        <section key={group} className="mt-6">
          <Head of="group" title={t(label)} />
          <Items>
            {rows.map((row) => (
              <Assignment
                key={row.reference.recordId}
                {...{ workspaceId, entity, row, open }}
                trip={record}
              />
            ))}
          </Items>
        </section>
      ))}
      {value?.total === 0 && (
        <p className="quiet">{t(removed ? "workspaceOps.noRemoved" : "tripPeople.noAssignments")}</p>
      )}
      <PageSteps {...pages}>
        <span className="small quiet">
          {t("workspacePeople.showing", {
            shown: Math.min(pages.offset + ASSIGNMENTS_PAGE, pages.total),
            total: pages.total,
          })}
        </span>
      </PageSteps>
      {value && !removed && client && (
        <ClientContacts
          {...{ workspaceId, model, client, trip, assigned }}
          participantQuery={query}
          onAssigned={refresh}
        />
      )}
      {entity.editing?.retire && (
        <Disclosure title={t("tripPeople.history")} className="mt-8">
          <Checkbox label={t("workspaceOps.showRemoved")} checked={removed} onChange={setRemoved} />
        </Disclosure>
      )}
    </section>
  );
}

interface AssignmentProps {
  workspaceId: string;
  entity: ZolEntity;
  row: ZolRecord;
  trip: ZolRecord;
  open(reference: ZolReference): void;
}

function Assignment({ workspaceId, entity, row, trip, open }: AssignmentProps) {
  const { t } = useTranslation();
  // Name and reference of the person come from here, since the row's own reference is the
  // assignment; that one opens through the button in the details.
  const person = assignedPerson(row);
  const supplier = row.references.supplier_id;
  const [start, end, notes] = ["start_date", "end_date", "notes"].map((key) => valueText(row, key));
  // The trip's own days, against which start and end are checked. find stops at the first day
  // outside them, so if both are outside, the warning names the start.
  const dates = { start: valueText(trip, "start_date"), end: valueText(trip, "end_date") };
  // People keep their days when the trip moves.
  const outside = [start, end].find((day) => outsideTripDates(day, dates));
  // Empty days are filtered out before the join, so a start without an end prints without a dash.
  return (
    <RelationshipRow
      lead={<Monogram name={person.name} />}
      title={person.name}
      onOpen={() => open(person.reference)}
      role={displayValue(row, entity, "role")}
      detailsTitle={t("tripPeople.details", { name: row.title })}
      details={
        <>
          {start && <p>{[start, end].filter(Boolean).join(" – ")}</p>}
          {supplier && (
            <p>
              <LinkButton onClick={() => open(supplier.reference)}>{supplier.title}</LinkButton>
            </p>
          )}
          {notes && <p className="soft whitespace-pre-wrap wrap-anywhere">{notes}</p>}
          <Toolbar>
            <RecordEditControls workspaceId={workspaceId} entity={entity} record={row} />
            <Button variant="bare" onClick={() => open(row.reference)}>
              {t("workspacePeople.assignmentDetails")}
            </Button>
          </Toolbar>
        </>
      }
    >
      {outside && <TripDateWarning date={outside} dates={dates} />}
    </RelationshipRow>
  );
}
