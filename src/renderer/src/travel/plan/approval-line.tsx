/*
 * Puts the approver, the client and the local time of a staff approval into one translated line.
 */
import { localTime } from "@renderer/util/local-time";
import type { StaffApproval } from "@shared/records/trip-operation-state";
import { useTranslation } from "react-i18next";

/** Who approved a plan, for whom, and when. */
export function ApprovalLine({ approval: { by, clientName, at } }: { approval: StaffApproval }) {
  const { t, i18n } = useTranslation();
  // Dates fall back to English as long as i18next has not resolved a language.
  const date = localTime(at, i18n.resolvedLanguage ?? "en");
  return <p className="small quiet">{t("tripOps.staffApproval", { name: by, client: clientName, date })}</p>;
}
