/*
 * Reads one revision of a file and shows the first thing that applies: an error, a waiting line,
 * an image, the text, or a button that opens the file elsewhere. The read starts when the excerpt
 * appears and again when the workspace, item or revision changes.
 */
import { contentErrorText } from "@renderer/content/content-errors";
import { useContentConnection } from "@renderer/hosted/use-hosted-connection";
import { Button } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import { Waiting } from "@renderer/kit/waiting";
import { NOTHING_READ, ReadLifecycle, type ReadState } from "@renderer/util/read-lifecycle";
import { useCall } from "@renderer/util/use-call";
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

  // Each set of ids has a reader of its own, and React disposes the former one before the next
  // starts. The promise is not awaited, because the outcome arrives through `setState`.
  useEffect(() => {
    const reader = new ReadLifecycle(() => oruDesktop.content.read(workspaceId, itemId, revision), setState);
    void reader.load();
    return () => reader.dispose();
  }, [workspaceId, itemId, revision]);

  if (error) return <p role="status">{t("contentReferences.unavailable")}</p>;
  if (!value) return <Waiting>{t("workspaceContent.loading")}</Waiting>;
  if (value.imageDataUrl) return <img className="max-w-full rounded-chip" src={value.imageDataUrl} alt="" />;
  // Only null means that there is no text to show. An empty file has the body "" and is drawn as
  // empty text.
  if (value.body === null) return <Unreadable workspaceId={workspaceId} itemId={itemId} />;
  return <p className="code whitespace-pre-wrap wrap-anywhere">{value.body}</p>;
}

/** What can't be shown here opens in a program of its own. */
function Unreadable({ workspaceId, itemId }: Pick<FileExcerptProps, "workspaceId" | "itemId">) {
  const { t } = useTranslation();
  // The connection decides only what the button says; the call behind it is the same either way.
  const { connection } = useContentConnection(workspaceId);
  const { busy, error, call } = useCall();
  return (
    <div className="grid justify-items-start gap-3">
      <p className="quiet">{t("contentLibrary.previewUnavailable")}</p>
      <Button busy={busy} onClick={() => call(() => oruDesktop.content.open(workspaceId, itemId))}>
        {t(connection ? "hosted.downloadOriginal" : "workspaceContent.showInFolder")}
      </Button>
      {error && <Notice variant="bad">{t(contentErrorText(error))}</Notice>}
    </div>
  );
}
