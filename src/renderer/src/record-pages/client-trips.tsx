import { openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { Badge } from "@renderer/kit/badge";
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { Item, Items } from "@renderer/kit/item";
import { Waiting } from "@renderer/kit/waiting";
import { displayValue } from "@renderer/records/display-value";
import { ZolErrorMessage } from "@renderer/records/zol-error-message";
import { ZolQueryView } from "@renderer/records/zol-query-view";
import { openReference } from "@renderer/references/follow-reference";
import { zolContentReference, zolIdentity } from "@shared/content/workspace-references";
import type { RecordQuery } from "@shared/records/record-query";
import {
  belongsToModel,
  readableTripTitle,
  type TravelExperience,
  workspaceExperience,
} from "@shared/records/workspace-experience";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { useTranslation } from "react-i18next";
import { CreateRecordButton } from "./create-record-button";
import { useQueryPages } from "./use-query-pages";

const PREVIEW_SIZE = 4;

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
export function ClientTrips({ compact = false, ...place }: ClientTripsProps) {
  const { workspaceId, name, model, record } = place;
  const experience = workspaceExperience(model);
  if (experience.kind !== "travel") return null;
  const { trip, clientTrips } = experience;
  const query = { queryId: clientTrips.id, modelDigest: model.modelDigest, context: record.reference };
  if (compact) return <TripPreview {...place} trip={trip} query={query} />;
  return (
    <section>
      <Head of="tab" title={trip.plural}>
        <CreateRecordButton entity={trip} />
      </Head>
      <ZolQueryView
        workspaceId={workspaceId}
        model={model}
        query={query}
        open={({ reference }, beside) =>
          beside
            ? openReference(zolContentReference(reference))
            : void openWorkspaceRecord(workspaceId, name, reference)
        }
      />
    </section>
  );
}

interface TripPreviewProps extends Omit<ClientTripsProps, "compact"> {
  trip: TravelExperience["trip"];
  query: RecordQuery;
}

function TripPreview({ workspaceId, name, model, record, trip, query }: TripPreviewProps) {
  const { t, i18n } = useTranslation();
  const { value, error, loading } = useQueryPages(workspaceId, query, PREVIEW_SIZE);
  const trips = value?.rows.filter(({ reference }) => belongsToModel(model, reference));

  function datesOf(each: ZolRecord): string {
    const dates = [displayValue(each, trip, "start_date"), displayValue(each, trip, "end_date")];
    return dates.filter(Boolean).join(" – ");
  }

  return (
    <section>
      <Head title={trip.plural}>
        <Button
          variant="bare"
          size="short"
          onClick={() => openWorkspaceRecord(workspaceId, name, record.reference, "trips")}
        >
          {t("workspaceHub.allTrips")}
        </Button>
      </Head>
      {error && <ZolErrorMessage error={error} />}
      {!trips && loading && <Waiting>{t("workspaceHub.loading")}</Waiting>}
      {trips?.length === 0 && <p className="quiet">{t("workspaceHub.noRecords")}</p>}
      {trips && trips.length > 0 && (
        <Items>
          {trips.map((each) => (
            <Item
              key={zolIdentity(each.reference)}
              title={readableTripTitle(each, i18n.resolvedLanguage)}
              actions={<StatusBadge status={displayValue(each, trip, "status")} />}
              onOpen={() => openWorkspaceRecord(workspaceId, name, each.reference)}
            >
              <span className="small quiet">{datesOf(each)}</span>
            </Item>
          ))}
        </Items>
      )}
    </section>
  );
}

const StatusBadge = ({ status }: { status: string }) => status && <Badge>{status}</Badge>;
