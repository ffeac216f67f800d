import { useAppStore } from "@renderer/store/app-store";
import type { PreviewTarget } from "@renderer/store/interface/preview-slice";
import { Image } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { type PreviewError, toPreviewLoadError } from "./preview-error";
import { NoContent, PreviewPane } from "./preview-pane";
import { useReadTarget } from "./use-read-target";

/** A data address, or why there is none. */
type Picture = string | PreviewError;

const UNSUPPORTED: PreviewError = { key: "imageViewer.unsupportedFile" };

async function readPicture({ path, name }: PreviewTarget): Promise<Picture> {
  try {
    const file = await oruDesktop.files.readAttachment(path);
    if (file.kind === "image") return `data:${file.image.mimeType};base64,${file.image.data}`;
    // As a picture, a drawing runs none of its scripts.
    return /\.svg$/i.test(name)
      ? `data:image/svg+xml;charset=utf-8,${encodeURIComponent(file.content)}`
      : UNSUPPORTED;
  } catch (error) {
    return toPreviewLoadError(error, "imageViewer.readFailed");
  }
}

export function ImageViewer() {
  const target = useAppStore((state) => state.previewTarget);
  return target?.kind === "image" && <PicturePane target={target} />;
}

function PicturePane({ target }: { target: PreviewTarget }) {
  const { t } = useTranslation();
  const read = useReadTarget(target, readPicture);
  const [undrawable, setUndrawable] = useState<Picture>();
  const picture = read === undrawable ? UNSUPPORTED : read;
  return (
    <PreviewPane
      aria-label={target.name}
      icon={Image}
      path={target.name}
      closeLabel={t("imageViewer.closeTitle")}
    >
      {typeof picture === "string" ? (
        <div className="flex min-h-0 flex-1 items-center justify-center p-4">
          <img
            className="max-h-full max-w-full object-contain"
            src={picture}
            alt={target.name}
            onError={() => setUndrawable(picture)}
          />
        </div>
      ) : (
        <NoContent error={picture} />
      )}
    </PreviewPane>
  );
}
