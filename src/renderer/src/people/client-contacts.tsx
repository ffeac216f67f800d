/*
 * Offers a client's related people for assignment to a trip. It pages through the client's
 * relationships, leaves out people whose ids are in `assigned`, and gives the others a create
 * control for a new participant record. `onAssigned` tells the parent about a new one; the parent
 * owns `assigned`, so a person leaves this list only once it passes a longer one.
 */
import { openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { ZolCreateControls } from "@renderer/creation/flow/zol-create-controls";
import type { CreationContext } from "@renderer/creation/new-record";
import { Head, Monogram } from "@renderer/kit/head";
import { Item, Items } from "@renderer/kit/item";
import { displayValue } from "@renderer/records/display-value";
import { PageSteps } from "@renderer/records/page-steps";
import { useQueryPages } from "@renderer/records/use-query-pages";
import { ReadErrorMessage } from "@renderer/records/zol-error-message";
import type { ZolModel, ZolQuery } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { useTranslation } from "react-i18next";

const QUERY = "client:related:people";
const PAGE_SIZE = 100;

interface ClientContactsProps {
  workspaceId: string;
  model: ZolModel;
  client: ZolRecord["references"][string];
  /** What an assignment belongs to. */
  trip: CreationContext;
  participantQuery: ZolQuery;
  /** The record ids of those who are on the trip already. */
  assigned: string[];
  onAssigned(): void;
}

/** The client's people who are not on the trip: being related to a client puts nobody on one. */
export function ClientContacts(props: ClientContactsProps) {
  const { t } = useTranslation();
  const { workspaceId, model, client, trip, participantQuery, assigned, onAssigned } = props;
  const entityOf = (entityKey: string) => model.entities.find(({ key }) => key === entityKey);
  const relationship = entityOf("client_person");
  const participant = entityOf(participantQuery.entity);
  // Needs three things of the model: the relationship entity, the participant entity and the
  // query. If one is missing, null goes to the hook in place of a query, since hooks have to run
  // on every render, and the section is left out below.
  const isOffered = relationship && participant && model.queries.some(({ id }) => id === QUERY);
  const { value, error, pages } = useQueryPages(
    workspaceId,
    isOffered ? { queryId: QUERY, context: client.reference, modelDigest: model.modelDigest } : null,
    PAGE_SIZE,
  );
  // While the first page is loading, `value` is undefined and the section is already drawn. It is
  // left out only for a total of exactly 0, not when all contacts found are assigned.
  if (!isOffered || value?.total === 0) return null;
  const name = model.label ?? "";
  // Filters just the page at hand. If 30 of 100 rows are assigned already, 70 are shown, and the
  // page steps still go by the unfiltered query.
  const contacts = value?.rows.filter(
    ({ references }) => !assigned.includes(references.person_id?.reference.recordId ?? ""),
  );

  // Ready means answered either way, so a failed read counts too.
  return (
    <section className="mt-8" data-navigation-ready={!!(value || error)}>
      <Head
        title={t("tripPeople.clientContacts", { client: client.title })}
        line={t("tripPeople.contactHint")}
      />
      <ReadErrorMessage error={error} value={value} />
      <Items>
        {contacts?.map((row) => {
          // A relationship may lack its person. The row's own title then stands in, as it does for
          // an empty one, and the item can't be opened.
          const person = row.references.person_id;
          const title = person?.title || row.title;
          const role = displayValue(row, relationship, "role");
          return (
            <Item
              key={row.reference.recordId}
              lead={<Monogram name={title} />}
              title={title}
              onOpen={person && (() => void openWorkspaceRecord(workspaceId, name, person.reference))}
              actions={
                <ZolCreateControls
                  {...{ workspaceId, name, model }}
                  entity={participant}
                  compact
                  label={t("tripPeople.assign")}
                  context={trip}
                  initialValues={{ traveler_id: person?.reference.recordId ?? "", name: title }}
                  navigateOnCreated={false}
                  onCreated={onAssigned}
                />
              }
            >
              {role && <span className="small quiet">{role}</span>}
            </Item>
          );
        })}
      </Items>
      <PageSteps {...pages} />
    </section>
  );
}
