/*
 * Shows the editor while a draft exists and the selected record otherwise, with the outcome of the
 * last command below either. The components read the `state` snapshot they are given and change it
 * through `records`, whose store passes an archive, restore or save on to the host. When a newer
 * revision of the record under edit has been read, it appears below the draft. Pressing on from
 * there calls `edit` again, which carries the typed texts over to the newer record.
 */
import { Button } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import { ignoreSecondClick } from "@renderer/kit/second-click";
import { Toolbar } from "@renderer/kit/toolbar";
import { useKeptFocus } from "@renderer/kit/use-kept-focus";
import { Waiting } from "@renderer/kit/waiting";
import { ReadErrorMessage } from "@renderer/records/zol-error-message";
import type { LiveRead } from "@renderer/util/use-live-read";
import type { FamilyRecord } from "@shared/records/family-records";
import { Archive, ArchiveRestore } from "lucide-react";
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { OwnedRecordDetails } from "./owned-record-details";
import { OwnedRecordEditor } from "./owned-record-editor";
import type { OwnedRecords, OwnedRecordsState } from "./owned-records";
import { type FamilyRights, mayChange } from "./record-rights";
import { WriteOutcome } from "./write-outcome";

interface OwnedRecordPaneProps {
  workspaceId: string;
  records: OwnedRecords;
  state: OwnedRecordsState;
  /**
   * What is read now, while `draft.record` stays as it was when the editor opened. The two are
   * compared to find a draft that was overtaken.
   */
  selected: LiveRead<FamilyRecord>;
  rights: FamilyRights;
}

/** The selected record, or what is typed of one, and what became of the last change. */
export function OwnedRecordPane(props: OwnedRecordPaneProps) {
  const { workspaceId, records, state, selected, rights } = props;
  const { draft } = state;
  const newer = overtakingRecord(state, selected.value);
  /** It was there when the user came, who may be reading far above it. */
  const [left] = useState(draft);
  const pane = useRef<HTMLDivElement>(null);
  // The pane itself is the focus target, which `tabIndex={-1}` allows from code without making it
  // a Tab stop. Its buttons get disabled, and editor and record replace each other, so a control
  // in it is a poor place to rely on.
  useKeptFocus(pane, () => pane.current, { whenDisabled: true });
  // For a new record the key is the count `begun`: two begun in a row have different keys, so the
  // second mounts a fresh editor. Going on from a newer revision keeps the record id, so the same
  // editor stays and gets the merged texts.
  return (
    <div
      ref={pane}
      tabIndex={-1}
      className="grid min-w-0 grid-cols-[minmax(0,1fr)] content-start gap-4 outline-none"
    >
      {draft ? (
        <OwnedRecordEditor
          // Each begins at its title, also where an empty one was still open.
          key={draft.record?.reference.recordId ?? state.begun}
          records={records}
          state={state}
          draft={draft}
          autoFocus={draft !== left}
          overtaken={newer !== null}
          onSave={() => records.save(rights)}
        />
      ) : (
        <Selected {...props} />
      )}
      <WriteOutcome workspaceId={workspaceId} records={records} state={state} />
      {newer && <Overtaken {...props} record={newer} />}
    </div>
  );
}

/** The record as another member has changed it since the editor opened. An open command may have done it, too. */
function overtakingRecord({ draft, openRequest }: OwnedRecordsState, record: FamilyRecord | null) {
  // Null for a new record, which nobody can have changed. Only revisions are compared and not ids,
  // so `selected` has to be the read of the record under edit.
  const before = draft?.record;
  // A draft opened at revision 4 is overtaken once 5 is read, and not while the read still has 4.
  // `submit` sets `openRequest` before it sends, so the user's own save, read back early, is not
  // taken for another member's.
  return before && record && record.revision > before.revision && openRequest === null ? record : null;
}

interface OvertakenProps extends OwnedRecordPaneProps {
  record: FamilyRecord;
}

/** What another member wrote can be read before the draft goes on from there. */
function Overtaken({ records, state, record, rights }: OvertakenProps) {
  // `edit` makes this record the base of the draft, so the next save expects its revision and no
  // longer the old one. An archived record has to be restored first. That command carries no
  // texts, so the draft outlasts it.
  const { t } = useTranslation();
  // After a refused save, `WriteOutcome` already shows this same conflict text. The notice here is
  // for a newer revision that was read before the user tried to save.
  return (
    <>
      {state.error !== "conflict" && <Notice variant="warn">{t("workspaceContent.errors.conflict")}</Notice>}
      <OwnedRecordDetails record={record}>
        {mayChange(record, rights) && (
          <Toolbar>
            {record.archived ? (
              <Button icon={ArchiveRestore} onClick={() => records.toggleArchived(record, rights)}>
                {t("familyOffice.restoreRecord")}
              </Button>
            ) : (
              <Button onClick={() => records.edit(record)}>{t("familyOffice.continueFromVersion")}</Button>
            )}
          </Toolbar>
        )}
      </OwnedRecordDetails>
    </>
  );
}

function Selected({ records, state, selected, rights }: OwnedRecordPaneProps) {
  const { t } = useTranslation();
  // `armed` belongs to the store and not to the button: selecting, editing or adding a record
  // clears it, so a first press on one record cannot archive the next.
  const { selectedId, armed, saving, openRequest } = state;
  const { value: record, error, loading } = selected;
  // Also seen after a new record is cancelled, because `add` clears the selection.
  if (selectedId === null) return <p className="quiet">{t("familyOffice.chooseRecord")}</p>;
  // A change of what was there before could only be refused.
  const isLocked = openRequest !== null || (record !== null && !records.isCurrent(record));
  // If a save from here led to revision 5 and the read still has 4, `isCurrent` is false and both
  // buttons stay disabled until 5 is read. `ignoreSecondClick` sits in the capture phase and so
  // runs before `onClick`, where one press arms and the next archives.
  return (
    <>
      {loading && !record && <Waiting>{t("family.loading")}</Waiting>}
      {error !== "unsupported" && <ReadErrorMessage error={error} value={record} />}
      {record && (
        <OwnedRecordDetails record={record}>
          {mayChange(record, rights) && (
            <Toolbar>
              {!record.archived && (
                <Button disabled={isLocked} onClick={() => records.edit(record)}>
                  {t("familyOffice.editRecord")}
                </Button>
              )}
              <Button
                icon={record.archived ? ArchiveRestore : Archive}
                variant={armed && !record.archived ? "danger" : "bare"}
                disabled={saving || isLocked}
                onClickCapture={ignoreSecondClick}
                onClick={() => records.toggleArchived(record, rights)}
              >
                {t(archiveLabel(record, armed))}
              </Button>
            </Toolbar>
          )}
        </OwnedRecordDetails>
      )}
    </>
  );
}

function archiveLabel({ archived }: FamilyRecord, armed: boolean) {
  // Tested first, because restoring takes a single press and `armed` has no say in it.
  if (archived) return "familyOffice.restoreRecord";
  return armed ? "familyOffice.confirmArchive" : "familyOffice.archiveRecord";
}
