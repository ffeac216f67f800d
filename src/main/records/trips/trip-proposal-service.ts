import { isDeepStrictEqual } from "node:util";
import { lookAt } from "@main/content/store/look-at";
import { shortDigest } from "@main/util/digest";
import { untakenTitle } from "@shared/content/readable-title";
import { pageForRecord } from "@shared/content/record-owner";
import { TRAVEL_SOURCE_PREFIX } from "@shared/content/travel-templates";
import { t } from "@shared/i18n/translate";
import { type TripProposalRequest, validTripProposalRequest } from "@shared/records/trip-proposal";
import type { TripOperationState } from "@shared/records/zol-operations";
import type { ZolRecord } from "@shared/records/zol-record";
import { writePages } from "../page-writes";
import { ensure } from "../zol-read-error";
import { type PageScope, type PageServiceOptions, takePageScope } from "./page-scope";
import { approvedVersion, proposalItems } from "./plan-items";
import { tripProposalBody, tripTravelPackBody } from "./trip-pages";

/** Writes pages from the plan of a trip. Each is a snapshot: the user edits it, and no later plan touches it. */
export function createTripProposalService(options: PageServiceOptions<"operationRead" | "record">) {
  const { client, changed = () => {} } = options;

  async function readState(workspaceId: string, { reference }: TripProposalRequest) {
    const state = await client.operationRead(workspaceId, { kind: "trip", reference });
    ensure(state.kind === "trip");
    return state;
  }

  return {
    /** Answers the page's id; a repeated request that of the page it made. */
    async create(workspaceId: string, request: unknown): Promise<string> {
      ensure(validTripProposalRequest(request));
      const scope = await takePageScope(options, workspaceId);
      const { store, during } = scope;
      const id = pageIdOf(scope, request);
      const [state, { record }] = await during(
        Promise.all([readState(workspaceId, request), client.record(workspaceId, request.reference)]),
      );
      if (await isWritten(scope, id)) return id;
      ensure(!record.archived && state.revision === request.revision, "conflict");
      const page = pageFor(request, state, headingOf(state, record));

      const { pages } = await during(lookAt(store));
      const parent = pageForRecord(pages, request.reference);
      ensure(parent !== undefined && !parent.trashRootId, "unavailable");

      const now = await during(readState(workspaceId, request));
      const isSame = now.revision === state.revision && isDeepStrictEqual(now.observed, state.observed);
      ensure(isSame, "conflict");
      // The same request may have come in twice.
      if (await isWritten(scope, id)) return id;
      await writePages(() =>
        store.command({
          type: "create-page",
          id,
          parentId: parent.id,
          ...page,
          title: untakenTitle(
            page.title,
            pages.filter(({ parentId }) => parentId === parent.id),
          ),
          document: null,
          layout: "document",
        }),
      );
      changed(workspaceId);
      return id;
    },
  };
}

export type TripProposalService = ReturnType<typeof createTripProposalService>;

function pageIdOf({ connection }: PageScope, { reference, revision, requestId, kind }: TripProposalRequest) {
  const identity = [connection, reference, revision, requestId];
  return `proposal-${shortDigest(JSON.stringify(kind === "travel-pack" ? [...identity, kind] : identity))}`;
}

async function isWritten({ store, during }: PageScope, id: string): Promise<boolean> {
  const { pages } = await during(lookAt(store));
  const page = pages.find((each) => each.id === id);
  ensure(!page?.trashRootId, "conflict");
  return page !== undefined;
}

function headingOf({ observed: { client, route } }: TripOperationState, trip: ZolRecord): string {
  if (!client || !route?.length) return trip.title;
  return t("tripProposal.heading", {
    client: client.title,
    route: route.map(({ label }) => label).join(" → "),
  });
}

function pageFor({ kind }: TripProposalRequest, state: TripOperationState, heading: string) {
  if (kind === "travel-pack") {
    const version = approvedVersion(state);
    ensure(version !== undefined && version.items.length > 0);
    return {
      title: t("recordNotebook.packVersion", { version: version.number }),
      body: tripTravelPackBody(state, heading),
      source: { kind: "template", id: "trip-notebook/1/travel-pack" },
    } as const;
  }
  ensure(proposalItems(state).length > 0);
  return {
    title: t("tripProposal.pageTitle"),
    body: tripProposalBody(state, heading),
    source: { kind: "template", id: `${TRAVEL_SOURCE_PREFIX}client-proposal` },
  } as const;
}
