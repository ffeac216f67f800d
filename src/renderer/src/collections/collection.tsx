import { familyTravelExperience } from "@renderer/content/family-workspace";
import { ZolCreateControls } from "@renderer/creation/flow/zol-create-controls";
import { Field } from "@renderer/kit/field";
import { Head } from "@renderer/kit/head";
import { useVisitState } from "@renderer/navigation/use-visit-state";
import { workspaceExperience } from "@shared/records/workspace-experience";
import type { ZolEntity, ZolModel } from "@shared/records/zol-model";
import { Search } from "lucide-react";
import { useTranslation } from "react-i18next";
import { FamilyTripCollection } from "./family-trips/family-trip-collection";
import { QueryCards } from "./query-cards";
import { TripCollection } from "./trip-collection";

interface CollectionProps {
  workspaceId: string;
  name: string;
  model: ZolModel;
  entity: ZolEntity;
  /** A sentence under the title. Without one, the collection is a part of a page that has its own. */
  intro?: string;
}

/** All records of one entity. */
export function Collection({ intro, ...view }: CollectionProps) {
  const { t } = useTranslation();
  const { workspaceId, name, model, entity } = view;
  const [search, setSearch] = useVisitState(`${entity.key} search`, "");

  if (familyTravelExperience(model)?.trip.key === entity.key)
    return (
      <FamilyTripCollection
        workspaceId={workspaceId}
        name={name}
        writable={model.writer?.writable === true}
      />
    );

  const experience = workspaceExperience(model);
  const isTrips = experience.kind === "travel" && experience.trip.key === entity.key;
  const Records = isTrips ? TripCollection : QueryCards;
  return (
    <>
      <Head of={intro ? "page" : "section"} title={entity.plural} line={intro}>
        <ZolCreateControls {...view} />
      </Head>
      <Records
        {...view}
        query={{ queryId: `${entity.key}:all`, modelDigest: model.modelDigest, search }}
        tools={
          <Field
            type="search"
            icon={Search}
            aria-label={t("workspaceHub.searchRecords")}
            placeholder={t("workspaceHub.searchRecords")}
            value={search}
            onChange={({ target }) => setSearch(target.value)}
          />
        }
      />
    </>
  );
}
