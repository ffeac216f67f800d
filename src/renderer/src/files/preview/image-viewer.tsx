import { useAppStore } from "@renderer/store/app-store";
import type { PreviewTarget } from "@renderer/store/interface/preview-slice";
import { Image } from "lucide-react";
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { type PreviewError, toPreviewLoadError } from "./preview-error";
import { NoContent, PreviewPane } from "./preview-pane";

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
  const { t } = useTranslation();
  const target = useAppStore(({ previewTarget }) => (previewTarget?.kind === "image" ? previewTarget : null));
  const [loaded, setLoaded] = useState<{ target: PreviewTarget; picture: Picture }>();

  useEffect(() => {
    let current = true;
    if (target) void readPicture(target).then((picture) => current && setLoaded({ target, picture }));
    return () => {
      current = false;
    };
  }, [target]);

  if (!target) return null;
  const picture = loaded?.target === target ? loaded.picture : null;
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
            onError={() => setLoaded({ target, picture: UNSUPPORTED })}
          />
        </div>
      ) : (
        <NoContent error={picture} />
      )}
    </PreviewPane>
  );
}
