/*
 * Lists the people of a client, or the clients or trips of a person, as cards in groups. The mode
 * picks the texts, the grouping and whether people can be added, while useRelationships reads the
 * rows and keeps the switch between current and removed. The rows pass through groupedPeople and
 * end up as PersonCard items, which get the function that opens records. The toolbar at the bottom
 * turns pages, flips the switch or reads again.
 */
import { openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { ZolCreateControls } from "@renderer/creation/flow/zol-create-controls";
import { Button } from "@renderer/kit/button";
import { EmptyState } from "@renderer/kit/empty-state";
import { Head } from "@renderer/kit/head";
import { Items } from "@renderer/kit/item";
import { Toolbar } from "@renderer/kit/toolbar";
import { Waiting } from "@renderer/kit/waiting";
import { PageSteps } from "@renderer/records/page-steps";
import { ReadErrorMessage } from "@renderer/records/zol-error-message";
import type { ZolReference } from "@shared/content/workspace-references";
import { Car, Heart, Users } from "lucide-react";
import { useTranslation } from "react-i18next";
import { groupedPeople, type PeopleGroup } from "./people-groups";
import { type PeopleMode, PersonCard } from "./person-card";
import { type RelationshipsProps, useRelationships } from "./use-relationships";

const PAGE_SIZE = 50;

/**
 * Partial, so a group may go without an entry; it falls back to Users where the icon is drawn.
 */
const GROUP_ICONS: Partial<Record<PeopleGroup, typeof Users>> = { family: Heart, local_support: Car };

/**
 * satisfies demands texts for every PeopleMode and still keeps the literal text keys, so a new
 * mode without an entry fails to compile.
 */
const TEXTS = {
  client: { title: "workspacePeople.people", hint: "workspacePeople.clientHint" },
  personClients: { title: "recordProfile.familyRelationships", hint: "workspacePeople.profileHint" },
  personTrips: { title: "workspacePeople.trips", hint: "workspacePeople.profileHint" },
} as const satisfies Record<PeopleMode, object>;

interface WorkspacePeopleProps extends RelationshipsProps {
  /** The workspace's. */
  name: string;
  mode: PeopleMode;
}

/** The people of a client, or the clients or trips of a person, in groups. */
export function WorkspacePeople({ name, mode, ...relationships }: WorkspacePeopleProps) {
  const { t } = useTranslation();
  const { workspaceId, model, record } = relationships;
  // hasControls, not isReady, decides on the toolbar: after a read that failed without a value,
  // isReady is true but hasControls is false.
  const { value, error, refresh, pages, entity, removed, setRemoved, showAdded, isReady, hasControls } =
    useRelationships(relationships, PAGE_SIZE);
  if (!entity) return null;
  // Taken from pages, which comes straight from the read, while value can lag behind it as long as
  // a form is open.
  const { total } = pages;
  // Allows the switch to removed rows. It also keeps the toolbar when total is 0, or an empty list
  // of removed rows would leave no way back to the current ones.
  const canRetire = !!entity.editing?.retire;
  const title = t(TEXTS[mode].title);
  const open = (reference: ZolReference) => void openWorkspaceRecord(workspaceId, name, reference);

  // The count appears only if there is more than one page or removed rows are on show: 50 current
  // people give none, while 51 give 50 of 51 on the first page.
  return (
    <section aria-label={title} data-navigation-ready={isReady}>
      <Head of="tab" title={title} line={t(TEXTS[mode].hint)}>
        {mode === "client" && !error && (
          <ZolCreateControls
            {...{ workspaceId, name, model, entity }}
            context={{ field: "client_id", id: record.reference.recordId, title: record.title }}
            label={t("workspacePeople.addPerson")}
            navigateOnCreated={false}
            onCreated={showAdded}
          />
        )}
      </Head>
      <ReadErrorMessage error={error} value={value} />
      {!isReady && <Waiting>{t("workspaceHub.loading")}</Waiting>}
      {value?.total === 0 && (
        <EmptyState icon={Users} title={t(removed ? "workspaceOps.noRemoved" : "workspacePeople.empty")}>
          {t(removed ? "workspaceOps.noRemovedHint" : "workspacePeople.emptyHint")}
        </EmptyState>
      )}
      {groupedPeople(value?.rows ?? [], mode === "personTrips" ? "trip" : "client").map(
        ({ group, label, rows }) => {
          const GroupIcon = GROUP_ICONS[group] ?? Users;
          return (
            <section key={group} className="mt-6">
              <Head of="group" lead={<GroupIcon className="icon text-dim" />} title={t(label)} />
              <Items>
                {rows.map((row) => (
                  <PersonCard
                    key={row.reference.recordId}
                    {...{ workspaceId, model, entity, row, mode, open }}
                  />
                ))}
              </Items>
            </section>
          );
        },
      )}
      {hasControls && (total > 0 || canRetire) && (
        <Toolbar className="mt-4">
          {value && (total > PAGE_SIZE || removed) && (
            <span className="small quiet">
              {t("workspacePeople.showing", { shown: value.rows.length, total })}
            </span>
          )}
          <PageSteps {...pages} />
          <Toolbar className="end">
            {canRetire && (
              <Button variant="bare" onClick={() => setRemoved(!removed)}>
                {t(removed ? "workspacePeople.showCurrent" : "workspacePeople.showHistory")}
              </Button>
            )}
            <Button variant="bare" onClick={refresh}>
              {t("workspaceHub.refresh")}
            </Button>
          </Toolbar>
        </Toolbar>
      )}
    </section>
  );
}
