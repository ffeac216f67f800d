import { DropOverlay } from "@renderer/kit/drop-overlay";
import { FileInput } from "lucide-react";
import { useTranslation } from "react-i18next";

/** While documents are dragged over a window that would take them. */
export function IntakeDropOverlay() {
  const { t } = useTranslation();
  return <DropOverlay icon={FileInput} title={t("intake.drop")} />;
}
