import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import { workspaceExperience } from "@shared/records/workspace-experience";
import type { ZolModel } from "@shared/records/zol-model";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { ReadErrorMessage } from "../zol-error-message";
import { BriefEditor } from "./brief-editor";
import type { BriefState } from "./brief-states";
import { OperationsRecovery } from "./operations-recovery";
import { useOperationState } from "./use-operation-state";

interface SharedBriefProps {
  workspaceId: string;
  model: ZolModel;
  /** The record that the brief is about. */
  reference: ZolReference;
  title?: string;
  /** Stands for a brief in which nothing is written. */
  emptyHint?: string;
  /** Without empty sections. */
  compact?: boolean;
  /** The page around it offers to resume the record's lost requests. */
  recovered?: boolean;
}

const isWritten = ({ text }: { text: string }) => text.trim() !== "";

/** What the team has written about a record for each other. */
export function SharedBrief({
  workspaceId,
  model,
  reference,
  title,
  emptyHint,
  compact = false,
  recovered = false,
}: SharedBriefProps) {
  const { t } = useTranslation();
  const { value: brief, error } = useOperationState(workspaceId, `brief:${zolIdentity(reference)}`, {
    kind: "brief",
    reference,
  });
  const [edited, setEdited] = useState<BriefState | null>(null);
  const isTravel = workspaceExperience(model).kind === "travel";
  const heading = title ?? t(isTravel ? "workspaceOps.agencyBrief" : "workspaceOps.teamBrief");
  const audience = t(isTravel ? "workspaceOps.sharedHint" : "workspaceOps.teamSharedHint");

  return (
    <section data-navigation-ready={brief !== null || error !== null}>
      <Head title={heading} line={audience}>
        {brief && !error && (
          <Button variant="bare" onClick={() => setEdited(brief)}>
            {t("workspaceOps.editBrief")}
          </Button>
        )}
      </Head>
      <div className="grid gap-3">
        <ReadErrorMessage error={error} value={brief} />
        {brief && <BriefText brief={brief} emptyHint={emptyHint} compact={compact} />}
        {!recovered && <OperationsRecovery workspaceId={workspaceId} reference={reference} />}
      </div>
      {edited && (
        <BriefEditor
          workspaceId={workspaceId}
          model={model}
          initial={edited}
          title={heading}
          hint={audience}
          close={() => setEdited(null)}
        />
      )}
    </section>
  );
}

interface BriefTextProps {
  brief: BriefState;
  emptyHint?: string;
  compact: boolean;
}

function BriefText({ brief: { data }, emptyHint, compact }: BriefTextProps) {
  const { t } = useTranslation();
  const { sections, updatedBy, updatedAt } = data;
  if (emptyHint && !sections.some(isWritten)) return <p className="quiet">{emptyHint}</p>;
  return (
    <>
      {(compact ? sections.filter(isWritten) : sections).map(({ label, text }, index) => (
        <div key={index}>
          <h3 className="strong">{label}</h3>
          {text ? (
            <p className="read whitespace-pre-wrap wrap-anywhere">{text}</p>
          ) : (
            <p className="quiet">{t("workspaceOps.emptySection")}</p>
          )}
        </div>
      ))}
      {updatedBy && (
        <p className="small quiet">
          {t("workspaceOps.updatedBy", { name: updatedBy, date: updatedAt ?? "" })}
        </p>
      )}
    </>
  );
}
