/*
 * Shows records of one entity either as cards or as a table, with the title first and then the
 * chosen columns. Both layouts share the same helpers for labels, titles and cell texts, so a
 * field reads alike in each. Opening is left to the caller's `open`, which is told whether the
 * record should go beside the current view: when shift is held on the title or row, and always
 * from a card's own link.
 */
import { LinkButton } from "@renderer/kit/button";
import { Fact, Facts } from "@renderer/kit/facts";
import { Table, TableRow } from "@renderer/kit/table";
import { Widget, Widgets } from "@renderer/kit/widgets";
import { zolIdentity } from "@shared/content/workspace-references";
import { readableTripTitle } from "@shared/records/workspace-experience";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { useTranslation } from "react-i18next";
import { NO_VALUE, own, valueText } from "./display-value";

/**
 * Limits cards only. With eight columns a card shows the first five, while the table shows all
 * eight, so the order of the columns matters.
 */
const MAX_CARD_FIELDS = 5;

/** Opens a record: in the place of the current view, or beside it. */
export type OpenRecord = (record: ZolRecord, beside: boolean) => void;

interface RecordRowsProps {
  model: ZolModel;
  /** All of one entity. */
  records: ZolRecord[];
  /** The fields to show beside the title. */
  columns: string[];
  layout: "table" | "cards";
  open: OpenRecord;
}

export function RecordRows({ model, records, columns, layout, open }: RecordRowsProps) {
  const { t, i18n } = useTranslation();
  // The first record stands for all: its entity gives the fields for every row. Records of mixed
  // entities would get the labels and field types of the first one.
  const [first] = records;
  if (!first) return <p className="quiet py-3">{t("zol.noRecords")}</p>;
  // An entity that the model doesn't know leaves no fields; labels then fall back to the keys, and
  // `valueText` gets no field.
  const fields = model.entities.find(({ key }) => key === first.reference.entity)?.fields ?? {};
  const labelOf = (key: string) => own(fields, key)?.label ?? key;
  const titleOf = (record: ZolRecord) => readableTripTitle(record, i18n.resolvedLanguage);
  // An empty text is replaced too, not only a missing one, so no cell is left blank.
  const textOf = (record: ZolRecord, key: string) => valueText(record, key, own(fields, key)) || NO_VALUE;

  // Rows are keyed by the identity of their reference in both layouts, so a record keeps its
  // element when the order changes. Two records with the same reference would clash.
  if (layout === "cards")
    return (
      <Widgets>
        {records.map((record) => (
          <Widget key={zolIdentity(record.reference)} span="aside" card>
            <button
              type="button"
              className="name-link read strong mb-3"
              onClick={({ shiftKey }) => open(record, shiftKey)}
            >
              {titleOf(record)}
            </button>
            <Facts>
              {columns.slice(0, MAX_CARD_FIELDS).map((key) => (
                <Fact key={key} label={labelOf(key)}>
                  {textOf(record, key)}
                </Fact>
              ))}
            </Facts>
            <LinkButton onClick={() => open(record, true)}>{t("zol.openBeside")}</LinkButton>
          </Widget>
        ))}
      </Widgets>
    );

  // The header has one cell more than there are columns, for the title that each row passes as its
  // name.
  return (
    <Table label={t("zol.records")}>
      <thead>
        <tr>
          <th>{t("zol.record")}</th>
          {columns.map((key) => (
            <th key={key}>{labelOf(key)}</th>
          ))}
        </tr>
      </thead>
      <tbody>
        {records.map((record) => (
          <TableRow
            key={zolIdentity(record.reference)}
            name={titleOf(record)}
            onOpen={({ shiftKey }) => open(record, shiftKey)}
          >
            {columns.map((key) => (
              <td key={key} className="cut max-w-60">
                {textOf(record, key)}
              </td>
            ))}
          </TableRow>
        ))}
      </tbody>
    </Table>
  );
}
