/*
 * Draws one relationship as a row with details, for three kinds of list. `mode` decides which
 * reference is the target, and with it the title and what a click opens; the remaining references
 * become links in the details. Everything opens through the caller's `open`, so the card holds no
 * navigation of its own. For a participant, `ParticipantLegs` adds the share in the trip.
 */
import { RecordEditControls } from "@renderer/creation/editing/record-edit-controls";
import { Button, LinkButton } from "@renderer/kit/button";
import { Fact, Facts } from "@renderer/kit/facts";
import { Monogram } from "@renderer/kit/head";
import { Toolbar } from "@renderer/kit/toolbar";
import { displayValue, own, valueText } from "@renderer/records/display-value";
import type { ZolReference } from "@shared/content/workspace-references";
import type { ZolEntity, ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { useTranslation } from "react-i18next";
import { ParticipantLegs } from "./participant-legs";
import { linkedPerson, linkTitle } from "./people-groups";
import { RelationshipRow } from "./relationship-row";

/** Whose people or links: a client's people, a person's clients, or a person's trips. */
export type PeopleMode = "client" | "personClients" | "personTrips";

/**
 * The person is looked for under `person_id` and then `traveler_id`, as models differ there. The
 * other two modes read a single field, and the result is undefined if the row doesn't have it.
 */
function targetOf(row: ZolRecord, mode: PeopleMode) {
  if (mode === "client") return linkedPerson(row, "person_id");
  return own(row.references, mode === "personClients" ? "client_id" : "trip_id");
}

interface PersonCardProps {
  workspaceId: string;
  model: ZolModel;
  entity: ZolEntity;
  /** The relationship. */
  row: ZolRecord;
  mode: PeopleMode;
  open(reference: ZolReference): void;
}

/** What one relationship says, and everything that it leads to. */
export function PersonCard({ workspaceId, model, entity, row, mode, open }: PersonCardProps) {
  const { t } = useTranslation();
  const { references, values } = row;
  const target = targetOf(row, mode);
  // Falls through on empty text, not only on a missing target: first the target's title, then the
  // row's own "name", then a general label. A row thus has a title even if it links to nobody.
  const title = (target && linkTitle(target)) || valueText(row, "name") || t("workspacePeople.unlinked");
  // The supplier is taken out because it has a line of its own on the card; left in `links`, it
  // would turn up a second time among the details. The target stays in and is listed there too.
  const { supplier_id: supplier, ...links } = references;
  // One date is enough for the line to appear; the other side then reads as not set. With neither,
  // the line is left out.
  const [start, end] = ["start_date", "end_date"].map((key) => valueText(row, key));
  // A value that isn't text becomes an empty string, which drops the paragraph below.
  const notes = typeof values.notes === "string" ? values.notes : "";

  // The legs are shown only if the row has a `leg_scope` field at all. `ParticipantLegs` would
  // take a missing one for the whole trip, which such a row doesn't say.
  return (
    <RelationshipRow
      lead={mode === "client" && <Monogram name={title} />}
      title={title}
      onOpen={target && (() => open(target.reference))}
      role={displayValue(row, entity, "role") || t("workspaceOps.unspecified")}
      detailsTitle={t(
        mode === "personTrips" ? "workspacePeople.assignmentDetails" : "workspacePeople.relationshipDetails",
      )}
      details={
        <>
          <Facts>
            {Object.entries(links).map(([key, link]) => (
              <Fact key={key} label={own(entity.fields, key)?.label ?? key}>
                <LinkButton className="text-left" onClick={() => open(link.reference)}>
                  {linkTitle(link)}
                </LinkButton>
              </Fact>
            ))}
          </Facts>
          <Toolbar>
            <RecordEditControls workspaceId={workspaceId} entity={entity} record={row} />
            <Button variant="bare" onClick={() => open(row.reference)}>
              {t("workspaceHub.openRecord")}
            </Button>
          </Toolbar>
        </>
      }
    >
      {(start || end) && (
        <p className="small quiet">
          {t("workspacePeople.dates")}: {start || t("workspaceHub.notSet")} —{" "}
          {end || t("workspaceHub.notSet")}
        </p>
      )}
      {supplier && (
        <p>
          <LinkButton onClick={() => open(supplier.reference)}>{supplier.title}</LinkButton>
        </p>
      )}
      {entity.key === "participant" && "leg_scope" in values && (
        <ParticipantLegs workspaceId={workspaceId} model={model} participant={row} />
      )}
      {notes && <p className="soft whitespace-pre-wrap wrap-anywhere">{notes}</p>}
    </RelationshipRow>
  );
}
