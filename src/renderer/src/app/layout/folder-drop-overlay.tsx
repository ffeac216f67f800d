import { EmptyState } from "@renderer/kit/empty-state";
import { FolderOpen } from "lucide-react";
import { useTranslation } from "react-i18next";

export function FolderDropOverlay() {
  const { t } = useTranslation();
  return (
    <div className="scrim pointer-events-none z-(--z-drop)" role="status" aria-live="polite">
      <EmptyState
        icon={FolderOpen}
        title={t("app.dropFolder.title")}
        className="popover rounded-sheet px-12 shadow-high"
      >
        {t("app.dropFolder.description")}
      </EmptyState>
    </div>
  );
}
