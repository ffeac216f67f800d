/*
 * Shows a person's clients or trips, five at a time, with a way to add one. MODES holds what
 * differs between the two, so the same components serve both. The exported component looks the
 * query up in the model and renders nothing if there is none; the list then reads its pages
 * through useRelationships, which also holds the switch between current and removed rows. A row
 * opens the client or trip it points to, and a second button opens the relationship's own record.
 */
import { openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { ZolCreateControls } from "@renderer/creation/flow/zol-create-controls";
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { IconButton } from "@renderer/kit/icon-button";
import { Item, Items } from "@renderer/kit/item";
import { Waiting } from "@renderer/kit/waiting";
import { displayValue, own } from "@renderer/records/display-value";
import { PageSteps } from "@renderer/records/page-steps";
import { ReadError } from "@renderer/records/read-error";
import type { ZolReference } from "@shared/content/workspace-references";
import { belongsToModel, workspaceExperience } from "@shared/records/workspace-experience";
import type { ZolEntity, ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { FileText, Users } from "lucide-react";
import { useTranslation } from "react-i18next";
import { linkTitle } from "./people-groups";
import { relationshipDates } from "./relationship-dates";
import { type RelationshipsProps, useRelationships } from "./use-relationships";

const PAGE_SIZE = 5;

/**
 * The keys are the values that the mode prop accepts. personField points back to the person and is
 * filled in on creation; targetField names the reference that a row opens. The literal types from
 * as const are what lets query index the travel experience.
 */
const MODES = {
  relationships: {
    query: "personClients",
    personField: "person_id",
    targetField: "client_id",
    title: "personPage.relationships",
    empty: "personPage.noRelationships",
    create: "personPage.linkClient",
    details: "personPage.relationshipDetails",
    shownFields: ["role"],
  },
  trips: {
    query: "personTrips",
    personField: "traveler_id",
    targetField: "trip_id",
    title: "personPage.trips",
    empty: "personPage.noTrips",
    create: "personPage.assignTrip",
    details: "personPage.assignmentDetails",
    shownFields: ["role", "involvement"],
  },
} as const;

interface PersonRelationshipsProps {
  workspaceId: string;
  model: ZolModel;
  /** The person. */
  record: ZolRecord;
  mode: keyof typeof MODES;
}

/** A few of the clients that a person is related to, or of the trips that they are on. */
export function PersonRelationships(props: PersonRelationshipsProps) {
  const experience = workspaceExperience(props.model);
  // Any kind of experience but travel gives false here, and React draws nothing for false or
  // undefined. The look-up has a component of its own because Relationships calls its hooks
  // unconditionally and needs a query for them.
  const query = experience.kind === "travel" && experience[MODES[props.mode].query];
  return query && <Relationships {...props} query={query} />;
}

function Relationships({ mode, ...relationships }: PersonRelationshipsProps & RelationshipsProps) {
  const { t } = useTranslation();
  const { workspaceId, model, record } = relationships;
  const { personField, title, empty, create } = MODES[mode];
  const { value, error, refresh, pages, entity, removed, setRemoved, isReady } = useRelationships(
    relationships,
    PAGE_SIZE,
  );
  // Must stay below the hooks, as React needs them called in the same order on every render. The
  // entity is missing when the model has none whose key equals query.entity.
  if (!entity) return null;
  const { recordId } = record.reference;
  // Only a new trip assignment starts with the person's title as its name; for clients the spread
  // of false adds nothing to initialValues.
  const isTrips = mode === "trips";

  return (
    <div className="in-turn" data-navigation-ready={isReady}>
      <Head title={t(title)}>
        {own(entity.fields, "relationship_state") && (
          <Button variant="bare" size="short" aria-pressed={removed} onClick={() => setRemoved(!removed)}>
            {t(removed ? "personPage.showActive" : "personPage.showRemoved")}
          </Button>
        )}
      </Head>
      <ReadError error={error} value={value} refresh={refresh} />
      {!isReady && <Waiting>{t("workspaceHub.loading")}</Waiting>}
      {value?.total === 0 && <p className="quiet">{t(removed ? "workspaceOps.noRemoved" : empty)}</p>}
      {value && value.total > 0 && (
        <Items>
          {value.rows
            .filter(({ reference }) => belongsToModel(model, reference))
            .map((row) => (
              <RelationshipItem
                key={row.reference.recordId}
                {...{ workspaceId, model, entity, row, mode, removed }}
              />
            ))}
        </Items>
      )}
      {(value || !error) && <PageSteps {...pages} shown={value?.rows.length} />}
      {entity.creation && !removed && (
        <div className="mt-1 -ml-3">
          <ZolCreateControls
            {...{ workspaceId, model, entity }}
            name={model.label ?? ""}
            compact
            label={t(create)}
            context={{ field: personField, id: recordId, title: record.title }}
            initialValues={{ [personField]: recordId, ...(isTrips && { name: record.title }) }}
            navigateOnCreated={false}
            onCreated={refresh}
          />
        </div>
      )}
    </div>
  );
}

interface RelationshipItemProps extends Pick<PersonRelationshipsProps, "workspaceId" | "model" | "mode"> {
  entity: ZolEntity;
  row: ZolRecord;
  removed: boolean;
}

function RelationshipItem({ workspaceId, model, mode, entity, row, removed }: RelationshipItemProps) {
  const { t, i18n } = useTranslation();
  const { targetField, details, shownFields } = MODES[mode];
  const target = own(row.references, targetField);
  // An empty link title counts as missing, too, since || passes over it, and the row's own title
  // steps in.
  const title = (target && linkTitle(target)) || row.title;
  // Empty values drop out before the join, so a trip with the role Guide and no involvement reads
  // just Guide, without a stray separator.
  const involvement = shownFields.map((key) => displayValue(row, entity, key)).filter(Boolean);
  const dates = relationshipDates(row, i18n.language);
  // Does nothing for a reference that fails belongsToModel. The list filters rows by their own
  // reference, but the target is a different one and is checked only here.
  const open = (reference: ZolReference) => {
    if (belongsToModel(model, reference)) void openWorkspaceRecord(workspaceId, model.label ?? "", reference);
  };
  return (
    <Item
      icon={Users}
      title={title}
      onOpen={() => open(target?.reference ?? row.reference)}
      actions={
        <IconButton
          icon={FileText}
          size="short"
          label={t(details, { name: title })}
          onClick={() => open(row.reference)}
        />
      }
    >
      {involvement.length > 0 && <span className="small quiet">{involvement.join(" · ")}</span>}
      {dates && <span className="small quiet">{dates}</span>}
      {removed && <span className="small quiet">{t("workspaceOps.removed")}</span>}
    </Item>
  );
}
