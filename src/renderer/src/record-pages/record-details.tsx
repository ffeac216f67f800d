import { Badge } from "@renderer/kit/badge";
import { Button } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { Head } from "@renderer/kit/head";
import { Widget, Widgets } from "@renderer/kit/widgets";
import { own } from "@renderer/records/display-value";
import { FileText } from "lucide-react";
import { useTranslation } from "react-i18next";
import { RecordFields } from "./record-fields";
import type { RecordPageProps, RecordSubject } from "./record-subject";
import { hasTripLegs } from "./record-tabs";

/** What the record says, as far as nothing above it has said so. */
export function RecordDetails({ subject, open }: RecordPageProps) {
  const { t } = useTranslation();
  const { record, shown, entity, kind, profile, person } = subject;
  if (person || (kind === "trip" && !profile)) return null;
  if (profile) return <ProfileDetails subject={subject} open={open} fields={profile.detailFields} />;
  return (
    <Widgets>
      <Widget span="main">
        <Head title={t("workspaceHub.details")} />
        <RecordFields record={shown} entity={entity} open={open} />
      </Widget>
      <Widget span="aside">
        <Head lead={<FileText className="icon text-dim" />} title={t("recordNotebook.title")}>
          <Badge>{t("workspaceHub.notes")}</Badge>
        </Head>
        <p className="quiet mb-3">{t("workspaceHub.recordNotesIntro")}</p>
        <Button onClick={() => open(record.reference, "notes")}>{t("workspaceHub.openNotes")}</Button>
      </Widget>
    </Widgets>
  );
}

/** The fields that are seldom needed, where the page doesn't show all of them. */
export function FoldedDetails({ subject, open }: RecordPageProps) {
  const { t } = useTranslation();
  const { record, entity, kind, profile, person } = subject;
  const isPlainTrip = kind === "trip" && !profile && !person;
  if (!isPlainTrip && !profile && !person) return null;
  return (
    <Disclosure
      title={t(isPlainTrip ? "tripOverview.moreDetails" : "workspaceHub.details")}
      rememberAs="record-details"
    >
      <RecordFields
        record={record}
        entity={entity}
        open={open}
        fields={isPlainTrip ? moreTripFields(subject) : undefined}
      />
    </Disclosure>
  );
}

type ProfileDetailsProps = Pick<RecordPageProps, "subject" | "open"> & { fields: string[] };

function ProfileDetails({ subject, open, fields }: ProfileDetailsProps) {
  const { t } = useTranslation();
  const { record, entity, travel } = subject;
  const hasDetails = fields.some((key) => ![undefined, null, ""].includes(own(record.values, key) as null));
  return (
    <section>
      <Head title={t(travel ? "recordProfile.profileDetails" : "workspaceHub.details")} />
      <RecordFields record={record} entity={entity} open={open} fields={fields} showId={false} />
      {!hasDetails && (
        <p className="quiet">{t(travel ? "recordProfile.noRecordDetails" : "recordProfile.noDetails")}</p>
      )}
    </section>
  );
}

/** Without what the page says above. */
function moreTripFields(subject: RecordSubject): string[] {
  const { model, entity, travel } = subject;
  const said = ["start_date", "end_date", "status", travel?.clientField];
  if (model.workspaceCommands && hasTripLegs(subject)) said.push("destination_id");
  return Object.keys(entity.fields).filter((key) => !said.includes(key));
}
