import { LinkButton } from "@renderer/kit/button";
import { Fact, Facts } from "@renderer/kit/facts";
import { Waiting } from "@renderer/kit/waiting";
import { displayValue, own } from "@renderer/records/display-value";
import { WidgetCard } from "@renderer/records/widget-card";
import { useTranslation } from "react-i18next";
import { ClientBriefWidget } from "./client-brief-widget";
import type { ClientPage, ClientWidgetProps } from "./client-page";

const PREFERENCES = ["travel_pace", "interests", "accommodation_preferences", "preference_notes"];
const CONTACT = ["email", "phone", "contact_method"];

/** How the client likes to travel, and what the agency has written down for its team. */
export function PreferencesCard({ client, span }: ClientWidgetProps) {
  const { t } = useTranslation();
  const { snapshot, reference, model, experience, openTab } = client;
  const openOverview = () => openTab("overview");
  return (
    <WidgetCard span={span} title={t("clientPage.preferences")} onOpen={openOverview}>
      <Details client={client} fields={PREFERENCES} />
      {!!experience.client.brief && (
        <ClientBriefWidget workspaceId={snapshot.workspaceId} model={model} reference={reference} />
      )}
      <LinkButton onClick={openOverview}>{t("clientPage.editPreferences")}</LinkButton>
    </WidgetCard>
  );
}

export function ContactCard({ client, span }: ClientWidgetProps) {
  const { t } = useTranslation();
  const openOverview = () => client.openTab("overview");
  return (
    <WidgetCard span={span} title={t("clientPage.contact")} onOpen={openOverview}>
      <Details client={client} fields={CONTACT} />
      <LinkButton onClick={openOverview}>{t("clientPage.contactDetails")}</LinkButton>
    </WidgetCard>
  );
}

/** Those of the fields that the client has something in. */
function Details({ client, fields }: { client: ClientPage; fields: string[] }) {
  const { t } = useTranslation();
  const { record, failed, experience } = client;
  if (!record)
    return failed ? (
      <p className="quiet">{t("tripPage.unavailable")}</p>
    ) : (
      <Waiting>{t("workspaceHub.loading")}</Waiting>
    );
  const entity = experience.client;
  const filled = fields.filter(
    (key) => own(entity.fields, key) && String(own(record.values, key) ?? "").trim(),
  );
  if (filled.length === 0) return <p className="soft">{t("clientPage.noDetails")}</p>;
  return (
    <Facts variant="stacked">
      {filled.map((key) => (
        <Fact key={key} label={own(entity.fields, key)?.label ?? key}>
          <span className="whitespace-pre-wrap wrap-anywhere">{displayValue(record, entity, key)}</span>
        </Fact>
      ))}
    </Facts>
  );
}
