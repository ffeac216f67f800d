/*
 * Shows a drafted trip plan in a card by reading the trip and picking out the order whose id is
 * the artifact's. The artifact supplies the title, the ids and the reference; status and changes
 * come from the order that was read. From the card the user can go on to that order in the trip's
 * itinerary.
 */
import { enterWorkspace, openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { Badge } from "@renderer/kit/badge";
import { Button } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { Head } from "@renderer/kit/head";
import { showHidden } from "@renderer/kit/show-hidden";
import { Waiting } from "@renderer/kit/waiting";
import { Widget } from "@renderer/kit/widgets";
import { useZolRead } from "@renderer/records/use-zol-read";
import { ZolErrorMessage } from "@renderer/records/zol-error-message";
import { useAppStore } from "@renderer/store/app-store";
import { ChangeDescription } from "@renderer/travel/plan/change-description";
import { ORDER_STATUS } from "@renderer/travel/plan/order-status";
import type { DraftArtifact } from "@shared/assistant/workspace-drafts";
import { zolIdentity } from "@shared/content/workspace-references";
import type { TripOrder } from "@shared/records/trip-operation-state";
import { isTripDraft } from "@shared/travel/trip-presentation";
import { useTranslation } from "react-i18next";

/**
 * Longer lists are cut to this length and end with a count of the rest.
 */
const MAX_SHOWN = 3;

type TripPlanArtifact = Extract<DraftArtifact, { kind: "trip-plan" }>;

/** Changes to a trip's plan that the assistant drafted, as they stand in the trip's record now. */
export function TripPlanDraftCard({ artifact }: { artifact: TripPlanArtifact }) {
  const { t } = useTranslation();
  const { id, workspaceId, title, reference } = artifact;
  // A workspace that isn't in the store lends no name, so the draft's title stands in.
  const workspaceName = useAppStore(
    ({ workspaces }) => workspaces.find((workspace) => workspace.id === workspaceId)?.name ?? title,
  );
  // The key carries the trip's identity, so that cards for different trips don't share one.
  const { value, error, loading } = useZolRead(workspaceId, `trip-plan-card:${zolIdentity(reference)}`, () =>
    oruDesktop.zol.operationRead(workspaceId, { kind: "trip", reference }),
  );
  // Stays undefined until the read answers, and also when the trip holds no order with this id.
  const order = value?.kind === "trip" ? value.data.orders.find((each) => each.id === id) : undefined;

  /** The conversation goes along to other workspaces, from which Sefa could not read on in this one. */
  async function review() {
    // The record opens only after the workspace was entered; a false answer ends the step here.
    if (!(await enterWorkspace(workspaceId))) return;
    await openWorkspaceRecord(workspaceId, workspaceName, reference, "itinerary", { orderId: id });
  }

  // The order of the checks matters: an error wins over an order still held, and an order wins
  // over loading, so a repeated read doesn't replace the changes with the waiting text. What
  // remains is a finished read without the order.
  function body() {
    if (error) return <ZolErrorMessage error={error} />;
    if (order) return <OrderChanges title={title} order={order} />;
    if (loading) return <Waiting>{t("changes.tripPlanLoading")}</Waiting>;
    return <p className="quiet">{t("changes.tripPlanUnavailable")}</p>;
  }

  // The button needs the same as the list of changes in body: an order and no error.
  return (
    <Widget span="full" card aria-label={t("changes.tripPlanTitle")}>
      <Head of="group" title={t("changes.tripPlanTitle")} tooltip={title}>
        {order && <Badge>{t(ORDER_STATUS[order.status])}</Badge>}
      </Head>
      {body()}
      <Button size="short" className="mt-2 self-start" disabled={error !== null || !order} onClick={review}>
        {t("changes.reviewTripPlan")}
      </Button>
    </Widget>
  );
}

function OrderChanges({ title, order }: { title: string; order: TripOrder }) {
  const { t } = useTranslation();
  const { changes } = order;
  // Five changes give 2, and the line about more appears; two give -1, and it doesn't.
  const more = changes.length - MAX_SHOWN;
  return (
    <Disclosure variant="plain" title={t("changes.changeCount", { count: changes.length })}>
      <p className="strong">{showHidden(title)}</p>
      <ul className="my-2 grid gap-3">
        {changes.slice(0, MAX_SHOWN).map((change) => (
          <li key={change.id}>
            <ChangeDescription change={change} />
          </li>
        ))}
      </ul>
      {more > 0 && <p className="quiet">{t("changes.tripPlanMore", { count: more })}</p>}
      {isTripDraft(order) && <p className="quiet">{t("changes.tripPlanIntro")}</p>}
    </Disclosure>
  );
}
