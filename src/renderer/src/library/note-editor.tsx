/*
 * Takes the text of a first note, keeps it on the device while it is typed and hands it to the
 * caller's save, which decides where it goes. On success the stored draft is dropped, the editor
 * closes and the new page opens, provided the user is still where the save began. On failure the
 * editor stays open with its text and shows the error, with a way to restore the page if it lies
 * in the trash.
 */
import { openWorkspacePage } from "@renderer/content/guarded-navigation";
import { Button } from "@renderer/kit/button";
import { TextArea } from "@renderer/kit/field";
import { Notice } from "@renderer/kit/notice";
import { Toolbar } from "@renderer/kit/toolbar";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { RestorePageLink } from "@renderer/records/restore-page-link";
import { SignInNotice } from "@renderer/records/sign-in-notice";
import { zolErrorText } from "@renderer/records/zol-error-message";
import { readLocal } from "@renderer/util/local-storage";
import { keepText } from "@renderer/util/unsaved-text";
import { useCall } from "@renderer/util/use-call";
import { MAX_NOTE_LENGTH } from "@shared/records/travel-library";
import type { ZolResult } from "@shared/records/zol-result";
import { useState } from "react";
import { useTranslation } from "react-i18next";

export interface NoteProps {
  workspaceId: string;
  name: string;
  /**
   * Called by the close button and after a successful save. Closing does not discard the draft, so
   * the text is there again next time.
   */
  close(): void;
}

interface NoteEditorProps extends NoteProps {
  /** Under which this device keeps the text until it is saved. */
  draftKey: string;
  /** Answers the id of the page that holds the note. */
  save(note: string): Promise<ZolResult<string>>;
  saveLabel: string;
  placeholder?: string;
  /** What happens to the text. */
  hint?: string;
}

/**
 * Read straight from the store, not through a hook: submit needs the value at two moments, not the
 * one its render saw.
 */
const currentTarget = () => useContentNavigation.getState().target;

/** The first note on a subject, which becomes a page. */
export function NoteEditor({
  workspaceId,
  name,
  close,
  draftKey,
  save,
  saveLabel,
  placeholder,
  hint,
}: NoteEditorProps) {
  const { t } = useTranslation();
  // Read once on mount. Another draftKey needs a new mount to bring up its own text.
  const [text, setText] = useState(() => readLocal(draftKey) ?? "");
  // False once the device could not store the text, which swaps the hint for a warning that it
  // would be lost.
  const [isKept, setKept] = useState(true);
  const { busy, error, trashedPageId, call } = useCall();
  const isEmpty = !text.trim();

  function type(typed: string) {
    setText(typed);
    // The result is used at once, and setKept is handed over as well so that keepText can report
    // on its own.
    setKept(keepText(draftKey, typed, setKept));
  }

  async function saveAndForget(): Promise<ZolResult<string>> {
    // The draft as it was when sent. If the stored text is "Quiet in May" now and "Quiet in May,
    // closed Mondays" when the reply comes, the two differ and the longer one is kept.
    const draft = readLocal(draftKey);
    // A rejected promise becomes an ordinary failed reply, so it takes the same path to the error
    // notice as any other. It is not definitive, as the note may have been saved all the same.
    const reply = await save(text).catch(() => ({ ok: false, error: "storage", definitive: false }) as const);
    // The editor may have gone and come back meanwhile, and a new text been begun.
    if (reply.ok && readLocal(draftKey) === draft) keepText(draftKey, null);
    return reply;
  }

  async function submit() {
    // The disabled button does not cover every way in: restoring a trashed page calls submit too.
    if (isEmpty) return;
    // Taken before the wait, to be compared with the target after it.
    const visit = currentTarget();
    const reply = await call(saveAndForget);
    // Covers a missing reply as well; the text and its draft stay for another try.
    if (!reply?.ok) return;
    close();
    // Whoever has moved on stays there.
    if (currentTarget() === visit) void openWorkspacePage(workspaceId, name, reply.value);
  }

  // The field is disabled while saving, so the text shown stays the text that was sent.
  return (
    <form
      className="grid gap-3 [button+&]:mt-4"
      onSubmit={(event) => {
        event.preventDefault();
        void submit();
      }}
    >
      <TextArea
        // The user has just asked for it.
        autoFocus
        label={t("destinations.noteLabel")}
        rows={5}
        maxLength={MAX_NOTE_LENGTH}
        placeholder={placeholder}
        disabled={busy}
        value={text}
        onChange={({ target }) => type(target.value)}
      />
      {isKept ? (
        hint && (
          <p className="small quiet" role="status">
            {hint}
          </p>
        )
      ) : (
        <Notice variant="bad">{t("workspaceContent.draftFailed")}</Notice>
      )}
      {error && (
        <SignInNotice workspaceId={workspaceId} error={error}>
          <Notice
            variant="bad"
            action={
              trashedPageId && (
                <RestorePageLink workspaceId={workspaceId} pageId={trashedPageId} retry={submit} />
              )
            }
          >
            {/* Another member was first: no request has an id here. */}
            {t(error === "conflict" ? "workspaceContent.errors.conflict" : zolErrorText(error))}
          </Notice>
        </SignInNotice>
      )}
      <Toolbar>
        <Button disabled={busy} onClick={close}>
          {t("common.close")}
        </Button>
        <Button type="submit" variant="primary" busy={busy} disabled={isEmpty}>
          {busy ? t("destinations.saving") : saveLabel}
        </Button>
      </Toolbar>
    </form>
  );
}
