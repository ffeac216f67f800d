/*
 * Runs the area where the household's own records are listed, opened and edited. A store made on
 * mounting holds the kind, page, selection, draft and open request, while three reads fetch the
 * record model, the current page and the selected record. Their keys follow the store, so picking
 * a kind or turning a page leads to another read. A receipt or a conflict makes list and record be
 * read again. Steps that would close the editor go through turn, which asks first if something
 * typed would be lost.
 */
import { Button } from "@renderer/kit/button";
import { Checkbox } from "@renderer/kit/checkbox";
import { Head } from "@renderer/kit/head";
import { IconButton } from "@renderer/kit/icon-button";
import { Select } from "@renderer/kit/select";
import { Toolbar } from "@renderer/kit/toolbar";
import { Waiting } from "@renderer/kit/waiting";
import { useZolRead } from "@renderer/records/use-zol-read";
import { ReadErrorMessage } from "@renderer/records/zol-error-message";
import { useAppStore } from "@renderer/store/app-store";
import { discardQuestion } from "@renderer/store/interface/confirm-slice";
import type { Translate } from "@shared/i18n/translate";
import type { FamilyKind } from "@shared/records/family-records";
import { Plus, RefreshCw } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { OwnedRecordList, PAGE_SIZE } from "./owned-record-list";
import { OwnedRecordPane } from "./owned-record-pane";
import { isFree, openOwnedRecords } from "./owned-records";
import { isTyped } from "./record-draft";
import { familyRights, isAuthored } from "./record-rights";

interface FamilyOwnedRecordsProps {
  workspaceId: string;
  /** The kinds to choose from, the first of them shown first. */
  kinds: readonly FamilyKind[];
  /** Whether this connection may write them. */
  writable: boolean;
}

const kindLabel = (kind: FamilyKind, t: Translate) => t(`familyOffice.kind.${kind}`);

/** The records that the household writes itself, to read and to change. */
export function FamilyOwnedRecords({ workspaceId, kinds, writable }: FamilyOwnedRecordsProps) {
  const { t } = useTranslation();
  // Opened once per mount, with the first kind or with note if there are none. Later changes of
  // workspaceId or kinds don't reopen it, so showing another workspace takes a new mount, for
  // instance by a key.
  const [records] = useState(() => openOwnedRecords(workspaceId, kinds[0] ?? "note"));
  const state = useStore(records.store);
  useEffect(() => records.follow(), [records]);

  const { kind, includeArchived, offset, selectedId, openRequest, receipt, error, draft } = state;
  const { zol } = oruDesktop;
  // What the service says of these records. Together with writable it decides the rights below,
  // and it has no value until the first read is done.
  const model = useZolRead(workspaceId, "family-owned-model", () => zol.familyOwnedModel(workspaceId));
  // Everything that shapes the page is in the key. With 50 to a page, the second page has offset
  // 50 and so a key of its own, and can't be taken for the first.
  const list = useZolRead(workspaceId, `family-owned:${kind}:${includeArchived}:${offset}`, () =>
    zol.familyOwnedList(workspaceId, { kind, includeArchived, limit: PAGE_SIZE, offset }),
  );
  // Hooks can't be skipped, so with nothing selected the read still runs, but answers with a
  // failure of its own instead of asking the service.
  const selected = useZolRead(workspaceId, `family-owned-record:${selectedId ?? "none"}`, async () =>
    selectedId === null
      ? { ok: false, error: "unsupported", definitive: true }
      : zol.familyOwnedGet(workspaceId, selectedId),
  );
  // The model is not read again here. Nothing waits for the promise, hence the void.
  const refresh = () => void Promise.all([list.refresh(), selected.refresh()]);
  // Refresh is a new function on every render. As an effect event it is called in its latest form
  // without being a dependency, so the effect below runs for a receipt or a conflict and not after
  // each render.
  const readAgain = useEffectEvent(refresh);
  const isOutdated = error === "conflict";
  useEffect(() => {
    // A receipt means that something was written, and a conflict that the copy shown is behind;
    // either way the page and the record on screen are out of date.
    if (receipt || isOutdated) readAgain();
  }, [receipt, isOutdated]);

  const rights = familyRights(writable, model.value);
  // While a request is open, the kind and the archive box are disabled, and the list locks its
  // rows and page steps by the same test. Refreshing stays possible.
  const isLocked = openRequest !== null;

  /** What turns to another record closes the editor. */
  async function turn(change: () => void) {
    // An editor that is open but has nothing typed in it counts as no loss, so the change goes
    // ahead without a question.
    const isLost = draft !== null && isTyped(draft);
    // The change runs only after a yes; otherwise the draft and the selection stay as they are.
    if (!isLost || (await useAppStore.getState().requestConfirm(discardQuestion()))) change();
  }

  // When model and list fail with the same error, the message appears once, for the list. The
  // list's key remounts it for another kind or archive setting, because it remembers a total that
  // would be wrong there; the offset is left out of the key so that this total survives turning a
  // page.
  return (
    <section className="grid grid-cols-[minmax(0,1fr)] gap-4" aria-label={t("familyOffice.ownedRecords")}>
      <Head className="mb-0" title={t("familyOffice.ownedRecords")} line={t("familyOffice.ownedRecordsHelp")}>
        {rights.write && isAuthored(kind) && isFree(state) && (
          <Button icon={Plus} onClick={() => turn(records.add)}>
            {t("familyOffice.addRecord")}
          </Button>
        )}
      </Head>
      <Toolbar>
        <Select
          aria-label={t("familyOffice.recordType")}
          value={kind}
          options={kinds.map((value) => ({ value, label: kindLabel(value, t) }))}
          disabled={isLocked}
          onChange={(next) => turn(() => records.pickKind(next))}
        />
        <Checkbox
          label={t("familyOffice.showArchived")}
          checked={includeArchived}
          disabled={isLocked}
          onChange={records.includeArchived}
        />
        <IconButton
          icon={RefreshCw}
          className="end -mr-1.5"
          label={t("family.refresh")}
          disabled={list.loading}
          onClick={refresh}
        />
      </Toolbar>
      {model.error !== list.error && <ReadErrorMessage {...model} />}
      {rights.write && !isAuthored(kind) && (
        <p className="quiet">{t("familyOffice.reviewedWorkflowNeeded")}</p>
      )}
      <ReadErrorMessage {...list} />
      {list.loading && !list.value && <Waiting>{t("family.loading")}</Waiting>}
      <div className="grid grid-cols-[minmax(0,1fr)] gap-x-10 gap-y-6 @min-[40rem]/page:grid-cols-[minmax(0,1fr)_minmax(0,1.5fr)]">
        <OwnedRecordList
          key={`${kind} ${includeArchived}`}
          records={records}
          state={state}
          list={list}
          onSelect={(id) => turn(() => records.select(id))}
        />
        <OwnedRecordPane
          workspaceId={workspaceId}
          records={records}
          state={state}
          selected={selected}
          rights={rights}
        />
      </div>
    </section>
  );
}
