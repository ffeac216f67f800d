/*
 * Reads the summary of a trip's plan and shows its approval state, one version, the active draft
 * and the history. The summary first passes through `PlanRead`, which holds it back unless it is
 * about this trip and this model digest. The inner component keeps the number chosen in the
 * history, and `selectedVersion` turns that into the entry whose snapshot is then read on its own.
 */
import { Badge } from "@renderer/kit/badge";
import { Head } from "@renderer/kit/head";
import { Widget, Widgets } from "@renderer/kit/widgets";
import { useZolRead } from "@renderer/records/use-zol-read";
import { zolIdentity } from "@shared/content/workspace-references";
import type { TravelPlanSummary } from "@shared/records/travel-plan-read";
import { type ReactNode, useState } from "react";
import { useTranslation } from "react-i18next";
import { PlanRead } from "./plan-read";
import { isOfSamePlan, selectedVersion, type TravelVersionedPlanProps } from "./plan-versions";
import { VersionHistory } from "./version-history";
import { VersionSnapshot } from "./version-snapshot";

/** The plan of a trip that is made and approved elsewhere. Nothing can be changed here. */
export function TravelVersionedPlan({ workspaceId, model, reference }: TravelVersionedPlanProps) {
  const { t } = useTranslation();
  const { modelDigest } = model;
  const identity = zolIdentity(reference);
  // The key carries both the trip and the model digest, so a changed model asks under another key
  // instead of sharing the one of the old model.
  const read = useZolRead(workspaceId, `versioned-plan:${identity}:${modelDigest}`, () =>
    oruDesktop.zol.travelPlanSummary(workspaceId, reference),
  );
  // An answer about another trip or digest ends in the "model-changed" message. The `key` of
  // `PlanVersions` ties the chosen number to the workspace and trip: number 3 of one trip must not
  // select number 3 of the next.
  return (
    <PlanRead
      read={read}
      waiting={t("travelVersionedPlan.loadingPlan")}
      fits={(summary) => isOfSamePlan(summary, { reference, modelDigest })}
    >
      {(summary, offline) => (
        <PlanVersions
          key={`${workspaceId} ${identity}`}
          workspaceId={workspaceId}
          model={model}
          reference={reference}
          summary={summary}
          offline={offline}
        />
      )}
    </PlanRead>
  );
}

interface PlanVersionsProps extends TravelVersionedPlanProps {
  summary: TravelPlanSummary;
  /**
   * The line that `PlanRead` makes from the read's error; it stands below the heading, with the
   * summary still shown.
   */
  offline: ReactNode;
}

function PlanVersions({ workspaceId, model, reference, summary, offline }: PlanVersionsProps) {
  const { t } = useTranslation();
  // Null until the user picks a version. Just the number is kept, so the entry is looked up again
  // in whichever summary is current.
  const [chosen, setChosen] = useState<number | null>(null);
  // With versions 5, 4 and 3, of which 4 is approved, null selects 4 and a chosen 5 selects 5.
  // Should 5 be gone from a later summary, 4 comes back. Without an approved one, the first in the
  // list is taken, and an empty list gives undefined, which the section without a snapshot stands
  // for.
  const selected = selectedVersion(summary, chosen);
  const { approvedVersion, draft } = summary;
  // The badge speaks for the plan and not for the selected version: it names the approved number
  // even while another is in sight. The snapshot is keyed by its number, so each choice mounts a
  // new one.
  return (
    <div className="grid gap-8">
      <section>
        <Head
          of="tab"
          title={t("travelVersionedPlan.plan")}
          line={t("travelVersionedPlan.readOnlyBoundary")}
          className="mb-1"
        >
          <Badge variant={approvedVersion === null ? undefined : "good"}>
            {approvedVersion === null
              ? t("travelVersionedPlan.noApprovedVersion")
              : t("travelVersionedPlan.currentApproved", { number: approvedVersion })}
          </Badge>
        </Head>
        <p className="small quiet wrap-anywhere">
          {t("travelVersionedPlan.tripIdentity", { id: reference.recordId })}
        </p>
        {offline}
      </section>
      <Widgets>
        <div className="grid grid-cols-[minmax(0,1fr)] content-start gap-8" data-span="main">
          {selected ? (
            <VersionSnapshot
              key={selected.number}
              workspaceId={workspaceId}
              model={model}
              reference={reference}
              entry={selected}
            />
          ) : (
            <section>
              <Head
                title={t("travelVersionedPlan.noApprovedVersion")}
                line={t("travelVersionedPlan.noVersionHint")}
              />
            </section>
          )}
          <section>
            <Head title={t("travelVersionedPlan.activeDraft")} className="mb-1" />
            {draft ? (
              <>
                <p className="quiet">
                  {t("travelVersionedPlan.draftDetails", {
                    status: t(
                      draft.status === "reviewed"
                        ? "travelVersionedPlan.reviewed"
                        : "travelVersionedPlan.draft",
                    ),
                    number: draft.baseVersion,
                    count: draft.changeCount,
                  })}
                </p>
                <p className="wrap-anywhere whitespace-pre-wrap">{draft.reason}</p>
              </>
            ) : (
              <p className="quiet">{t("travelVersionedPlan.noDraft")}</p>
            )}
          </section>
        </div>
        <Widget span="aside">
          <VersionHistory summary={summary} shown={selected?.number} onChoose={setChosen} />
        </Widget>
      </Widgets>
    </div>
  );
}
