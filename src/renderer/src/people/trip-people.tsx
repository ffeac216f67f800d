/*
 * Shows a trip's people either in full, by handing over to TripAssignments, or as a preview with a
 * count and the first few names. Both read through useRelationships, but each has its own call and
 * thus its own state. The preview offers neither paging nor removed rows; its button opens the
 * trip's record and passes "people" along as the part to show.
 */
import { openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { Button } from "@renderer/kit/button";
import { Head, Monogram } from "@renderer/kit/head";
import { Item, Items } from "@renderer/kit/item";
import { Waiting } from "@renderer/kit/waiting";
import { ReadErrorMessage } from "@renderer/records/zol-error-message";
import { Users } from "lucide-react";
import { useTranslation } from "react-i18next";
import { assignedPerson } from "./people-groups";
import { ASSIGNMENTS_PAGE, TripAssignments } from "./trip-assignments";
import { type RelationshipsProps, useRelationships } from "./use-relationships";

const MAX_NAMES = 4;

interface TripPeopleProps extends RelationshipsProps {
  /** Only how many there are, and the first of them. */
  compact?: boolean;
}

/** The people of a trip; `record` is the trip. */
export function TripPeople({ compact = false, ...relationships }: TripPeopleProps) {
  // The two are different components, so a change of compact mounts the other one afresh, and a
  // switch to removed people is lost with it.
  return compact ? <PeoplePreview {...relationships} /> : <TripAssignments {...relationships} />;
}

function PeoplePreview(relationships: RelationshipsProps) {
  const { t } = useTranslation();
  const { workspaceId, model, record } = relationships;
  // The counts come from value.total and not from the rows drawn. With 7 people, four names appear
  // and the line below them says 7 - 4 = 3 more.
  const { value, error, isReady } = useRelationships(relationships, ASSIGNMENTS_PAGE);
  const name = model.label ?? "";

  return (
    <div data-navigation-ready={isReady}>
      <Head lead={<Users className="icon text-dim" />} title={t("tripPeople.title")}>
        <Button
          variant="bare"
          size="short"
          onClick={() => openWorkspaceRecord(workspaceId, name, record.reference, "people")}
        >
          {t("tripPeople.all")}
        </Button>
      </Head>
      <ReadErrorMessage error={error} value={value} />
      {!isReady && <Waiting>{t("workspaceHub.loading")}</Waiting>}
      {value && (
        <>
          <p className="small quiet">
            {value.total > 0
              ? t("recordNavigation.participants", { count: value.total })
              : t("tripPeople.noAssignments")}
          </p>
          <Items className="mt-1">
            {value.rows.slice(0, MAX_NAMES).map((row) => {
              // A click opens the person, not the assignment that links them to the trip.
              const person = assignedPerson(row);
              return (
                <Item
                  key={row.reference.recordId}
                  lead={<Monogram name={person.name} />}
                  title={person.name}
                  onOpen={() => void openWorkspaceRecord(workspaceId, name, person.reference)}
                />
              );
            })}
          </Items>
          {value.total > MAX_NAMES && (
            <p className="small quiet">
              {t("recordNavigation.morePeople", { count: value.total - MAX_NAMES })}
            </p>
          )}
        </>
      )}
    </div>
  );
}
