/*
 * Lists the trips and the people linked to a client, each in a card of its own. A card builds a
 * query and a function that draws one row, and hands both to RelatedRows, which reads four rows at
 * a time, drops those outside the model and shows the waiting, error and empty states. The chosen
 * trip group is kept in TripsCard, while the paging comes from the hook inside RelatedRows.
 */
import { openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { LinkButton } from "@renderer/kit/button";
import { Item, Items } from "@renderer/kit/item";
import { Waiting } from "@renderer/kit/waiting";
import { linkedPerson } from "@renderer/people/people-groups";
import { displayValue, own, valueText } from "@renderer/records/display-value";
import { PageSteps } from "@renderer/records/page-steps";
import { ReadError } from "@renderer/records/read-error";
import { RecordStatus } from "@renderer/records/record-status";
import { TripGroups } from "@renderer/records/trip-groups";
import { useQueryPages } from "@renderer/records/use-query-pages";
import { WidgetCard } from "@renderer/records/widget-card";
import { pageForRecord } from "@shared/content/record-owner";
import type { ZolReference } from "@shared/content/workspace-references";
import type { TripGroup } from "@shared/records/workspace-experience";
import { belongsToModel } from "@shared/records/workspace-experience";
import type { ZolRecord } from "@shared/records/zol-record";
import { ArrowRight, User } from "lucide-react";
import { type ReactNode, useState } from "react";
import { useTranslation } from "react-i18next";
import type { ClientPage, ClientWidgetProps } from "./client-page";
import { tripDatesText, tripsQuery } from "./related-rows";

const PAGE_SIZE = 4;

/** The client's trips, those that still run at first. */
export function TripsCard({ client, span }: ClientWidgetProps) {
  const { t, i18n } = useTranslation();
  const { snapshot, model, experience, reference, selectPage, openTab } = client;
  const { trip, clientTrips } = experience;
  // The group feeds the query and is also the key of RelatedRows. A change therefore mounts the
  // list anew, and hook state from one group, such as its place in the pages, isn't carried over
  // to the next.
  const [group, setGroup] = useState<TripGroup>("active");
  const openOverview = () => openTab("overview");

  // Prefers the trip's own page in the snapshot. If there is none, or if it has a trashRootId, the
  // record is opened on its overview instead, so that a trashed page isn't selected.
  function open(target: ZolReference) {
    const page = pageForRecord(snapshot.pages, target);
    if (page && !page.trashRootId) selectPage(page.id);
    else void openWorkspaceRecord(snapshot.workspaceId, model.label ?? "", target, "overview");
  }

  return (
    <WidgetCard span={span} title={t("clientPage.trips")} onOpen={openOverview}>
      <TripGroups className="mb-2 self-start" trip={trip} value={group} onChange={setGroup} />
      <RelatedRows
        key={group}
        client={client}
        query={tripsQuery(model, clientTrips, trip, reference, group)}
        none={t("clientPage.noTrips")}
      >
        {(row) => {
          // An empty text leaves out the line under the title. The title is that of the linked
          // destination where it has one, and the trip's own otherwise.
          const dates = tripDatesText(row, i18n.language);
          return (
            <Item
              key={row.reference.recordId}
              title={own(row.references, "destination_id")?.title || row.title}
              actions={
                <>
                  <RecordStatus record={row} entity={trip} />
                  <ArrowRight className="icon tiny text-dim" />
                </>
              }
              onOpen={() => open(row.reference)}
            >
              {dates && <span className="small quiet">{dates}</span>}
            </Item>
          );
        }}
      </RelatedRows>
      <LinkButton onClick={openOverview}>{t("clientPage.manageTrips")}</LinkButton>
    </WidgetCard>
  );
}

/** Who belongs to the client. */
export function PeopleCard({ client, span }: ClientWidgetProps) {
  const { t } = useTranslation();
  const { snapshot, model, experience, reference, openTab } = client;
  const { clientPeople } = experience;
  // Undefined when the experience names no clientPeople or the model lacks that entity. The card
  // then shows the unavailable text, and as RelatedRows isn't mounted, no query is made.
  const entity = model.entities.find(({ key }) => key === clientPeople?.entity);
  const openPeople = () => openTab("people");

  // The target may be the linked person rather than the row, and RelatedRows has checked the row's
  // reference only, so it is checked again here. A click on a target outside the model does
  // nothing.
  function open(target: ZolReference) {
    if (belongsToModel(model, target))
      void openWorkspaceRecord(snapshot.workspaceId, model.label ?? "", target, "overview");
  }

  return (
    <WidgetCard span={span} title={t("clientPage.people")} onOpen={openPeople}>
      {clientPeople && entity ? (
        <>
          <RelatedRows
            client={client}
            query={{ queryId: clientPeople.id, context: reference, modelDigest: model.modelDigest }}
            none={t("clientPage.noPeople")}
          >
            {(row) => {
              // The row is the tie between client and person: the role is read from the row, but
              // the title and the click go to the linked person first. Without one, the title is
              // the row's name field, then its own title, and the click opens the row.
              const person = linkedPerson(row, "person_id");
              const role = displayValue(row, entity, "role");
              return (
                <Item
                  key={row.reference.recordId}
                  icon={User}
                  title={person?.title || valueText(row, "name") || row.title}
                  actions={<ArrowRight className="icon tiny text-dim" />}
                  onOpen={() => open(person?.reference ?? row.reference)}
                >
                  {role && <span className="small quiet">{role}</span>}
                </Item>
              );
            }}
          </RelatedRows>
          <LinkButton onClick={openPeople}>{t("clientPage.managePeople")}</LinkButton>
        </>
      ) : (
        <p className="quiet">{t("tripPage.unavailable")}</p>
      )}
    </WidgetCard>
  );
}

interface RelatedRowsProps {
  client: ClientPage;
  /**
   * Taken from the hook's second parameter, so the two types can't drift apart. It admits the null
   * that tripsQuery returns for a group without possible trips.
   */
  query: Parameters<typeof useQueryPages>[1];
  /** Says that there are none. */
  none: string;
  /**
   * The results go straight into a list, so the element returned for a row needs a key.
   */
  children(row: ZolRecord): ReactNode;
}

/** What a query answers about the client, a few at a time. */
function RelatedRows({ client, query, none, children }: RelatedRowsProps) {
  const { t } = useTranslation();
  const { snapshot, model } = client;
  // The total and the count given to PageSteps are those of the rows as read, before the filter by
  // model, so the steps follow the query's paging and not the number of rows drawn.
  const { value, error, pages, refresh } = useQueryPages(snapshot.workspaceId, query, PAGE_SIZE);
  // With an error and nothing read, the error stands alone; the waiting line below looks at value
  // only and would otherwise appear beside it. If rows were read before, they stay and the error
  // is put above them.
  if (error && !value) return <ReadError error={error} value={value} refresh={refresh} />;
  return (
    <>
      <ReadError error={error} value={value} refresh={refresh} />
      {!value && <Waiting>{t("workspaceHub.loading")}</Waiting>}
      {value?.total === 0 && <p className="soft">{none}</p>}
      {value && value.total > 0 && (
        <Items>{value.rows.filter(({ reference }) => belongsToModel(model, reference)).map(children)}</Items>
      )}
      <PageSteps {...pages} shown={value?.rows.length} />
    </>
  );
}
