import { Waiting } from "@renderer/kit/waiting";
import { NOTHING_READ, ReadLifecycle, type ReadState } from "@renderer/util/read-lifecycle";
import type { ContentReadResult } from "@shared/content/types";
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";

interface FileExcerptProps {
  workspaceId: string;
  itemId: string;
  revision: number | undefined;
}

/** One revision never changes, so it is read only once, however large it is. */
export function FileExcerpt({ workspaceId, itemId, revision }: FileExcerptProps) {
  const { t } = useTranslation();
  const [{ value, error }, setState] = useState<ReadState<ContentReadResult>>(NOTHING_READ);

  useEffect(() => {
    const reader = new ReadLifecycle(() => oruDesktop.content.read(workspaceId, itemId, revision), setState);
    void reader.load();
    return () => reader.dispose();
  }, [workspaceId, itemId, revision]);

  if (error) return <p role="status">{t("contentReferences.unavailable")}</p>;
  if (!value) return <Waiting>{t("workspaceContent.loading")}</Waiting>;
  if (value.imageDataUrl) return <img className="max-w-full rounded-chip" src={value.imageDataUrl} alt="" />;
  if (value.body === null) return <p className="quiet">{t("contentLibrary.previewUnavailable")}</p>;
  return <p className="code whitespace-pre-wrap wrap-anywhere">{value.body}</p>;
}
