import { useAppStore } from "@renderer/store/app-store";
import { PDF_PREVIEW_PARTITION } from "@shared/shell/preview-element";
import { FileText } from "lucide-react";
import { useTranslation } from "react-i18next";
import { EmbeddedView } from "./embedded-view";
import { toFileUrl } from "./file-url";
import { PreviewPane } from "./preview-pane";
import { TextPreview } from "./text-preview";

const BARE_VIEWER = "#toolbar=0&navpanes=0";

export function FilePreview() {
  const { t } = useTranslation();
  const target = useAppStore((state) => state.previewTarget);
  if (target?.kind !== "code") return null;
  const displayPath = target.relativePath || target.name;
  if (!/\.pdf$/i.test(displayPath))
    return <TextPreview key={target.path} target={target} displayPath={displayPath} />;
  return (
    <PreviewPane
      aria-label={t("files.preview.label")}
      icon={FileText}
      path={displayPath}
      closeLabel={t("files.preview.closeTitle")}
    >
      <EmbeddedView
        partition={PDF_PREVIEW_PARTITION}
        src={toFileUrl(target.path) + BARE_VIEWER}
        label={target.name}
      />
    </PreviewPane>
  );
}
