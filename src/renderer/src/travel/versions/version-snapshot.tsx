/*
 * Reads one version of a plan by its number and shows its items, followed by its approval or a
 * hint that stands in for it. The summary's entry says which number to ask for and which kind to
 * expect. `PlanRead` shows the answer once its kind, trip and model digest agree with that.
 */
import { Badge } from "@renderer/kit/badge";
import { Head } from "@renderer/kit/head";
import { useZolRead } from "@renderer/records/use-zol-read";
import { localTime } from "@renderer/util/local-time";
import { zolIdentity } from "@shared/content/workspace-references";
import type { TravelPlanSummary, TravelPlanVersion } from "@shared/records/travel-plan-read";
import { useTranslation } from "react-i18next";
import { PlanRead } from "./plan-read";
import { isOfSamePlan, type TravelVersionedPlanProps } from "./plan-versions";

interface VersionSnapshotProps extends TravelVersionedPlanProps {
  entry: TravelPlanSummary["versions"][number];
}

/** One version of a plan, with its approval. */
export function VersionSnapshot({ workspaceId, model, reference, entry }: VersionSnapshotProps) {
  const { t, i18n } = useTranslation();
  const { modelDigest } = model;
  // The heading goes by this kind, while the items come from the answer. That is why `fits`
  // compares the two kinds: otherwise "approved" could stand above the items of an observed
  // version.
  const { number, kind } = entry;
  // The number is part of the key, so versions 3 and 4 of the same trip are separate reads.
  const read = useZolRead(
    workspaceId,
    `plan-version:${zolIdentity(reference)}:${modelDigest}:${number}`,
    () => oruDesktop.zol.travelPlanVersion(workspaceId, { reference, version: number }),
  );
  // Names the section while the version is still loading or can't be shown, and is the badge once
  // it is there.
  const label = t("travelVersionedPlan.versionLabel", { number });
  return (
    <section aria-label={label}>
      <PlanRead
        read={read}
        waiting={t("travelVersionedPlan.loadingVersion")}
        fits={(version) => version.kind === kind && isOfSamePlan(version, { reference, modelDigest })}
      >
        {(version, offline) => (
          <>
            <Head
              title={t(
                kind === "approved"
                  ? "travelVersionedPlan.approvedIntent"
                  : "travelVersionedPlan.observedBaseline",
              )}
              line={t("travelVersionedPlan.versionCreated", {
                number,
                date: localTime(version.createdAt, i18n.language),
              })}
            >
              <Badge>{label}</Badge>
            </Head>
            {offline}
            <PlanItems items={version.items} />
            <Approval approval={version.approval} />
          </>
        )}
      </PlanRead>
    </section>
  );
}

function PlanItems({ items }: Pick<TravelPlanVersion, "items">) {
  const { t } = useTranslation();
  if (items.length === 0) return <p className="quiet">{t("travelVersionedPlan.noItems")}</p>;
  // An item without a date says so, but a missing time is just left out, along with its dot. The
  // items are keyed by their references, so a reference should occur once in a version.
  return (
    <ul>
      {items.map(({ reference, name, date, time, description }) => (
        <li key={zolIdentity(reference)} className="border-t border-border py-3 wrap-anywhere">
          <h3 className="strong">{name}</h3>
          <p className="small quiet">
            {[date ?? t("travelVersionedPlan.dateUnknown"), time].filter(Boolean).join(" · ")}
          </p>
          {description && <p className="whitespace-pre-wrap">{description}</p>}
        </li>
      ))}
    </ul>
  );
}

function Approval({ approval }: Pick<TravelPlanVersion, "approval">) {
  const { t, i18n } = useTranslation();
  // Goes by the approval itself and not by the version's kind.
  if (!approval) return <p className="small quiet mt-3">{t("travelVersionedPlan.observedHint")}</p>;
  const { by, clientName, at, changeCount } = approval;
  return (
    <div className="mt-3">
      <p className="strong">{t("travelVersionedPlan.advisorApproval")}</p>
      <p className="small quiet">
        {t("travelVersionedPlan.approvalDetails", {
          advisor: by,
          client: clientName,
          date: localTime(at, i18n.language),
          count: changeCount,
        })}
      </p>
    </div>
  );
}
