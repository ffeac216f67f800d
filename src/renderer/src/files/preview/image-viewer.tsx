import { SvgPicture } from "@renderer/markdown/code/svg-picture";
import { useAppStore } from "@renderer/store/app-store";
import type { PreviewTarget } from "@renderer/store/interface/preview-slice";
import { Image } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { type PreviewError, toPreviewLoadError } from "./preview-error";
import { NoContent, PreviewPane } from "./preview-pane";
import { useReadTarget } from "./use-read-target";

/** A data address, a drawing's own text, or why there is neither. */
type Picture = { src: string } | { svg: string } | PreviewError;

const UNSUPPORTED: PreviewError = { key: "imageViewer.unsupportedFile" };

async function readPicture({ path, name }: PreviewTarget): Promise<Picture> {
  try {
    const file = await oruDesktop.files.readAttachment(path);
    if (file.kind === "image") return { src: `data:${file.image.mimeType};base64,${file.image.data}` };
    return /\.svg$/i.test(name) ? { svg: file.content } : UNSUPPORTED;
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
  const [undrawable, setUndrawable] = useState<Picture | null>();
  const picture = read && read === undrawable ? UNSUPPORTED : read;
  const looks = {
    className: "max-h-full max-w-full object-contain",
    alt: target.name,
    onFail: () => setUndrawable(read),
  };
  return (
    <PreviewPane
      aria-label={target.name}
      icon={Image}
      path={target.name}
      closeLabel={t("imageViewer.closeTitle")}
    >
      {picture && ("src" in picture || "svg" in picture) ? (
        <div className="flex min-h-0 flex-1 items-center justify-center p-4">
          {"svg" in picture ? (
            <SvgPicture svg={picture.svg} {...looks} />
          ) : (
            <img src={picture.src} alt={looks.alt} className={looks.className} onError={looks.onFail} />
          )}
        </div>
      ) : (
        <NoContent error={picture} />
      )}
    </PreviewPane>
  );
}
