import { QueryCards } from "@renderer/collections/query-cards";
import { FAMILY_SECTIONS, familySectionLabel } from "@renderer/content/family-sections";
import { familyTravelExperience } from "@renderer/content/family-workspace";
import { openWorkspaceSection } from "@renderer/content/guarded-navigation";
import { Button } from "@renderer/kit/button";
import { Head, Meta } from "@renderer/kit/head";
import type { ContentSection } from "@renderer/navigation/navigation-target";
import { useZolRead } from "@renderer/records/use-zol-read";
import type { ZolModel } from "@shared/records/zol-model";
import { useTranslation } from "react-i18next";
import { Attention } from "./attention";
import { FamilyCard } from "./family-card";
import { connectionLabel, snapshotLabel } from "./family-office";
import { familyAreaCoverageSummary } from "./records/area-coverage";
import { FamilyCoveragePanel } from "./records/family-coverage-panel";

export interface FamilyOfficeProps {
  workspaceId: string;
  name: string;
  model: ZolModel;
}

/** The home of a household's workspace. */
export function FamilyOfficeHome(props: FamilyOfficeProps) {
  const { t } = useTranslation();
  const { workspaceId, name, model } = props;
  const date = snapshotLabel(model);
  const open = (section: ContentSection) => void openWorkspaceSection(workspaceId, name, section);

  return (
    <div className="parts gap-10">
      <div>
        <Head
          of="page"
          className="mb-3"
          eyebrow={t("familyOffice.eyebrow")}
          title={name}
          line={t("familyOffice.intro")}
        />
        <Meta small role="status">
          <span>{t(connectionLabel(model))}</span>
          <span>{date ? t("familyOffice.snapshotDate", { date }) : t("familyOffice.snapshotUnknown")}</span>
        </Meta>
      </div>
      {model.writer && <FamilyCoveragePanel workspaceId={workspaceId} section="home" />}
      <Attention workspaceId={workspaceId} hasWriter={model.writer !== undefined} open={open} />
      <Trips {...props} open={open} />
      <Areas workspaceId={workspaceId} open={open} />
    </div>
  );
}

interface Openable {
  open(section: ContentSection): void;
}

function Trips({ open, ...view }: FamilyOfficeProps & Openable) {
  const { t } = useTranslation();
  const { model } = view;
  const trip = familyTravelExperience(model)?.trip;
  if (!trip) return null;
  return (
    <section>
      <Head title={t("workspaceHub.trips")} line={t("workspaceHub.tripsIntro")}>
        <Button variant="bare" onClick={() => open("trips")}>
          {t("workspaceHub.allTrips")}
        </Button>
      </Head>
      <QueryCards
        {...view}
        entity={trip}
        query={{ queryId: "personal_trip:all", modelDigest: model.modelDigest }}
        compact
      />
    </section>
  );
}

/** The home shows these above by themselves. */
const SHOWN_ABOVE: ContentSection[] = ["home", "family-week", "trips"];

function Areas({ workspaceId, open }: Openable & { workspaceId: string }) {
  const { t } = useTranslation();
  const { value: coverage } = useZolRead(workspaceId, "family-source-coverage", () =>
    oruDesktop.zol.familyCoverage(workspaceId),
  );
  return (
    <section>
      <Head title={t("familyOffice.areas")} line={t("familyOffice.areasHelp")} />
      <div className="grid grid-cols-2 gap-3 @min-[34rem]/page:grid-cols-3">
        {FAMILY_SECTIONS.filter(({ id }) => !SHOWN_ABOVE.includes(id)).map(({ id }) => (
          <FamilyCard
            key={id}
            title={familySectionLabel(id, t)}
            line={familyAreaCoverageSummary(coverage, id, t)}
            onOpen={() => open(id)}
          />
        ))}
      </div>
      <p className="small quiet mt-3">{t("familyOffice.coverageBoundary")}</p>
    </section>
  );
}
