/*
 * Fetches the original of a file record on request and previews it, or saves it. Both buttons
 * share one call state, so they are disabled together and report errors in the same spot. A change
 * of the workspace's records clears the preview and the error, since the bytes shown may no longer
 * be current.
 */
import { Button } from "@renderer/kit/button";
import { Toolbar } from "@renderer/kit/toolbar";
import { useCall } from "@renderer/util/use-call";
import type { ZolReference } from "@shared/content/workspace-references";
import type { FileReply } from "@shared/records/record-replies";
import { useEffect, useEffectEvent, useState } from "react";
import { useTranslation } from "react-i18next";
import { saveOriginal } from "./save-original";
import { onRecordsChanged } from "./use-zol-read";
import { ZolErrorMessage } from "./zol-error-message";

/**
 * Counted in UTF-16 units of the decoded text, not in bytes. It limits what is drawn; the whole
 * file has been fetched and decoded by then.
 */
const MAX_PREVIEW_LENGTH = 20_000;
/** Types that are drawn, since none of them can run a program. */
const IMAGE_TYPES = ["image/png", "image/jpeg", "image/gif", "image/webp"];

interface FileActionsProps {
  workspaceId: string;
  reference: ZolReference;
  title: string;
}

/** Shows and saves the original of a file record. Give it a key that changes with the record. */
export function FileActions({ workspaceId, reference, title }: FileActionsProps) {
  const { t } = useTranslation();
  const [file, setFile] = useState<FileReply | null>(null);
  const { busy, error, call, reset } = useCall();

  const startOver = useEffectEvent(() => {
    setFile(null);
    reset();
  });
  // The returned function ends the subscription on unmount or when the workspace changes. A change
  // of the record alone doesn't run this, hence the need for a key.
  useEffect(() => onRecordsChanged([workspaceId], () => startOver()), [workspaceId]);

  // A failed call leaves an earlier preview in place, with the error above it.
  async function preview() {
    const reply = await call(() => oruDesktop.zol.file(workspaceId, reference));
    if (reply?.ok) setFile(reply.value);
  }

  return (
    <div className="grid grid-cols-1 gap-3">
      <Toolbar>
        <Button disabled={busy} onClick={preview}>
          {t("zol.previewOriginal")}
        </Button>
        <Button disabled={busy} onClick={() => call(() => saveOriginal(workspaceId, reference))}>
          {t("zol.downloadOriginal")}
        </Button>
      </Toolbar>
      {error && <ZolErrorMessage error={error} />}
      {file && <FilePreview file={file} title={title} />}
    </div>
  );
}

function FilePreview({ file: { mime, bytes }, title }: { file: FileReply; title: string }) {
  const { t } = useTranslation();
  // An image type outside the list, such as image/svg+xml, falls through to the note that there is
  // no preview.
  if (IMAGE_TYPES.includes(mime))
    return <img className="max-w-full rounded-card" src={`data:${mime};base64,${bytes}`} alt={title} />;
  if (!mime?.startsWith("text/")) return <p className="quiet">{t("zol.noPreview")}</p>;
  return (
    <pre className="max-h-96 overflow-auto whitespace-pre-wrap wrap-anywhere">
      {textOf(bytes).slice(0, MAX_PREVIEW_LENGTH)}
    </pre>
  );
}

/**
 * `atob` gives one character per byte, so text beyond ASCII has to be decoded again: "é" arrives
 * as the bytes C3 A9, which the UTF-8 decoder joins into one letter.
 */
function textOf(base64: string): string {
  const bytes = Uint8Array.from(atob(base64), (character) => character.charCodeAt(0));
  return new TextDecoder().decode(bytes);
}
