/*
 * The form in which a record is written or changed. What is typed goes to the records store with
 * each keystroke and comes back as the draft, so the form holds no text itself. Saving is left to
 * the caller through onSave, while cancelling goes to the store, after a question if something was
 * typed. An open request makes the fields read-only when it is this draft's own.
 */
import { Button } from "@renderer/kit/button";
import { Field, TextArea } from "@renderer/kit/field";
import { Head } from "@renderer/kit/head";
import { Toolbar } from "@renderer/kit/toolbar";
import { askDiscard } from "@renderer/records/ask-discard";
import { noteOpenForm } from "@renderer/util/open-forms";
import { MAX_FAMILY_NOTES_LENGTH, MAX_FAMILY_TITLE_LENGTH } from "@shared/records/family-records";
import { useEffect } from "react";
import { useTranslation } from "react-i18next";
import type { OwnedRecords, OwnedRecordsState } from "./owned-records";
import { isTyped, type RecordDraft } from "./record-draft";

interface OwnedRecordEditorProps {
  records: OwnedRecords;
  state: OwnedRecordsState;
  draft: RecordDraft;
  autoFocus: boolean;
  /** The record has changed since: a save could only be refused. */
  overtaken: boolean;
  onSave(): void;
}

export function OwnedRecordEditor(props: OwnedRecordEditorProps) {
  const { records, state, draft, autoFocus, overtaken, onSave } = props;
  const { t } = useTranslation();
  // An open request disables Cancel whichever draft it belongs to, since its outcome is not yet
  // known.
  const { saving, openRequest } = state;
  // The record is null for a new one, which sets the heading and the shared scope. The requestId
  // ties the draft to a send: with request a open, a draft carrying a is read-only, while one with
  // another id or none can still be typed in.
  const { record, title, notes, requestId } = draft;
  // Otherwise a change of the connection would take the whole area away, with what is typed.
  useEffect(noteOpenForm, []);
  /** What is typed after it was sent would be lost once the receipt is there. */
  const isSent = openRequest !== null && openRequest === requestId;

  // Save needs a title with more than spaces in it, as the check is on the trimmed text.
  return (
    <form
      className="grid grid-cols-[minmax(0,1fr)] gap-4"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page anew.
        event.preventDefault();
        onSave();
      }}
    >
      <Head
        of="group"
        className="mb-0"
        title={t(record ? "familyOffice.editRecord" : "familyOffice.addRecord")}
        line={t("familyOffice.recordScope", { scope: record?.accessClass ?? "shared" })}
      />
      <Field
        label={t("familyOffice.recordTitle")}
        maxLength={MAX_FAMILY_TITLE_LENGTH}
        value={title}
        readOnly={isSent}
        autoFocus={autoFocus}
        onChange={(event) => records.type({ title: event.target.value })}
      />
      <TextArea
        label={t("familyOffice.recordNotes")}
        rows={5}
        maxLength={MAX_FAMILY_NOTES_LENGTH}
        value={notes}
        readOnly={isSent}
        onChange={(event) => records.type({ notes: event.target.value })}
      />
      <Toolbar>
        <Button type="submit" variant="primary" busy={saving} disabled={overtaken || title.trim() === ""}>
          {t("familyOffice.saveRecord")}
        </Button>
        <Button
          disabled={saving || openRequest !== null}
          onClick={() => (isTyped(draft) ? askDiscard(records.cancel) : records.cancel())}
        >
          {t("familyOffice.cancelEdit")}
        </Button>
      </Toolbar>
    </form>
  );
}
