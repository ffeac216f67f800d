/*
 * Shows the records that answer a query, either as a full view with a toolbar, a layout switch and
 * page steps, or as a compact preview without them. useQueryPages reads the rows and hands back
 * the paging state, which feeds both the count in the toolbar and the steps below the records. The
 * rows are narrowed to those of the model before CollectionRecords draws them, and opening one
 * goes through openWorkspaceRecord.
 */
import { openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { EmptyState } from "@renderer/kit/empty-state";
import { IconButton } from "@renderer/kit/icon-button";
import { Segments } from "@renderer/kit/segments";
import { Toolbar } from "@renderer/kit/toolbar";
import { Waiting } from "@renderer/kit/waiting";
import { PageSteps } from "@renderer/records/page-steps";
import { useQueryPages } from "@renderer/records/use-query-pages";
import { ReadErrorMessage, useNeedsTelling } from "@renderer/records/zol-error-message";
import type { RecordQuery } from "@shared/records/record-query";
import { belongsToModel } from "@shared/records/workspace-experience";
import type { ZolEntity, ZolModel } from "@shared/records/zol-model";
import { RefreshCw } from "lucide-react";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { type CollectionLayout, useCollectionLayout } from "./collection-layout";
import { CollectionRecords } from "./collection-records";

/**
 * Rows asked for at a time in the full view; a compact one asks for PREVIEW_SIZE instead.
 */
const PAGE_SIZE = 24;
const PREVIEW_SIZE = 4;

export interface QueryCardsProps {
  workspaceId: string;
  /** The workspace's. */
  name: string;
  model: ZolModel;
  /** That of the records which the query answers. */
  entity: ZolEntity;
  /** Null when no record can match, so that nothing needs to be asked. */
  query: Omit<RecordQuery, "offset" | "limit"> | null;
  /** Only the first few. */
  compact?: boolean;
  /**
   * Read only when compact is set; the full view takes its layout from the switch in the toolbar,
   * which doesn't offer "list".
   */
  previewLayout?: CollectionLayout | "list";
  /** What narrows the query, at the beginning of the toolbar. */
  tools?: ReactNode;
}

/** The records that answer a query, a page at a time; each opens its own page. */
export function QueryCards({
  workspaceId,
  name,
  model,
  entity,
  query,
  compact = false,
  previewLayout = "cards",
  tools,
}: QueryCardsProps) {
  const { t } = useTranslation();
  // Hooks can't be called conditionally, so this one runs for a compact view too, where its layout
  // goes unused.
  const [layout, setLayout] = useCollectionLayout(workspaceId, model, entity.key);
  // The key in the last argument carries the entity's key, such as "trip page", so that two
  // collections don't share one.
  const read = useQueryPages(
    workspaceId,
    query,
    compact ? PREVIEW_SIZE : PAGE_SIZE,
    compact ? "" : `${entity.key} page`,
  );
  const { value, error, loading, pages } = read;
  const needsTelling = useNeedsTelling(read);
  // Undefined until there is a value, which keeps the empty state from showing during the first
  // read. The filter runs after paging: if 20 of 24 rows belong to the model, 20 are drawn and
  // PageSteps is told 20, while the count in the toolbar still comes from pages.total.
  const records = value?.rows.filter(({ reference }) => belongsToModel(model, reference));

  return (
    <div>
      {!compact && (
        <Toolbar>
          {tools}
          <Toolbar className="end">
            {/* Its room is there from the beginning: otherwise the toolbar may need another line for it. */}
            <span className="quiet min-w-20 pr-2 text-right">
              {(value || (loading && pages.total > 0)) &&
                t("workspaceHub.resultCount", { count: pages.total })}
            </span>
            <Segments<CollectionLayout>
              label={t("workspaceHub.collectionLayout")}
              value={layout}
              options={[
                { value: "table", label: t("workspaceHub.tableView") },
                { value: "cards", label: t("workspaceHub.cardView") },
              ]}
              onChange={setLayout}
            />
            <IconButton
              icon={RefreshCw}
              className="-mr-1.5"
              label={t("workspaceHub.refresh")}
              onClick={read.refresh}
            />
          </Toolbar>
        </Toolbar>
      )}
      {needsTelling && (
        <div className="py-3">
          <ReadErrorMessage error={error} value={value} />
        </div>
      )}
      {!value && loading && <Waiting>{t("workspaceHub.loading")}</Waiting>}
      {records?.length === 0 && (
        <EmptyState title={t("workspaceHub.noRecords")}>{t("workspaceHub.noRecordsHint")}</EmptyState>
      )}
      {records && records.length > 0 && (
        <CollectionRecords
          records={records}
          entity={entity}
          layout={compact ? previewLayout : layout}
          onOpen={({ reference }) => openWorkspaceRecord(workspaceId, name, reference)}
        />
      )}
      {!compact && <PageSteps {...pages} shown={records?.length} />}
    </div>
  );
}
