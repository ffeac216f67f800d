/*
 * Reads one page of a query's records and shows them as rows with a pager. The text of the query
 * ties the stored position to the query it was made for, so a new search starts at the beginning
 * without any reset. Queries for fees also get a schedule under the rows, which shows either an
 * hourly fee or a further query for installments. That inner query goes through the same view
 * again, but is mounted only while its disclosure is open.
 */
import { Disclosure } from "@renderer/kit/disclosure";
import { Waiting } from "@renderer/kit/waiting";
import { useVisitState } from "@renderer/navigation/use-visit-state";
import { followReference } from "@renderer/references/follow-reference";
import { zolContentReference, zolIdentity } from "@shared/content/workspace-references";
import type { RecordQuery } from "@shared/records/record-query";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { HourlyFee } from "./hourly-fee";
import { PAGE_SIZE, type PageTurn, QueryPager } from "./query-pager";
import { ReadLine } from "./read-line";
import { type OpenRecord, RecordRows } from "./record-rows";
import { useZolRead } from "./use-zol-read";
import { ReadErrorMessage, ZolErrorMessage } from "./zol-error-message";

const INSTALLMENTS_QUERY = "fee:related:installments";
const DEFAULT_CURRENCY = "USD";

export interface ZolQueryViewProps {
  workspaceId: string;
  model: ZolModel;
  /**
   * Position and page size are left out because the view adds them itself.
   */
  query: Omit<RecordQuery, "offset" | "limit">;
  /** The entity's own unless given. */
  columns?: string[];
  layout?: "table" | "cards";
  open?: OpenRecord;
  /** Tells it from others that ask the same on one page. */
  viewId?: string;
}

const follow: OpenRecord = ({ reference }, beside) =>
  void followReference(zolContentReference(reference), beside);

/** The records that answer a query, a page at a time, kept current. */
export function ZolQueryView({
  workspaceId,
  model,
  query,
  columns,
  layout = "table",
  open = follow,
  viewId,
}: ZolQueryViewProps) {
  const { t } = useTranslation();
  const queryText = JSON.stringify(query);
  // The digest and search text are left out, so all searches of one query share a single stored
  // place. The context is part of it, which keeps the installments of different fees apart.
  const key = JSON.stringify([viewId, query.queryId, query.context]);
  const [place, setPlace] = useVisitState<{ queryText: string; offset: number } | null>(key, null);
  const [turned, setTurned] = useState<{ queryText: string; turn: PageTurn }>();
  // Another query begins with its first page.
  const offset = place?.queryText === queryText ? place.offset : 0;
  // A turn noted under another query's text is ignored in the same way as its offset.
  const turn = turned?.queryText === queryText ? turned.turn : null;
  // The whole request is also the key of the read, so turning the page asks for other rows.
  const request = { ...query, offset, limit: PAGE_SIZE };
  const read = useZolRead(workspaceId, JSON.stringify(request), () =>
    oruDesktop.zol.query(workspaceId, request),
  );
  // If the total has shrunk to the offset or below, the place moves back to the last page that has
  // rows. With pages of 50, an offset of 100 and a total of 100, that is (2 - 1) * 50 = 50. A
  // total of 0 gives 0, as Math.max stops it from going negative. The new offset no longer meets
  // the condition, so this doesn't repeat.
  const { value, loading } = read;
  // The last page may have gone with its last row.
  if (value && offset > 0 && offset >= value.total)
    setPlace({ queryText, offset: Math.max(0, Math.ceil(value.total / PAGE_SIZE) - 1) * PAGE_SIZE });

  const entityKey = model.queries.find(({ id }) => id === query.queryId)?.entity;
  const entity = model.entities.find(({ key }) => key === entityKey);
  // One unknown column refuses the whole view instead of being dropped. Without an entity any
  // named column is unknown, while an empty list passes. The test stands after the hooks, as it
  // returns early.
  if (columns?.some((key) => !entity || !Object.hasOwn(entity.fields, key)))
    return <ZolErrorMessage error="invalid" />;

  // The title field is taken out even when the caller asked for it by name.
  const shownColumns = (columns ?? entity?.columns ?? []).filter((key) => key !== entity?.titleField);
  // Only the fee entity has schedules, and only if the model offers the installments query.
  const hasSchedules = entityKey === "fee" && model.queries.some(({ id }) => id === INSTALLMENTS_QUERY);

  return (
    <div>
      <ReadLine label={t("zol.liveRead")} read={read} />
      <ReadErrorMessage {...read} />
      {loading && !value && <Waiting>{t("workspaceContent.loading")}</Waiting>}
      {value && (
        <>
          <RecordRows model={model} records={value.rows} columns={shownColumns} layout={layout} open={open} />
          {hasSchedules &&
            value.rows.map((fee) => (
              <FeeSchedule
                key={zolIdentity(fee.reference)}
                workspaceId={workspaceId}
                model={model}
                fee={fee}
              />
            ))}
          <QueryPager
            total={value.total}
            offset={offset}
            turn={turn}
            onTurn={(turn, offset) => {
              // Both are stored with the query text of this render, so they lapse together when
              // the query changes.
              setTurned({ queryText, turn });
              setPlace({ queryText, offset });
            }}
          />
        </>
      )}
    </div>
  );
}

interface DisclosedQueryProps extends ZolQueryViewProps {
  title: string;
  defaultOpen?: boolean;
  onToggle?(open: boolean): void;
}

/** A query that is read only while the user has it open. */
export function DisclosedQuery({ title, defaultOpen = false, onToggle, ...view }: DisclosedQueryProps) {
  const [open, setOpen] = useState(defaultOpen);
  // Keeps the state that decides whether the query is mounted, then tells the caller. Closing
  // removes the view, and opening it again mounts a new one.
  function toggle(isOpen: boolean) {
    setOpen(isOpen);
    onToggle?.(isOpen);
  }
  return (
    <Disclosure title={title} defaultOpen={defaultOpen} onToggle={toggle}>
      {open && <ZolQueryView {...view} />}
    </Disclosure>
  );
}

interface FeeScheduleProps {
  workspaceId: string;
  model: ZolModel;
  fee: ZolRecord;
}

/** How a fee is paid: what the hours come to, or its installments. */
function FeeSchedule({ workspaceId, model, fee }: FeeScheduleProps) {
  const { t } = useTranslation();
  // The fee's own currency goes first, then the model's, then the default. An empty string counts
  // as missing, because "||" passes over it.
  const { billing_basis: basis, currency } = fee.values;
  if (basis === "hourly")
    return <HourlyFee fee={fee} currency={String(currency || model.currency || DEFAULT_CURRENCY)} />;
  // The fee's reference as context is what limits the installments to this fee. Any basis other
  // than "hourly" ends up here, a missing one too.
  const query = { queryId: INSTALLMENTS_QUERY, modelDigest: model.modelDigest, context: fee.reference };
  return (
    <DisclosedQuery
      title={t("tripFlow.feeSchedule", { fee: fee.title })}
      workspaceId={workspaceId}
      model={model}
      query={query}
    />
  );
}
