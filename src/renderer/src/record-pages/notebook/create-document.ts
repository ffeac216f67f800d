import { contentErrorText, isFull } from "@renderer/content/content-errors";
import type { CommandOf } from "@shared/content/content-command";
import { takenUp } from "@shared/content/taken-up";
import { buildTravelPages } from "@shared/content/travel-pages";
import { type TRAVEL_SECTIONS, travelLabel } from "@shared/content/travel-templates";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import type { TextKey, Translate } from "@shared/i18n/translate";
import type { TripOperationState } from "@shared/records/zol-operations";
import { createUnanswered } from "@shared/util/unanswered";

export type SectionTemplate = (typeof TRAVEL_SECTIONS)[number];

export type NewDocument =
  { kind: "note" | "proposal" | "travel-pack" } | { kind: "template"; template: SectionTemplate };

/** The id of the new page, or why there is none. */
type Created = { pageId: string } | { error: TextKey };

const FAILED: Created = { error: "recordNotebook.createError" };

/** Null unless the same request can never succeed. */
const refused = (error: string, { pages }: ContentSnapshot): Created | null =>
  isFull(error) ? { error: contentErrorText(error, pages.length) } : null;

const newId = () => crypto.randomUUID();
const askForDraft = createUnanswered<string>();
const askForPage = createUnanswered<CommandOf<"create-page">>();

/** Adds a page to the notebook whose first page is the root. */
export async function createDocument(
  snapshot: ContentSnapshot,
  root: ContentPage,
  document: NewDocument,
  t: Translate,
): Promise<Created> {
  const { kind } = document;
  const attempt =
    kind === "proposal" || kind === "travel-pack"
      ? draftFromTrip(snapshot, root, kind)
      : createPage(snapshot, root, kind === "template" ? document.template : null, t);
  return attempt.catch(() => FAILED);
}

const hasApprovedPlan = ({ data }: TripOperationState) =>
  data.versions.some(
    ({ number, kind, items }) =>
      number === data.current && number > 0 && kind === "approved" && items.length > 0,
  );

/** The host writes it from the trip's plan. */
async function draftFromTrip(
  snapshot: ContentSnapshot,
  { recordBinding: reference }: ContentPage,
  kind: "proposal" | "travel-pack",
): Promise<Created> {
  if (!reference) return FAILED;
  const { workspaceId } = snapshot;
  const read = await oruDesktop.zol.operationRead(workspaceId, { kind: "trip", reference });
  if (!read.ok || read.value.kind !== "trip") return FAILED;
  if (kind === "travel-pack" && !hasApprovedPlan(read.value)) return { error: "recordNotebook.approveFirst" };
  const { revision } = read.value;
  const name = [workspaceId, reference, revision, kind, takenUp(snapshot)];
  const created = await askForDraft(name, newId, async (requestId): Promise<Created | null> => {
    const request = { reference, revision, requestId, kind };
    const reply = await oruDesktop.zol.draftTripProposal(workspaceId, request);
    if (reply.ok) return { pageId: reply.value };
    if (kind === "proposal" && reply.error === "invalid") return { error: "recordNotebook.planFirst" };
    return refused(reply.error === "page-limit" ? "limit" : reply.error, snapshot);
  });
  return created ?? FAILED;
}

async function createPage(
  snapshot: ContentSnapshot,
  root: ContentPage,
  template: SectionTemplate | null,
  t: Translate,
): Promise<Created> {
  const { workspaceId, contentWorkspaceId } = snapshot;
  const make = () => {
    const place = { id: newId(), parentId: root.id };
    const content = template
      ? starter({ ...place, template }, contentWorkspaceId ?? "", t)
      : { title: t("recordNotebook.newNote"), body: "", document: null };
    return { type: "create-page", ...place, ...content } as const;
  };
  const name = [workspaceId, contentWorkspaceId, root.id, template, takenUp(snapshot)];
  const created = await askForPage(name, make, async (command) => {
    const reply = await oruDesktop.content.command(workspaceId, command);
    return reply.ok ? { pageId: command.id } : refused(reply.error, snapshot);
  });
  return created ?? FAILED;
}

function starter(
  place: { id: string; parentId: string; template: SectionTemplate },
  contentWorkspaceId: string,
  t: Translate,
) {
  const planned = { ...place, title: travelLabel(place.template, t), fullTrip: false };
  const [{ title, body, document, source, layout }] = buildTravelPages(
    planned,
    contentWorkspaceId,
    Date.now(),
    t,
  );
  return { title, body, document, layout, ...(source && { source }) };
}
