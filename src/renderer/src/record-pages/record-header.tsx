import { RecordEditControls } from "@renderer/creation/editing/record-edit-controls";
import { Badge } from "@renderer/kit/badge";
import { Button, LinkButton } from "@renderer/kit/button";
import { Head, Meta } from "@renderer/kit/head";
import { Toolbar } from "@renderer/kit/toolbar";
import { displayValue, own } from "@renderer/records/display-value";
import { RecordPageShortcut } from "@renderer/records/record-page-shortcut";
import { RecordStatus } from "@renderer/records/record-status";
import { SaveOriginalButton } from "@renderer/records/save-original-button";
import { zolIdentity } from "@shared/content/workspace-references";
import { Calendar, ShieldCheck } from "lucide-react";
import { useTranslation } from "react-i18next";
import type { RecordPageProps } from "./record-subject";

/** Names the record, and offers what can be done with all of it. */
export function RecordHeader(page: RecordPageProps) {
  const { t } = useTranslation();
  const { workspaceId, subject, title, open } = page;
  const { model, record, entity, kind, profile, person, personLayout, isAdvisorCore } = subject;
  const identity = `${workspaceId} ${zolIdentity(record.reference)}`;
  const summary =
    !personLayout && profile?.summaryField ? displayValue(record, entity, profile.summaryField) : "";

  return (
    <>
      {kind !== "trip" && !personLayout && <p className="small quiet mb-1">{entity.label}</p>}
      <Head of="page" title={title} line={<RecordFacts {...page} />}>
        <Toolbar>
          {entity.editing && !isAdvisorCore && (
            <RecordEditControls workspaceId={workspaceId} entity={entity} record={record} />
          )}
          {entity.key === "file" && (
            <SaveOriginalButton key={identity} workspaceId={workspaceId} reference={record.reference} />
          )}
          {person && (
            <Button variant="primary" onClick={() => open(person.reference)}>
              {t("recordProfile.openNamedProfile", { name: person.title })}
            </Button>
          )}
          {!person && !profile && kind !== "trip" && (
            <RecordPageShortcut
              key={identity}
              workspaceId={workspaceId}
              model={model}
              reference={record.reference}
              title={record.title}
            />
          )}
        </Toolbar>
      </Head>
      {summary && <p className="read soft mb-6 whitespace-pre-wrap wrap-anywhere">{summary}</p>}
    </>
  );
}

/** The line under the title. */
function RecordFacts({ subject, open }: RecordPageProps) {
  const { t } = useTranslation();
  const { record, shown, entity, kind, profile, person } = subject;
  const textOf = (key: string) => displayValue(record, entity, key);
  const client = own(record.references, "client_id");
  const clientLink = client && <LinkButton onClick={() => open(client.reference)}>{client.title}</LinkButton>;
  const role = textOf("role");
  const identityLine = profile?.metaFields.map(textOf).filter(Boolean).join(" · ");

  if (profile || person)
    return (
      <>
        {identityLine && <Meta>{identityLine}</Meta>}
        {person && (
          <p className="soft">
            {role}
            {role && client && " · "}
            {clientLink}
          </p>
        )}
      </>
    );

  const endDate = textOf("end_date");
  return (
    <Meta>
      {record.archived && <Badge variant="warn">{t("travelOps.archived")}</Badge>}
      <RecordStatus record={shown} entity={entity} />
      {kind === "trip" ? (
        <>
          {clientLink}
          <span>
            <Calendar className="icon" />
            {textOf("start_date") || t("workspaceHub.notSet")}
            {endDate && ` — ${endDate}`}
          </span>
        </>
      ) : (
        <span>
          <ShieldCheck className="icon" />
          {t("changes.records")}
        </span>
      )}
    </Meta>
  );
}
