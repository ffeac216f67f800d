import { Fact, Facts } from "@renderer/kit/facts";
import { Item, Items } from "@renderer/kit/item";
import { Table, TableRow } from "@renderer/kit/table";
import { Widgets } from "@renderer/kit/widgets";
import { displayValue } from "@renderer/records/display-value";
import { RecordStatus } from "@renderer/records/record-status";
import { zolIdentity } from "@shared/content/workspace-references";
import { readableTripTitle } from "@shared/records/workspace-experience";
import type { ZolEntity } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { ArrowUpRight, Users } from "lucide-react";
import { useTranslation } from "react-i18next";
import type { CollectionLayout } from "./collection-layout";

const CARD_FIELD_COUNT = 3;
const PEOPLE = ["client", "traveler"];

interface CollectionRecordsProps {
  records: ZolRecord[];
  /** That of all the records. */
  entity: ZolEntity;
  /** "list" is for a short preview. */
  layout: CollectionLayout | "list";
  onOpen(record: ZolRecord): void;
}

export function CollectionRecords({ layout, ...props }: CollectionRecordsProps) {
  if (layout === "list") return <RecordList {...props} />;
  return layout === "table" ? <RecordTable {...props} /> : <RecordCards {...props} />;
}

type LayoutProps = Omit<CollectionRecordsProps, "layout">;

/** The title stands before them. */
const columnsOf = ({ columns, titleField, fields }: ZolEntity) =>
  [...new Set(columns)].filter((key) => key !== titleField && Object.hasOwn(fields, key));

function useTitle(): (record: ZolRecord) => string {
  const { i18n } = useTranslation();
  return (record) => readableTripTitle(record, i18n.resolvedLanguage);
}

interface CellProps {
  record: ZolRecord;
  entity: ZolEntity;
  field: string;
}

function Cell({ record, entity, field }: CellProps) {
  const { t } = useTranslation();
  const text = displayValue(record, entity, field);
  if (!text) return <span className="quiet">{t("workspaceHub.notSet")}</span>;
  return field === "status" ? <RecordStatus record={record} entity={entity} /> : text;
}

function RecordList({ records, entity, onOpen }: LayoutProps) {
  const titleOf = useTitle();
  return (
    <Items>
      {records.map((record) => {
        const dates = ["start_date", "end_date"].map((field) => displayValue(record, entity, field));
        return (
          <Item
            key={zolIdentity(record.reference)}
            title={titleOf(record)}
            actions={
              <>
                <RecordStatus record={record} entity={entity} />
                <ArrowUpRight className="icon tiny text-dim" />
              </>
            }
            onOpen={() => onOpen(record)}
          >
            <span className="small quiet">{dates.filter(Boolean).join(" – ")}</span>
          </Item>
        );
      })}
    </Items>
  );
}

function RecordTable({ records, entity, onOpen }: LayoutProps) {
  const titleOf = useTitle();
  const columns = columnsOf(entity);
  return (
    <Table label={entity.plural}>
      <thead>
        <tr>
          <th>{entity.label}</th>
          {columns.map((field) => (
            <th key={field}>{entity.fields[field]?.label}</th>
          ))}
        </tr>
      </thead>
      <tbody>
        {records.map((record) => (
          <TableRow key={zolIdentity(record.reference)} name={titleOf(record)} onOpen={() => onOpen(record)}>
            {columns.map((field) => (
              <td key={field} className={entity.fields[field]?.type === "date" ? "day" : "cut max-w-60"}>
                <Cell record={record} entity={entity} field={field} />
              </td>
            ))}
          </TableRow>
        ))}
      </tbody>
    </Table>
  );
}

function RecordCards({ records, entity, onOpen }: LayoutProps) {
  const { t } = useTranslation();
  const titleOf = useTitle();
  const columns = columnsOf(entity).filter((field) => field !== "status");
  const Icon = PEOPLE.includes(entity.key) ? Users : ArrowUpRight;
  return (
    <Widgets>
      {records.map((record) => (
        <button
          key={zolIdentity(record.reference)}
          type="button"
          className="card"
          data-span="aside"
          onClick={() => onOpen(record)}
        >
          <span className="mb-3 flex flex-1 items-start gap-2">
            <h2 className="read strong min-w-0 flex-1 wrap-anywhere">{titleOf(record)}</h2>
            <Icon className="icon mt-1 text-dim" />
          </span>
          <span className="mb-3 empty:hidden">
            <RecordStatus record={record} entity={entity} />
          </span>
          <Facts>
            {columns.slice(0, CARD_FIELD_COUNT).map((field) => (
              <Fact key={field} label={entity.fields[field]?.label ?? field}>
                <Cell record={record} entity={entity} field={field} />
              </Fact>
            ))}
          </Facts>
          <span className="link">{t("workspaceHub.openRecord")}</span>
        </button>
      ))}
    </Widgets>
  );
}
