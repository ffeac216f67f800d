/*
 * Shows one revision of a stored file in a dialog, and offers its original, a link to it and the
 * places that refer to it. The chosen revision is the state that the rest follows: it decides
 * which content is read and which history entry is described below. Failures of the reads, the
 * copying, the opening and the restoring all end in the same notice. When the file's state is not
 * "ready", a warning offers to put the saved revision back, and a successful restore closes the
 * dialog.
 */
import { Button } from "@renderer/kit/button";
import { LongDialog } from "@renderer/kit/long-dialog";
import { Notice } from "@renderer/kit/notice";
import { Select } from "@renderer/kit/select";
import { StoredText } from "@renderer/kit/stored-text";
import { Toolbar } from "@renderer/kit/toolbar";
import { Waiting } from "@renderer/kit/waiting";
import { pageReference } from "@renderer/references/follow-reference";
import { ReferenceBacklinks } from "@renderer/references/reference-backlinks";
import { copyText } from "@renderer/util/clipboard";
import { localTime } from "@renderer/util/local-time";
import { useCall } from "@renderer/util/use-call";
import type { ContentItem, ContentReadResult, RevisionEntry } from "@shared/content/types";
import { type ContentReference, referenceURL } from "@shared/content/workspace-references";
import { Copy, Download, FolderOpen } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { useContentRead } from "../use-content-read";
import { confirmReplacing } from "./confirm-replacing";
import { useFileRevision } from "./use-file-revision";

interface ContentFilePreviewProps {
  /** The store that holds the file. */
  workspaceId: string;
  item: ContentItem;
  onClose(): void;
}

/** A stored file as it is or was, with its links and a way to its original. */
export function ContentFilePreview({ workspaceId, item, onClose }: ContentFilePreviewProps) {
  const { t } = useTranslation();
  // Starts at the item's own revision and is changed by the select alone; an item that arrives
  // later with a higher revision does not move it.
  const [revision, setRevision] = useState(item.revision);
  // Nothing sets this back, so the notice stays until the dialog is closed, even if a later try
  // succeeds.
  const [failed, setFailed] = useState(false);
  const fail = () => setFailed(true);
  const { busy, call } = useCall();
  const { content, history } = useFileRevision(workspaceId, item.id, revision, fail);

  // Undefined until the store has been read; the copy button and the backlinks are left out for
  // that long.
  const reference = useFileReference(workspaceId, item.id);

  async function copyLink() {
    if (reference && !(await copyText(referenceURL(reference)))) fail();
  }

  async function open() {
    const reply = await call(() => oruDesktop.content.open(workspaceId, item.id));
    if (reply && !reply.ok) fail();
  }

  return (
    <LongDialog
      eyebrow={t("contentLibrary.filePreview")}
      title={item.name}
      line={t("contentLibrary.fileSize", { size: item.size })}
      closeLabel={t("workspaceContent.close")}
      onClose={onClose}
      above={failed && <Notice variant="bad">{t("workspaceContent.errors.storage")}</Notice>}
    >
      <div className="grid gap-4">
        {content ? (
          <FileContent name={item.name} content={content} />
        ) : (
          <Waiting>{t("workspaceContent.loading")}</Waiting>
        )}
        <Toolbar>
          <RevisionChoice history={history} revision={revision} onChoose={setRevision} />
          <Button icon={item.original ? Download : FolderOpen} busy={busy} onClick={open}>
            {t(item.original ? "hosted.downloadOriginal" : "workspaceContent.showInFolder")}
          </Button>
          {reference && (
            <Button variant="bare" icon={Copy} onClick={copyLink}>
              {t("contentReferences.copyLink")}
            </Button>
          )}
        </Toolbar>
        <RevisionOrigin entry={history.find((entry) => entry.revision === revision)} />
        {reference && <ReferenceBacklinks reference={reference} />}
        {content && item.fileState !== "ready" && (
          <RestoreSaved
            workspaceId={workspaceId}
            item={item}
            diskDigest={content.diskDigest}
            onFailure={fail}
            onRestored={onClose}
          />
        )}
      </div>
    </LongDialog>
  );
}

