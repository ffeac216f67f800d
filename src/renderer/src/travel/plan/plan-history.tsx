import { Badge } from "@renderer/kit/badge";
import { Button } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { Segments } from "@renderer/kit/segments";
import { Toolbar } from "@renderer/kit/toolbar";
import type { ZolReference } from "@shared/content/workspace-references";
import type { PlanChange, TripOrder } from "@shared/records/trip-operation-state";
import type { TripOperationState } from "@shared/records/zol-operations";
import { isTripDraft } from "@shared/travel/trip-presentation";
import { useTranslation } from "react-i18next";
import { ApprovalLine } from "./approval-line";
import { ORDER_STATUS } from "./order-status";
import type { PlanView } from "./plan-view";
import { approvalObstacles } from "./trip-action-rules";
import { TripGantt } from "./trip-gantt";
import { TripOrderTitle } from "./trip-order-title";
import { TripWorkItems } from "./trip-work-items";

interface PlanHistoryProps {
  workspaceId: string;
  workspaceName: string;
  state: TripOperationState;
  view: PlanView;
  bookingId?: string;
  /** The user was sent to one of the orders. */
  startsOpen: boolean;
  gantt: boolean;
  onGantt(gantt: boolean): void;
  canDraft: boolean;
  disabled: boolean;
  onWork(itemId: string): void;
  onRecord(reference: ZolReference): void;
  onDraftAction(
    name: "add-item" | "propose" | "discard-change" | "approve" | "cancel",
    order: TripOrder,
    change?: PlanChange,
  ): void;
}

/** Every change of the plan: what it was, and how far it has been carried out. */
export function PlanHistory(props: PlanHistoryProps) {
  const { t } = useTranslation();
  const { state, view, bookingId, startsOpen, gantt, onGantt, onWork } = props;
  return (
    <Disclosure
      title={t("bookingOverview.planHistory")}
      rememberAs={`plan-history:${state.reference.recordId}`}
      defaultOpen={startsOpen}
    >
      <Segments
        className="mb-3"
        label={t("bookingOverview.planHistory")}
        value={gantt ? "gantt" : "outline"}
        options={[
          { value: "outline", label: t("tripOps.outline") },
          { value: "gantt", label: t("tripOps.gantt") },
        ]}
        onChange={(shape) => onGantt(shape === "gantt")}
      />
      {gantt ? (
        <TripGantt
          orders={view.orders}
          versions={state.data.versions}
          bookingId={bookingId}
          onWork={onWork}
        />
      ) : (
        view.orders.map((order) => <OrderHistory key={order.id} {...props} order={order} />)
      )}
    </Disclosure>
  );
}

function OrderHistory({
  workspaceId,
  workspaceName,
  state,
  view,
  bookingId,
  canDraft,
  disabled,
  onRecord,
  onDraftAction,
  order,
}: PlanHistoryProps & { order: TripOrder }) {
  const { t } = useTranslation();
  const { id, status, workStart, workEnd, approval } = order;
  const isDraft = isTripDraft(order);
  const [obstacle] = approvalObstacles(order, t);
  return (
    <Disclosure
      title={
        <>
          <TripOrderTitle order={order} />
          <Badge variant={status === "implemented" ? "good" : undefined}>{t(ORDER_STATUS[status])}</Badge>
        </>
      }
      rememberAs={`order:${state.reference.recordId}:${id}`}
      defaultOpen={isDraft}
    >
      <div className="grid gap-3" data-order-id={id}>
        {(workStart || workEnd) && (
          <p className="small quiet">
            {t("tripOps.taskWindow", {
              start: workStart || t("tripOps.notScheduled"),
              end: workEnd || t("tripOps.notScheduled"),
            })}
          </p>
        )}
        {approval && <ApprovalLine approval={approval} />}
        <TripWorkItems
          workspaceId={workspaceId}
          workspaceName={workspaceName}
          order={order}
          data={state}
          bookingId={bookingId}
          canEditDraft={canDraft && id === view.draft?.id}
          disabled={disabled}
          onRecord={onRecord}
          onDraftAction={(name, change) => onDraftAction(name, order, change)}
        />
        {isDraft && !view.isHistorical && (
          <>
            <Toolbar>
              <Button
                disabled={disabled || order.changes.length === 0}
                onClick={() => onDraftAction("approve", order)}
              >
                {t("tripDraft.review")}
              </Button>
              <Button variant="bare" disabled={disabled} onClick={() => onDraftAction("cancel", order)}>
                {t("tripOps.cancelDraft")}
              </Button>
            </Toolbar>
            {obstacle && <p className="small quiet">{obstacle}</p>}
          </>
        )}
      </div>
    </Disclosure>
  );
}
