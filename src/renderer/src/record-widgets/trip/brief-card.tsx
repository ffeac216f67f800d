/*
 * Shows the first sections of a trip's brief. BriefCard decides whether there is one to read,
 * which takes both the record and an entity with a brief, and shows a plain text otherwise.
 * TripBriefWidget is mounted only in the first case, so its read doesn't start before the record
 * is there.
 */
import { Fact, Facts } from "@renderer/kit/facts";
import { Waiting } from "@renderer/kit/waiting";
import { useZolRead } from "@renderer/records/use-zol-read";
import { WidgetCard } from "@renderer/records/widget-card";
import { ReadErrorMessage } from "@renderer/records/zol-error-message";
import { zolIdentity } from "@shared/content/workspace-references";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { useTranslation } from "react-i18next";
import type { TripWidgetProps } from "./trip-page";

const MAX_SECTIONS = 3;

/** The beginning of what the agency has written down for this trip. */
export function BriefCard({ trip, span }: TripWidgetProps) {
  const { t } = useTranslation();
  const { snapshot, reference, model, record, openTab } = trip;
  // Undefined if the model lacks the trip's entity, which the card treats like an entity without a
  // brief.
  const entity = model.entities.find(({ key }) => key === reference.entity);
  return (
    <WidgetCard span={span} title={t("tripPage.brief")} onOpen={() => openTab("overview")}>
      {record && entity?.brief ? (
        <TripBriefWidget workspaceId={snapshot.workspaceId} record={record} model={model} />
      ) : (
        <p className="soft">{t("tripPage.openBrief")}</p>
      )}
    </WidgetCard>
  );
}

interface TripBriefWidgetProps {
  workspaceId: string;
  record: ZolRecord;
  model: ZolModel;
}

function TripBriefWidget({ workspaceId, record: { reference }, model }: TripBriefWidgetProps) {
  const { t } = useTranslation();
  // Names the read by record and model digest, so another trip or a changed model gets a key of
  // its own and isn't mixed up with an earlier answer.
  const key = `trip-page-brief:${zolIdentity(reference)}:${model.modelDigest}`;
  const { value, error, loading } = useZolRead(workspaceId, key, () =>
    oruDesktop.zol.operationRead(workspaceId, { kind: "brief", reference }),
  );
  // Checks the kind before touching the data, then drops sections of mere white space. As this
  // comes before the cut to three, blank ones take no place: of text, blank, text, text, all three
  // written ones are shown. The list is also empty while nothing is read, so the markup looks at
  // loading before it calls the brief empty.
  const sections = value?.kind === "brief" ? value.data.sections.filter(({ text }) => text.trim()) : [];
  return (
    <>
      <ReadErrorMessage error={error} value={value} />
      <p className="small quiet">{t("tripPage.agencyBrief")}</p>
      {sections.length > 0 && (
        <Facts variant="stacked" className="mt-3">
          {sections.slice(0, MAX_SECTIONS).map(({ label, text }, index) => (
            <Fact key={index} label={label}>
              <span className="two-lines">{text}</span>
            </Fact>
          ))}
        </Facts>
      )}
      {sections.length === 0 &&
        (loading && !value ? (
          <Waiting>{t("workspaceHub.loading")}</Waiting>
        ) : (
          <p className="soft mt-3">{t("tripPage.emptyBrief")}</p>
        ))}
    </>
  );
}
