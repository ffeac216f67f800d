/*
 * Lists one page of records and steps between pages. The rows come from the read passed in, while
 * offset and selection live in the records store; only the total is kept here, to hold the page
 * count steady during a load. If the current page no longer exists, an effect turns the store back
 * to the last one that does.
 */
import { Item, Items } from "@renderer/kit/item";
import { PageSteps } from "@renderer/records/page-steps";
import type { LiveRead } from "@renderer/util/use-live-read";
import type { FamilyRecordPage } from "@shared/records/family-records";
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { RecordState } from "./owned-record-details";
import type { OwnedRecords, OwnedRecordsState } from "./owned-records";

/**
 * Also the limit of the list request. Offsets are multiples of it, so request and page steps have
 * to use the same number.
 */
export const PAGE_SIZE = 50;

interface OwnedRecordListProps {
  records: OwnedRecords;
  state: OwnedRecordsState;
  list: LiveRead<FamilyRecordPage>;
  onSelect(recordId: string): void;
}

export function OwnedRecordList({ records, state, list, onSelect }: OwnedRecordListProps) {
  const { t } = useTranslation();
  const { offset, selectedId } = state;
  const isLocked = state.openRequest !== null;
  // Empty while there is no value, too; the text for an empty list therefore checks the value as
  // well.
  const rows = list.value?.rows ?? [];
  // Known from the last page while the next one loads.
  const [total, setTotal] = useState(0);
  // Setting state during render makes React render again at once, before effects run. The
  // comparison ends this after one round.
  if (list.value && list.value.total !== total) setTotal(list.value.total);

  // The last page went with its last record.
  const pages = Math.ceil(total / PAGE_SIZE);
  // Waits for a loaded page, so a remembered total alone never turns it. Offset 0 is exempt, as an
  // empty first page is a valid result.
  const isPastEnd = list.value !== null && offset > 0 && offset >= total;
  useEffect(() => {
    // With 100 records left and offset 100, there are 2 pages and the list turns to offset 50.
    // With none left, the lower bound keeps the offset at 0 instead of -50.
    if (isPastEnd) records.turnTo(Math.max(0, pages - 1) * PAGE_SIZE);
  }, [records, isPastEnd, pages]);

  // Pages are counted from 1: offset 100 is page 3.
  return (
    <section className="grid min-w-0 content-start gap-3" aria-label={t("familyOffice.recordList")}>
      {list.value && rows.length === 0 && <p className="quiet">{t("familyOffice.noOwnedRecords")}</p>}
      {rows.length > 0 && (
        <Items className="scroll max-h-[60vh]">
          {rows.map((record) => {
            const { recordId } = record.reference;
            return (
              <Item
                key={recordId}
                title={record.title}
                beside={<RecordState record={record} />}
                current={recordId === selectedId}
                disabled={isLocked}
                onOpen={() => onSelect(recordId)}
              />
            );
          })}
        </Items>
      )}
      <PageSteps
        offset={offset}
        limit={PAGE_SIZE}
        total={total}
        setOffset={records.turnTo}
        disabled={list.loading || isLocked}
      >
        <span className="small quiet">
          {t("familyOffice.recordPage", { page: Math.floor(offset / PAGE_SIZE) + 1, total: pages })}
        </span>
      </PageSteps>
    </section>
  );
}