/** Only a picture or plain text, never anything that could run or load something. */
function FileContent({ name, content }: { name: string; content: ContentReadResult }) {
  // A picture goes before text when there are both. It is drawn through an img element, where even
  // an SVG runs no scripts.
  const { t } = useTranslation();
  const { imageDataUrl, body } = content;
  if (imageDataUrl) {
    return (
      <img className="max-h-[50vh] max-w-full rounded-chip object-contain" src={imageDataUrl} alt={name} />
    );
  }
  // Compared with null on purpose: an empty text file has the body "" and is shown as empty text,
  // not as one without a preview.
  if (body === null) return <p className="quiet">{t("contentLibrary.previewUnavailable")}</p>;
  return <StoredText tall>{body}</StoredText>;
}

interface RevisionChoiceProps {
  history: RevisionEntry[];
  revision: number;
  onChoose(revision: number): void;
}

/**
 * The select knows strings only, so a revision such as 3 goes in as "3" and comes back through
 * Number. With an empty history there are no options.
 */
function RevisionChoice({ history, revision, onChoose }: RevisionChoiceProps) {
  const { t, i18n } = useTranslation();
  return (
    <Select
      aria-label={t("workspaceContent.history")}
      value={String(revision)}
      options={history.map(({ revision, at }) => ({
        value: String(revision),
        label: t("workspaceContent.revisionAt", { revision, date: localTime(at, i18n.language) }),
      }))}
      onChange={(chosen) => onChoose(Number(chosen))}
    />
  );
}

function RevisionOrigin({ entry }: { entry: RevisionEntry | undefined }) {
  const { t } = useTranslation();
  // The entry is undefined while the history doesn't hold the chosen revision. One with neither an
  // actor nor metadata has nothing to tell; with just one of them, the filter below keeps the
  // separator away.
  if (!entry?.actor && !entry?.metadata) return null;
  return (
    <p className="small quiet">
      {[entry.actor && t("hosted.recordedBy", { actor: entry.actor }), entry.metadata?.name]
        .filter(Boolean)
        .join(" · ")}
    </p>
  );
}

/** Links name the store by its own id, which only the store can tell. */
function useFileReference(workspaceId: string, itemId: string): ContentReference | undefined {
  const store = useContentRead(workspaceId, () => oruDesktop.content.get(workspaceId));
  // Either false, undefined or the id, so a read that is pending or has failed gives no reference
  // rather than one with the wrong store in it.
  const ownerId = store?.ok && store.value.contentWorkspaceId;
  return ownerId ? { ...pageReference(ownerId, itemId), targetKind: "file" } : undefined;
}

interface RestoreSavedProps {
  workspaceId: string;
  item: ContentItem;
  diskDigest: string | null;
  onFailure(): void;
  onRestored(): void;
}

/** Puts the current saved revision back, unless the file has changed again since the user saw it. */
function RestoreSaved({ workspaceId, item, diskDigest, onFailure, onRestored }: RestoreSavedProps) {
  const { t } = useTranslation();
  const { busy, call } = useCall();

  async function restore() {
    // This is the item's revision, not the one chosen in the select: with an item at revision 5
    // and revision 3 on view, 5 is still what is sent.
    const { id, revision: expectedRevision, name } = item;
    // Without a digest there is no file to overwrite, and this goes on without asking.
    if (!(await confirmReplacing(name, diskDigest))) return;
    // The digest is the one that came with the content on view. It goes along with the revision,
    // so that the command names both the saved state and the state on disk that the user decided
    // about.
    const reply = await call(() =>
      oruDesktop.content.command(workspaceId, {
        type: "reconcile",
        id,
        expectedRevision,
        diskDigest,
        action: "restore-saved",
      }),
    );
    // With no reply at all, neither callback runs and the warning stays with its button.
    if (reply?.ok) onRestored();
    else if (reply) onFailure();
  }

  return (
    <Notice
      variant="warn"
      action={
        <Button size="short" busy={busy} onClick={restore}>
          {t("workspaceContent.restoreSaved")}
        </Button>
      }
    >
      {t("workspaceContent.externalChange")}
    </Notice>
  );
}
