/*
 * Builds the plain summary that tells an agent about its workspace: identity, versions, available
 * queries, the user's current view and the skills on offer. The caller supplies the facts; nothing
 * is fetched here, and only the clock and the time zone are looked up when they aren't given.
 * Without a model, the records part carries the error as its status, and the parts taken straight
 * from the model are null. Names, queries and version events are cut to fixed sizes, which bounds
 * these parts.
 */
import type { ConversationSurface } from "@shared/content/workspace-conversation";
import { isKnownVersion, verifiedBlueprintVersion } from "@shared/hosted/verified-version";
import { belongsToModel } from "@shared/records/workspace-experience";
import type { ZolModel } from "@shared/records/zol-model";
import { skillsForModel } from "./workspace-skills";

const MAX_NAME_LENGTH = 180;
const MAX_QUERIES = 40;
const MAX_ID_LENGTH = 200;
const MAX_EVENTS = 10;
const FIRST_ENTITIES = ["client", "trip", "traveler"];

export interface ConversationFacts {
  workspaceId: string;
  model?: ZolModel;
  /** Why there is no model. */
  error?: string;
  /**
   * Passed on only if isSeenHere accepts it; otherwise the context has null.
   */
  surface?: ConversationSurface;
  skillsAvailable: boolean;
  now?: number;
  timezone?: string;
}

/** What an agent is told of its workspace with every message: where it stands and what it may do, but no content. */
export function buildWorkspaceConversationContext({
  workspaceId,
  model,
  error = "unavailable",
  surface,
  skillsAvailable,
  now = Date.now(),
  timezone = Intl.DateTimeFormat().resolvedOptions().timeZone,
}: ConversationFacts) {
  const { blueprint } = model ?? {};
  return {
    contract: "workspace-conversation/1",
    guidanceVersion: "1.0.0",
    observedAt: new Date(now).toISOString(),
    timezone,
    workspace: {
      desktopId: workspaceId,
      name: model?.label?.slice(0, MAX_NAME_LENGTH) ?? null,
      authorityId: model?.authorityId ?? null,
      recordWorkspaceId: model?.workspaceId ?? null,
    },
    records: model ? describeRecords(model) : { status: error },
    blueprint: blueprint
      ? {
          key: blueprint.key,
          version: blueprint.version,
          revision: blueprint.revision,
          status: blueprint.status,
        }
      : null,
    modelSource: model?.modelSource ?? null,
    blueprintVersion: describeVersion(model),
    surface: surface && isSeenHere(surface, workspaceId, model) ? surface : null,
    access: {
      scope: "bound-workspace",
      reads: "Each workspace tool revalidates permission at execution.",
      writes:
        "No additional write or approval authority. Use available reviewed workflows; general tools keep their permission rules.",
    },
    skills: skillsAvailable
      ? skillsForModel(model).map(({ id, version, description }) => ({ id, version, description }))
      : [],
  };
}

/**
 * Offers at most 40 queries, those on FIRST_ENTITIES before the others, so that the cut falls on
 * the others first. The sort is stable and keeps the model's order within both groups. It works on
 * the array that filter made, so the model's own list isn't reordered.
 */
function describeRecords({ modelDigest, schemaVersion, queries, travelOperations }: ZolModel) {
  // An overlong id drops its whole query, because a shortened id would no longer match. Null
  // passes.
  const isShort = (id: string | null) => id === null || id.length <= MAX_ID_LENGTH;
  // 0 for the first entities and 1 for the rest: a trip query against another gives 0 - 1 = -1 and
  // goes first.
  const comesLater = ({ entity }: { entity: string }) => Number(!FIRST_ENTITIES.includes(entity));
  const kept = queries
    .filter(({ id, entity, contextEntity }) => [id, entity, contextEntity].every(isShort))
    .sort((a, b) => comesLater(a) - comesLater(b))
    .slice(0, MAX_QUERIES);
  // The truncation flag compares with the unfiltered list, so a query dropped for its long id
  // counts as well: 12 queries of which one is too long give 11 and true.
  return {
    status: "available",
    modelDigest,
    schemaVersion: schemaVersion ?? null,
    queries: kept.map(({ id, entity, contextEntity }) => ({ id, entity, contextEntity })),
    queriesTruncated: queries.length > kept.length,
    travelOperations: travelOperations === 1,
  };
}

function describeVersion(model?: ZolModel) {
  const version = verifiedBlueprintVersion(model?.blueprintVersion, model?.modelSource);
  if (!isKnownVersion(version)) return { state: "unknown", label: "Version unknown" };
  const { state, source, companyVersion, custom, latestAvailable, history } = version;
  // Event details come from the end of the history. With 14 entries and no historyCount, the count
  // is 14 and entries 5 to 14 are listed.
  return {
    state,
    sourceId: source.id,
    sourceLabel: source.label,
    companyVersion,
    custom,
    latestAvailable,
    ...(history && {
      historyCount: version.historyCount ?? history.length,
      recentEvents: history.slice(-MAX_EVENTS).map(({ event, companyVersion, kind, sourceId, at }) => ({
        event,
        companyVersion,
        kind,
        sourceId,
        at,
      })),
    }),
  };
}

/**
 * A surface with a reference also needs a model that the reference belongs to, so it is dropped
 * while the model can't be read. One without a reference needs only the right workspace.
 */
function isSeenHere(surface: ConversationSurface, workspaceId: string, model?: ZolModel): boolean {
  const { reference } = surface;
  return surface.workspaceId === workspaceId && (!reference || (!!model && belongsToModel(model, reference)));
}
