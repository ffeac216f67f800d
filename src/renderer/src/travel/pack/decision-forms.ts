import type { Translate } from "@shared/i18n/translate";
import type { FlatRow } from "@shared/records/travel-operations";
import { travelText } from "@shared/travel/travel-values";
import type { TravelOperationSpec } from "../forms/travel-operation-spec";

const TEXTS = ["question", "choice", "decision_maker", "alternatives", "rationale", "source"];

/** Records a decision: a new one, the answer to an open question, or one that takes the place of another. */
export function decisionForm(
  t: Translate,
  row?: FlatRow,
  supersedes = false,
  // Whoever records an answer says so: nothing counts as decided because a form was opened.
  status = "open",
): TravelOperationSpec {
  const texts = TEXTS.map((key) => [key, travelText(row ?? {}, key)]);
  return {
    action: "save-decision",
    title: t(supersedes ? "travelDecisions.supersede" : "travelDecisions.record"),
    fields: [
      { key: "question", label: t("travelDecisions.question"), required: true },
      {
        key: "status",
        label: t("travelOps.status"),
        type: "select",
        required: true,
        options: [
          { value: "open", label: t("travelDecisions.open") },
          { value: "decided", label: t("travelDecisions.decided") },
        ],
      },
      { key: "choice", label: t("travelDecisions.choice") },
      { key: "decision_maker", label: t("travelDecisions.maker") },
      { key: "alternatives", label: t("travelDecisions.alternatives"), type: "textarea" },
      { key: "rationale", label: t("travelDecisions.rationale"), type: "textarea" },
      { key: "source", label: t("travelOps.source") },
    ],
    initial: { ...Object.fromEntries(texts), status },
    extra: row && { [supersedes ? "supersedes_id" : "id"]: row.id },
  };
}
