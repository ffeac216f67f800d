import { openWorkspaceRecord, openWorkspaceSection } from "@renderer/content/guarded-navigation";
import { Button } from "@renderer/kit/button";
import { Fact, Facts } from "@renderer/kit/facts";
import { Head, Monogram } from "@renderer/kit/head";
import { Toolbar } from "@renderer/kit/toolbar";
import { Widget, Widgets } from "@renderer/kit/widgets";
import { displayValue, own } from "@renderer/records/display-value";
import { RecordEditControls } from "@renderer/records/operations/record-edit-controls";
import { SharedBrief } from "@renderer/records/operations/shared-brief";
import { RecordPageShortcut } from "@renderer/records/record-page-shortcut";
import { personWidgetLabel } from "@renderer/records/widget-labels";
import type { PersonPagePresentation } from "@shared/records/page-presentations";
import { workspaceExperience } from "@shared/records/workspace-experience";
import type { ZolEntity, ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { PanelsTopLeft } from "lucide-react";
import type { ComponentType, ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { PersonRelationships } from "./person-relationships";

interface PersonProfileWidgetsProps {
  workspaceId: string;
  model: ZolModel;
  /** The person. */
  record: ZolRecord;
  presentation: PersonPagePresentation;
  /** On a page of its own, where nothing else shows the name. */
  pageMode?: boolean;
  /** What the user has written about the person; by default the way to the page where they do. */
  notes?: ReactNode;
}

type WidgetKind = PersonPagePresentation["widgets"][number]["kind"];
type PersonWidgetProps = PersonProfileWidgetsProps & { entity: ZolEntity };

const WIDGETS: Record<WidgetKind, ComponentType<PersonWidgetProps>> = {
  identity: Identity,
  relationships: (props) => <PersonRelationships {...props} mode="relationships" />,
  trips: (props) => <PersonRelationships {...props} mode="trips" />,
  brief: Brief,
  contact: Contact,
  notes: Notes,
};

/** The live profile of a person. */
export function PersonProfileWidgets(props: PersonProfileWidgetsProps) {
  const { t } = useTranslation();
  const { workspaceId, model, presentation, pageMode = false } = props;
  const experience = workspaceExperience(model);
  const entity = experience.kind === "travel" && experience.person;
  if (!entity) return null;
  const widgets = presentation.widgets.filter(({ kind }) => pageMode || kind !== "identity");

  return (
    <section className="grid grid-cols-[minmax(0,1fr)] gap-4" aria-label={t("personPage.title")}>
      {pageMode && (
        <Toolbar>
          <p className="small quiet">{t("personPage.linkedWidgets")}</p>
          {model.blueprintManagement && (
            <Button
              variant="bare"
              size="short"
              className="end"
              icon={PanelsTopLeft}
              onClick={() => void openWorkspaceSection(workspaceId, model.label ?? "", "settings")}
            >
              {t("personPage.templateTitle")}
            </Button>
          )}
        </Toolbar>
      )}
      <Widgets>
        {widgets.map(({ kind, span }) => {
          const PersonWidget = WIDGETS[kind];
          return (
            <Widget key={kind} span={span}>
              <PersonWidget {...props} entity={entity} />
            </Widget>
          );
        })}
      </Widgets>
    </section>
  );
}

function Identity({ workspaceId, model, record, entity }: PersonWidgetProps) {
  const { t } = useTranslation();
  const { title, reference } = record;
  return (
    <>
      <p className="small quiet mb-1">{entity.label}</p>
      <Head of="page" lead={<Monogram large name={title} />} title={title}>
        <Button onClick={() => void openWorkspaceRecord(workspaceId, model.label ?? "", reference)}>
          {t("recordProfile.openProfile")}
        </Button>
      </Head>
    </>
  );
}

function Brief({ workspaceId, model, record, entity }: PersonWidgetProps) {
  const { t } = useTranslation();
  const diet = displayValue(record, entity, "dietary_restrictions");
  return (
    <>
      {diet && (
        <p className="mb-3">
          <strong>{entity.fields.dietary_restrictions?.label}</strong> {diet}
        </p>
      )}
      {model.workspaceCommands && entity.brief !== undefined ? (
        <SharedBrief
          workspaceId={workspaceId}
          model={model}
          reference={record.reference}
          compact
          title={personWidgetLabel("brief", t)}
          emptyHint={t("personPage.emptyBrief")}
        />
      ) : (
        <p className="quiet">{t("tripPage.unavailable")}</p>
      )}
    </>
  );
}

function Contact({ workspaceId, record, entity }: PersonWidgetProps) {
  const { t } = useTranslation();
  const ways = ["email", "phone"].flatMap((key) => {
    const text = displayValue(record, entity, key);
    return text ? { key, label: own(entity.fields, key)?.label ?? key, text } : [];
  });
  return (
    <>
      <Head title={personWidgetLabel("contact", t)}>
        <RecordEditControls
          workspaceId={workspaceId}
          entity={entity}
          record={record}
          compact
          label={t("personPage.editContact")}
        />
      </Head>
      {ways.length > 0 ? (
        <Facts variant="stacked">
          {ways.map(({ key, label, text }) => (
            <Fact key={key} label={label}>
              {text}
            </Fact>
          ))}
        </Facts>
      ) : (
        <p className="quiet">{t("personPage.noContact")}</p>
      )}
    </>
  );
}

function Notes({ workspaceId, model, record, notes }: PersonWidgetProps) {
  const { t } = useTranslation();
  return (
    <>
      <Head title={personWidgetLabel("notes", t)} />
      {notes ?? (
        <RecordPageShortcut
          workspaceId={workspaceId}
          model={model}
          reference={record.reference}
          title={record.title}
          compact
        />
      )}
    </>
  );
}
