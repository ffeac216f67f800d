import type { HostedAvailability } from "@shared/hosted/hosted-workspace";
import type { ZolEnvelope } from "@shared/records/record-replies";
import { validZolModel, type ZolModel } from "@shared/records/zol-model";
import { canonicalChange } from "@shared/util/canonical";
import { isObject } from "@shared/util/guards";
import { ensure, ZolAccessError, ZolReadError } from "../zol-read-error";
import { lastModels } from "./last-models";
import { createZolConnections, type ZolConnectionOptions } from "./zol-connections";
import type { ZolCredential } from "./zol-credential";

/** While a connection is one of these, the user may see what they saw before. */
const KEEPING: HostedAvailability[] = ["connected", "offline", "sign-in-again"];

/** An answer whose envelope fits the connection; its other members are still unchecked. */
export type ZolReply = ZolEnvelope & Record<string, unknown>;

export type ZolClient = ReturnType<typeof createZolClient>;

/** The connections of all workspaces, with the requests over them. */
export function createZolClient(options: ZolConnectionOptions) {
  const connections = createZolConnections(options);
  const { credential, generation, fetchJSON, fetchModel, deny, connectionIdentity } = connections;
  const last = lastModels(options.directory, options.codec);
  /** The requests that are on their way, for each workspace. */
  const inflight = new Map<string, Map<string, Promise<ZolReply>>>();
  const changeCounts = new Map<string, number>();

  /** Whether the refusal of one request, or else of the model itself, ends the connection. */
  async function endsConnection(refusal: ZolAccessError, opened: ZolCredential): Promise<boolean> {
    if (refusal.connectionDenied) return true;
    const probe = await fetchModel(opened).catch((error: unknown) => error);
    return probe instanceof ZolAccessError;
  }

  async function exchange(
    opened: ZolCredential,
    isCurrent: () => boolean,
    route: string,
    body?: object,
  ): Promise<ZolReply> {
    const reply = await fetchJSON(opened, route, body);
    ensure(isCurrent(), "disconnected");
    ensure(isReplyOf(opened, reply), "model-changed");
    return reply;
  }

  /** Equal requests that are on their way together share one exchange. Nothing is kept afterwards. */
  async function request(workspaceId: string, route: string, body?: object): Promise<ZolReply> {
    const current = generation(workspaceId);
    const isCurrent = () => generation(workspaceId) === current;
    const opened = await credential(workspaceId);
    ensure(isCurrent(), "disconnected");

    const own = inflight.get(workspaceId) ?? new Map<string, Promise<ZolReply>>();
    inflight.set(workspaceId, own);
    const key = canonicalChange([current, route, body]);
    const shared = own.get(key);
    if (shared) return shared;
    const pending = exchange(opened, isCurrent, route, body)
      .catch(async (error: unknown) => {
        const isRefused = error instanceof ZolAccessError && isCurrent();
        if (isRefused && (await endsConnection(error, opened)) && isCurrent()) deny(workspaceId);
        throw error;
      })
      .finally(() => own.delete(key));
    own.set(key, pending);
    return pending;
  }

  /** How often this application has changed the workspace's records. */
  const changeCount = (workspaceId: string): number => changeCounts.get(workspaceId) ?? 0;

  /** A request that changes records: a read from before it is no answer for those who ask afterwards. */
  async function write(workspaceId: string, route: string, body: object): Promise<ZolReply> {
    try {
      return await request(workspaceId, route, body);
    } finally {
      inflight.delete(workspaceId);
      changeCounts.set(workspaceId, changeCount(workspaceId) + 1);
    }
  }

  /** Undefined for a workspace that isn't a hosted one. */
  const availabilityOf = async (workspaceId: string) =>
    (await options.hosted?.descriptor(workspaceId))?.availability;

  async function model(workspaceId: string): Promise<ZolModel> {
    const model = await request(workspaceId, "/model").catch(async (error: unknown) => {
      const isRefused = error instanceof ZolReadError && error.code === "access-denied";
      if (isRefused && (await availabilityOf(workspaceId)) !== "sign-in-again")
        await last.forget(workspaceId);
      throw error;
    });
    ensure(validZolModel(model, await credential(workspaceId)), "model-changed");
    void last.keep(workspaceId, () => connectionIdentity(workspaceId), model);
    return model;
  }

  /**
   * What the model was when the service last answered, for a time without the network or while the user has to sign in
   * again. Null once they have signed out, or lost their access.
   */
  async function lastModel(workspaceId: string): Promise<ZolModel | null> {
    const availability = await availabilityOf(workspaceId);
    if (availability && !KEEPING.includes(availability)) return null;
    const model = await last.read(workspaceId, await connectionIdentity(workspaceId));
    return validZolModel(model, await credential(workspaceId)) ? model : null;
  }

  return { ...connections, request, write, changeCount, model, lastModel };
}

function isReplyOf({ authorityId, workspaceId }: ZolCredential, reply: unknown): reply is ZolReply {
  return (
    isObject(reply) &&
    reply.protocol === "zol-desktop/1" &&
    reply.authorityId === authorityId &&
    reply.workspaceId === workspaceId
  );
}
