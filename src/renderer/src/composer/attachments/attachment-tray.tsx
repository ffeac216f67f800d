/*
 * Renders the state of the attachment store: the error, a warning about files that the host
 * couldn't keep, the reading progress and one chip for each attachment. The tray subscribes to the
 * whole store and passes the list down, while the chips are memoised and so stay as they are when
 * only the error or the count of reads changes. Closing the error or removing a chip writes to the
 * store and then asks for the focus in the composer.
 */
import { cx } from "@renderer/kit/class-names";
import { IconButton } from "@renderer/kit/icon-button";
import { Notice } from "@renderer/kit/notice";
import { Spinner } from "@renderer/kit/spinner";
import { requestComposerFocus } from "@renderer/store/interface/composer-focus";
import type { ChatAttachment } from "@shared/files/attachment-rules";
import { CircleAlert, FileText, X } from "lucide-react";
import { memo, useEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { attachmentLabel } from "./attachment-label";
import { removeAttachment, setAttachError, useAttachments } from "./attachment-store";
import styles from "./attachments.module.css";
import { useUnkept } from "./kept-attachments";

/**
 * The close button vanishes together with the error, so the focus needs a new place.
 */
function closeError() {
  setAttachError(null);
  requestComposerFocus();
}

/** Above the text: what could not be attached, what is being read and what waits to be sent. */
export function AttachmentTray() {
  const { t } = useTranslation();
  const { attachments, error, pendingReads } = useAttachments();
  const unkept = useUnkept();
  // `useUnkept` covers the files of all composers, so only those shown in this tray are picked
  // out.
  const endangered = attachments.filter(({ path }) => Object.hasOwn(unkept, path));
  // Several files share one notice, which names them all but gives the reason of the first: if
  // a.txt and b.txt were not kept, both names appear with the reason for a.txt.
  const reason = unkept[endangered[0]?.path ?? ""];
  return (
    <>
      {error && (
        <Notice
          variant="bad"
          icon={CircleAlert}
          className={styles.attachError}
          action={<IconButton icon={X} size="short" label={t("common.close")} onClick={closeError} />}
        >
          {error}
        </Notice>
      )}
      {reason && (
        <Notice variant="warn" icon={CircleAlert} className={styles.attachError}>
          {t("chat.attach.notKept", { names: endangered.map(({ name }) => name).join(", "), reason })}
        </Notice>
      )}
      {pendingReads > 0 && (
        <p className={cx("small quiet", styles.attachProgress)} role="status">
          <Spinner tiny />
          {t("chat.attach.reading")}
        </p>
      )}
      {attachments.length > 0 && <AttachmentChips attachments={attachments} />}
    </>
  );
}

function AttachmentChips({ attachments }: { attachments: ChatAttachment[] }) {
  const list = useRef<HTMLUListElement>(null);
  // Compared as an object. Removing or replacing an earlier file leaves the last one the same, so
  // the list doesn't scroll; adding a file, or renewing or removing the last one, does scroll it.
  const newest = attachments.at(-1);
  // In a full tray a new file would arrive out of sight.
  useEffect(() => {
    if (newest) list.current?.scrollTo({ top: list.current.scrollHeight });
  }, [newest]);

  return (
    <ul ref={list} className={cx("scroll", styles.attachChips)}>
      {attachments.map((attachment) => (
        <AttachmentChip
          key={attachment.path}
          attachment={attachment}
          label={attachmentLabel(attachment, attachments)}
        />
      ))}
    </ul>
  );
}

interface ChipProps {
  attachment: ChatAttachment;
  /**
   * Worked out by the parent, because it can depend on the other attachments. As a string it is
   * compared by its value, so an unchanged label doesn't render the chip anew.
   */
  label: string;
}

// Memoised: an image's address can be tens of megabytes long.
const AttachmentChip = memo(function AttachmentChip({ attachment, label }: ChipProps) {
  const { t } = useTranslation();
  const { path } = attachment;

  function remove() {
    // Paths are unique in the store, so this takes out just this chip, and with it the button that
    // was pressed.
    removeAttachment(path);
    requestComposerFocus();
  }

  return (
    <li className={styles.attachChip} data-kind={attachment.kind} data-tooltip={label}>
      {attachment.kind === "image" ? (
        <img
          src={`data:${attachment.image.mimeType};base64,${attachment.image.data}`}
          alt={label}
          decoding="async"
          draggable={false}
        />
      ) : (
        <>
          <FileText className="icon" />
          <span className="cut">{label}</span>
        </>
      )}
      <button type="button" aria-label={`${t("common.remove")}: ${label}`} onClick={remove}>
        <X className="icon tiny" />
      </button>
    </li>
  );
});
