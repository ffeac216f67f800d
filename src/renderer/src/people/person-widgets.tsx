/*
 * Draws a person's page from a list of widgets that the caller orders and sizes. PersonWidgets
 * finds the person entity of the travel experience, looks each widget's kind up in WIDGETS and
 * hands the component its own props plus that entity. Widgets that need more than the record, such
 * as the relationships or the title of the notes, get it through their own components and hooks.
 */
import { openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { RecordEditControls } from "@renderer/creation/editing/record-edit-controls";
import { personNotesLabel } from "@renderer/hosted/content-privacy";
import { useContentConnection } from "@renderer/hosted/use-hosted-connection";
import { Button } from "@renderer/kit/button";
import { Fact, Facts } from "@renderer/kit/facts";
import { Head, Monogram } from "@renderer/kit/head";
import { Widget, Widgets } from "@renderer/kit/widgets";
import { displayValue, own } from "@renderer/records/display-value";
import { SharedBrief } from "@renderer/records/operations/shared-brief";
import { personWidgetLabel } from "@renderer/records/widget-labels";
import type { PersonPagePresentation } from "@shared/records/page-presentations";
import { workspaceExperience } from "@shared/records/workspace-experience";
import type { ZolEntity, ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import type { ComponentType, ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { PersonRelationships } from "./person-relationships";

type PersonWidget = PersonPagePresentation["widgets"][number];

interface PersonWidgetsProps {
  workspaceId: string;
  model: ZolModel;
  /** The person. */
  record: ZolRecord;
  widgets: PersonWidget[];
  /** What the user has written about the person, and the way to it. */
  notes: ReactNode;
}

type PersonWidgetProps = PersonWidgetsProps & { entity: ZolEntity };

/**
 * Record demands an entry for each kind in the presentation, so a new kind fails to compile until
 * it has a component. The functions named here stand further down, which works because function
 * declarations are hoisted.
 */
const WIDGETS: Record<PersonWidget["kind"], ComponentType<PersonWidgetProps>> = {
  identity: Identity,
  relationships: (props) => <PersonRelationships {...props} mode="relationships" />,
  trips: (props) => <PersonRelationships {...props} mode="trips" />,
  brief: Brief,
  contact: Contact,
  notes: Notes,
};

/** What is known of a person, live. */
export function PersonWidgets(props: PersonWidgetsProps) {
  const experience = workspaceExperience(props.model);
  // False for any kind but travel. The check below also catches a travel experience without a
  // person entity, so the widgets can rely on having one.
  const entity = experience.kind === "travel" && experience.person;
  if (!entity) return null;
  return (
    <Widgets>
      {props.widgets.map(({ kind, span }) => {
        // The kind is also the React key, so a kind may stand in the list only once.
        const Content = WIDGETS[kind];
        return (
          <Widget key={kind} span={span}>
            <Content {...props} entity={entity} />
          </Widget>
        );
      })}
    </Widgets>
  );
}

function Identity({ workspaceId, model, record, entity }: PersonWidgetProps) {
  const { t } = useTranslation();
  const { title, reference } = record;
  return (
    <Head of="page" lead={<Monogram large name={title} />} eyebrow={entity.label} title={title}>
      <Button onClick={() => void openWorkspaceRecord(workspaceId, model.label ?? "", reference)}>
        {t("recordProfile.openProfile")}
      </Button>
    </Head>
  );
}

/**
 * The shared brief appears only if the model has workspaceCommands and the entity defines a brief.
 * The test is against undefined, so a brief that is defined but falsy still counts. The diet
 * stands above it in either case.
 */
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
  // An empty array adds nothing in flatMap: with an email and no phone, ways holds one entry, and
  // with neither a hint takes the place of the facts. A field without a label shows its key.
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

function Notes({ workspaceId, notes }: PersonWidgetProps) {
  const { t } = useTranslation();
  const { connection, loading } = useContentConnection(workspaceId);
  // Undefined when the connection shows own content, and also when there is no connection. A
  // connection that is already there decides the title even while loading is still true.
  const binding = connection?.showsOwnContent ? undefined : connection?.binding;
  // Nothing is called private before that is known.
  const title = loading && !connection ? personWidgetLabel("notes", t) : t(personNotesLabel(binding));
  return (
    <>
      <Head title={title} />
      {notes}
    </>
  );
}
