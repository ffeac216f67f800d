import { openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { Widgets } from "@renderer/kit/widgets";
import { RecordBand } from "@renderer/records/record-band";
import { useZolRead } from "@renderer/records/use-zol-read";
import { useKeptValue } from "@renderer/util/use-kept-value";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import { type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import type { ClientPagePresentation } from "@shared/records/page-presentations";
import { workspaceExperience } from "@shared/records/workspace-experience";
import type { ZolModel } from "@shared/records/zol-model";
import type { ComponentType } from "react";
import { useTranslation } from "react-i18next";
import { ContactCard, PreferencesCard } from "./client-details";
import type { ClientPage, ClientWidgetProps } from "./client-page";
import { Identity } from "./identity";
import { NotesCard } from "./notes-card";
import { PeopleCard, TripsCard } from "./related-cards";

const WIDGETS: Record<ClientPagePresentation["widgets"][number]["kind"], ComponentType<ClientWidgetProps>> = {
  identity: Identity,
  trips: TripsCard,
  people: PeopleCard,
  preferences: PreferencesCard,
  contact: ContactCard,
  notes: NotesCard,
};

interface ClientPageWidgetsProps {
  snapshot: ContentSnapshot;
  page: ContentPage;
  /** The client that the page is bound to. */
  reference: ZolReference;
  model: ZolModel;
  presentation: ClientPagePresentation;
  selectPage(id: string): void;
  /** Leads to the page's own writing. */
  editNotes(): void;
}

/** The live records of a client, above the advisor's notes. */
export function ClientPageWidgets(props: ClientPageWidgetsProps) {
  const { t } = useTranslation();
  const { presentation, ...shared } = props;
  const { snapshot, reference, model } = shared;
  const { workspaceId } = snapshot;
  const key = `client-page:${zolIdentity(reference)}:${model.modelDigest}`;
  const { value, error, loading, refresh } = useZolRead(workspaceId, key, () =>
    oruDesktop.zol.record(workspaceId, reference),
  );
  // A trip that is being planned here has to outlast a refused read and a changed model.
  const known = useKeptValue(value);
  const experience = workspaceExperience(model);
  if (experience.kind !== "travel") return null;

  const client: ClientPage = {
    ...shared,
    experience,
    record: known?.record ?? null,
    failed: error !== null && value === null,
    openTab: (tab) => void openWorkspaceRecord(workspaceId, model.label ?? "", reference, tab),
  };
  return (
    <RecordBand
      workspaceId={workspaceId}
      model={model}
      label={t("clientPage.title")}
      source={t("clientPage.linkedWidgets")}
      templateTitle={t("clientPage.templateTitle")}
      {...{ error, loading, refresh }}
    >
      <Widgets>
        {presentation.widgets.map(({ kind, span }) => {
          const ClientWidget = WIDGETS[kind];
          return <ClientWidget key={kind} client={client} span={span} />;
        })}
      </Widgets>
    </RecordBand>
  );
}
