/*
 * Reads trip plans and knowledge about places. Plans go through checkTrip and readPlan, which
 * makes sure that the model and the answer came over one connection; a parser then gets the answer
 * together with the reference and the model's digest. Place reads go through readPlace, which
 * compares the answer's reference with the one asked for and returns the knowledge unchecked, so
 * each caller has to validate it.
 */
import type { ZolReference } from "@shared/content/workspace-references";
import { type DestinationKnowledge, validDestinationKnowledge } from "@shared/records/destinations";
import {
  type LibraryKnowledge,
  validLibraryKnowledge,
  validLibraryQuery,
} from "@shared/records/travel-library";
import {
  parseTravelPlanSummary,
  parseTravelPlanVersion,
  type TravelPlanSummary,
  type TravelPlanVersion,
} from "@shared/records/travel-plan-read";
import { canonicalChange } from "@shared/util/canonical";
import { isObject } from "@shared/util/guards";
import { ensure } from "../zol-read-error";
import type { ZolClient, ZolReply } from "./zol-client";

/** The form of travel planning whose plans can be read on their own. */
const READABLE_PLANNING = 3;

/** Trip plans, and what the travel library knows of a place. */
export function travelReads({ request, checkReference, connectionScope, model }: ZolClient) {
  async function checkTrip(workspaceId: string, input: unknown): Promise<ZolReference> {
    const reference = await checkReference(workspaceId, input);
    ensure(reference.entity === "trip");
    return reference;
  }

  async function readPlan(
    workspaceId: string,
    body: object,
  ): Promise<{ reply: ZolReply; modelDigest: string }> {
    // The scope is taken before the model is read and compared twice: before the request, so that
    // nothing is asked over a new connection, and after it, so that the answer and modelDigest
    // belong together.
    const scope = await connectionScope(workspaceId);
    const ensureSame = async () => ensure((await connectionScope(workspaceId)) === scope, "disconnected");
    const { travelPlanning, modelDigest } = await model(workspaceId);
    // Any other value, a missing one included, stops here before the plan is asked for.
    ensure(travelPlanning === READABLE_PLANNING, "unsupported");
    await ensureSame();
    const reply = await request(workspaceId, "/workspace-read", body);
    await ensureSame();
    return { reply, modelDigest };
  }

  /** What is known of a place, as long as the answer is about that place. */
  async function readPlace(
    workspaceId: string,
    route: string,
    place: unknown,
    input: object,
  ): Promise<unknown> {
    const reference = await checkReference(workspaceId, place);
    ensure(reference.entity === "place");
    const reply = await request(workspaceId, route, input);
    // Both are compared in canonical form, because two separately parsed objects are never equal
    // by ===.
    ensure(canonicalChange(reply.reference) === canonicalChange(reference));
    return reply.knowledge;
  }

  return {
    async travelPlanSummary(workspaceId: string, input: unknown): Promise<TravelPlanSummary> {
      const reference = await checkTrip(workspaceId, input);
      const { reply, modelDigest } = await readPlan(workspaceId, { kind: "travel-planning", reference });
      const summary = parseTravelPlanSummary(reply, reference, modelDigest);
      ensure(summary !== null);
      return summary;
    },

    async travelPlanVersion(workspaceId: string, input: unknown): Promise<TravelPlanVersion> {
      ensure(isObject(input));
      const { version } = input;
      // Version 0 is allowed; -1, 1.5 and anything past 2^53 - 1 are refused before a request is
      // sent.
      ensure(typeof version === "number" && Number.isSafeInteger(version) && version >= 0);
      const reference = await checkTrip(workspaceId, input.reference);
      const body = { kind: "travel-plan-version", reference, version };
      const { reply, modelDigest } = await readPlan(workspaceId, body);
      const plan = parseTravelPlanVersion(reply, reference, modelDigest, version);
      ensure(plan !== null);
      return plan;
    },

    async library(workspaceId: string, input: unknown): Promise<LibraryKnowledge> {
      ensure(isObject(input) && isOptionalFlag(input.refresh));
      const { reference, query, refresh } = input;
      ensure(validLibraryQuery(query));
      // Only these members are sent. A refresh of false is passed on, while a missing one is left
      // out.
      const body = { reference, query, ...(refresh !== undefined && { refresh }) };
      const knowledge = await readPlace(workspaceId, "/place-library", reference, body);
      ensure(validLibraryKnowledge(knowledge, query));
      return knowledge;
    },

    async destinationKnowledge(workspaceId: string, input: unknown): Promise<DestinationKnowledge> {
      ensure(isObject(input) && isOptionalFlag(input.refresh));
      // The place is taken from the same input that is sent, so the reference checked is the one
      // that the service gets.
      const knowledge = await readPlace(workspaceId, "/place-knowledge", input.reference, input);
      ensure(validDestinationKnowledge(knowledge));
      return knowledge;
    },
  };
}

const isOptionalFlag = (value: unknown) => value === undefined || typeof value === "boolean";
