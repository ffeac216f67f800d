/*
 * Lists the trips of one client by running the model's `clientTrips` query with the client as its
 * context. The compact form shows cards and a button that opens the client's record at "trips";
 * the full form shows the whole collection with controls to create a trip. Both share the same
 * query, and a model that isn't of the travel kind gets nothing.
 */
import { QueryCards } from "@renderer/collections/query-cards";
import { TripCollection } from "@renderer/collections/trip-collection";
import { openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { ZolCreateControls } from "@renderer/creation/flow/zol-create-controls";
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { workspaceExperience } from "@shared/records/workspace-experience";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { useTranslation } from "react-i18next";

interface ClientTripsProps {
  workspaceId: string;
  name: string;
  model: ZolModel;
  /** The client. */
  record: ZolRecord;
  /** The first few, with the way to all of them. */
  compact?: boolean;
}

/** The trips of a client. */
export function ClientTrips({ record, compact = false, ...place }: ClientTripsProps) {
  // Stays above the early return, because React needs the same hooks in the same order on every
  // render.
  const { t } = useTranslation();
  // `place` is kept whole besides, as the child components take these three props together.
  const { workspaceId, name, model } = place;
  const { reference } = record;
  const experience = workspaceExperience(model);
  // Also narrows the type: the entity, query and field taken below are read only from a travel
  // experience.
  if (experience.kind !== "travel") return null;
  const { trip, clientTrips, clientField } = experience;
  const query = { queryId: clientTrips.id, modelDigest: model.modelDigest, context: reference };

  if (compact)
    return (
      <section>
        <Head title={trip.plural}>
          <Button
            variant="bare"
            size="short"
            onClick={() => openWorkspaceRecord(workspaceId, name, reference, "trips")}
          >
            {t("workspaceHub.allTrips")}
          </Button>
        </Head>
        <QueryCards {...place} entity={trip} query={query} compact previewLayout="list" />
      </section>
    );
  // The create controls get the client's id and title along with `clientField`, which ties them to
  // this client.
  return (
    <section>
      <Head of="tab" title={trip.plural}>
        <ZolCreateControls
          {...place}
          entity={trip}
          context={{ field: clientField, id: reference.recordId, title: record.title }}
        />
      </Head>
      <TripCollection {...place} entity={trip} query={query} />
    </section>
  );
}
