import { referenceURL, zolContentReference } from "@shared/content/workspace-references";
import { t } from "@shared/i18n/translate";
import type { TripArrangement } from "@shared/records/trip-operation-state";
import type { TripOperationState } from "@shared/records/zol-operations";
import { legOf } from "@shared/travel/item-leg";
import { byServiceTime } from "@shared/travel/trip-presentation";
import { ensure } from "../zol-read-error";
import { approvedVersion, proposalItems } from "./plan-items";

/** What records say must not become Markdown of the page. */
const literal = (text: string): string => text.replace(/[\\`*_{}[\]<>#!|]/g, "\\$&").replace(/[\r\n]+/g, " ");

const section = (heading: string, ...lines: string[]) => ["", `## ${heading}`, ...lines];

const dayOf = (date: string | null | undefined) => date || t("tripOps.notScheduled");

/** Whether the supplier agreed to just this date and time. */
const isConfirmed = ({ observed }: TripOperationState, { id, date, time }: TripArrangement) =>
  observed.items.some(
    (item) => item.id === id && item.status === "confirmed" && item.date === date && item.time === time,
  );

/** Only what is written for the client crosses over: no notes, costs or suppliers. */
function itemLines(
  { title, planning }: TripArrangement,
  details: (string | null | undefined)[],
  confirmed: boolean,
): string[] {
  const description = planning?.description ?? "";
  return [
    "",
    `### ${literal(title)}`,
    literal(details.filter(Boolean).join(" · ")),
    t(confirmed ? "tripProposal.confirmed" : "tripProposal.proposed"),
    ...(description.trim() ? ["", description] : []),
  ];
}

/** Of a stay. It holds only for the arrival that it was planned with, which the oldest version with it tells. */
function departureOf({ data, observed }: TripOperationState, { id, date, planning }: TripArrangement) {
  const departure = planning?.endDate;
  if (!departure || departure < (date ?? "")) return null;
  const versions = data.versions.toSorted((one, other) => one.number - other.number);
  const planned = [...versions, observed]
    .flatMap(({ items }) => items)
    .find((item) => item.id === id && item.planning?.endDate === departure);
  return !planned || planned.date === date ? departure : null;
}

const linkToTrip = ({ reference }: TripOperationState) =>
  `[${t("tripProposal.openPlan")}](${referenceURL(zolContentReference(reference))})`;

/** A first draft for the client, of the plan with its open changes. */
export function tripProposalBody(state: TripOperationState, title: string): string {
  const { revision, observed } = state;
  const legs = (observed.route ?? []).map(
    ({ label, start, end }) => `- ${literal(label)} · ${dayOf(start)} – ${dayOf(end)}`,
  );
  const items = proposalItems(state).flatMap((item) => {
    const { date, time, status } = item;
    const departure = departureOf(state, item);
    const until = departure && t("tripProposal.until", { date: departure });
    const details = [legOf(state, item)?.label, dayOf(date), time, until];
    return itemLines(item, details, status !== "draft" && isConfirmed(state, item));
  });
  return [
    `# ${literal(title)}`,
    t("tripProposal.draftNotice"),
    ...section(t("tripProposal.introduction"), t("tripProposal.introPlaceholder")),
    ...section(t("tripProposal.route"), ...legs),
    ...section(t("tripProposal.plan"), ...items),
    ...section(t("tripProposal.pricing"), t("tripProposal.pricingPlaceholder")),
    ...section(t("tripProposal.decisions"), t("tripProposal.decisionsPlaceholder")),
    ...section(t("tripProposal.next"), t("tripProposal.nextPlaceholder")),
    "",
    "---",
    t("tripProposal.source", { revision }),
    linkToTrip(state),
  ].join("\n");
}

/** A draft for the travellers, of what the client approved and nothing else. */
export function tripTravelPackBody(state: TripOperationState, title: string): string {
  const version = approvedVersion(state);
  ensure(version !== undefined);
  const items = version.items
    .toSorted(byServiceTime)
    .flatMap((item) => itemLines(item, [dayOf(item.date), item.time], isConfirmed(state, item)));
  return [
    `# ${literal(title)}`,
    t("recordNotebook.packDraft"),
    "",
    t("recordNotebook.packSource", { version: version.number, revision: state.revision }),
    ...section(t("tripProposal.plan"), ...items),
    ...section(t("recordNotebook.practicalAdvice")),
    ...section(t("recordNotebook.selectedContacts")),
    "",
    "---",
    linkToTrip(state),
  ].join("\n");
}
