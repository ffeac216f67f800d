import { useAppStore } from "@renderer/store/app-store";
import type { PreviewTarget } from "@renderer/store/interface/preview-slice";
import { PDF_PREVIEW_PARTITION } from "@shared/shell/preview-element";
import { FileText } from "lucide-react";
import { useTranslation } from "react-i18next";
import { EmbeddedView } from "./embedded-view";
import { toFileUrl } from "./file-url";
import { type PreviewError, toPreviewLoadError } from "./preview-error";
import { NoContent, PreviewPane } from "./preview-pane";
import { TextPreview } from "./text-preview";
import { useReadTarget } from "./use-read-target";

const BARE_VIEWER = "#toolbar=0&navpanes=0";

export function FilePreview() {
  const target = useAppStore((state) => state.previewTarget);
  if (target?.kind !== "code") return null;
  const displayPath = target.relativePath || target.name;
  const Preview = /\.pdf$/i.test(displayPath) ? PdfPreview : TextPreview;
  return <Preview key={target.path} target={target} displayPath={displayPath} />;
}

/** The viewer would only stay blank for a file that it can't have. */
async function findPdf({ path }: PreviewTarget): Promise<string | PreviewError> {
  try {
    return (await oruDesktop.files.exists(path)) ? toFileUrl(path) : { key: "files.preview.missing" };
  } catch (error) {
    return toPreviewLoadError(error, "files.preview.readFailed");
  }
}

function PdfPreview({ target, displayPath }: { target: PreviewTarget; displayPath: string }) {
  const { t } = useTranslation();
  const url = useReadTarget(target, findPdf);
  return (
    <PreviewPane
      aria-label={t("files.preview.label")}
      icon={FileText}
      path={displayPath}
      closeLabel={t("files.preview.closeTitle")}
    >
      {typeof url === "string" ? (
        <EmbeddedView partition={PDF_PREVIEW_PARTITION} src={url + BARE_VIEWER} label={target.name} />
      ) : (
        <NoContent error={url} />
      )}
    </PreviewPane>
  );
}
