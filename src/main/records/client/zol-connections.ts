import type { SecureStringCodec } from "@main/hosted/secure-codec";
import { sha256 } from "@main/util/digest";
import type { ZolReference } from "@shared/content/workspace-references";
import { belongsToWorkspace } from "@shared/records/record-reference";
import type { ZolEnvelope } from "@shared/records/record-replies";
import { validZolModel, type ZolModel } from "@shared/records/zol-model";
import { canonicalChange } from "@shared/util/canonical";
import { isObject } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";
import { createKeyedQueue } from "@shared/util/serial-queue";
import { ensure, ZolAccessError, ZolReadError } from "../zol-read-error";
import { type HostedRoute, hostedExchange } from "./hosted-exchange";
import { localExchange } from "./local-exchange";
import { storedCredentials } from "./stored-credentials";
import { localCredentialOf, type ZolCredential } from "./zol-credential";

export interface ZolConnectionOptions {
  /** The application's data folder. */
  directory: string;
  codec: SecureStringCodec;
  hosted?: HostedRoute;
  /** The workspace's records must be read anew. */
  changed(workspaceId: string): void;
}

/** An answer whose envelope fits the connection; its other members are still unchecked. */
export type ZolReply = ZolEnvelope & Record<string, unknown>;

/** What the client knows of one workspace while the application runs. */
interface WorkspaceState {
  /** Rises with each invalidation, so that no answer crosses one. */
  generation: number;
  /** Rises with each connect and disconnect, so that the last one wins. */
  attempt: number;
  /** The local server refused the stored credential; only connect or disconnect ends that. */
  denied: boolean;
  inflight: Map<string, Promise<ZolReply>>;
}

/** The connections of all workspaces to their record models, and the exchanges over them. */
export function createZolConnections({ directory, codec, hosted, changed }: ZolConnectionOptions) {
  const stored = storedCredentials(directory, codec);
  const storing = createKeyedQueue();
  const states = new Map<string, WorkspaceState>();

  function stateOf(workspaceId: string): WorkspaceState {
    let state = states.get(workspaceId);
    if (!state) {
      state = { generation: 0, attempt: 0, denied: false, inflight: new Map() };
      states.set(workspaceId, state);
    }
    return state;
  }

  async function credential(workspaceId: string): Promise<ZolCredential> {
    const descriptor = await hosted?.descriptor(workspaceId);
    if (!descriptor) {
      ensure(!stateOf(workspaceId).denied, "access-denied");
      return stored.read(workspaceId);
    }
    const { zol, binding } = descriptor;
    if (!zol) throw new ZolReadError("disconnected");
    return {
      format: "zol-desktop-grant/1",
      hostedConnectionId: workspaceId,
      url: binding.origin,
      authorityId: zol.authorityId,
      workspaceId: zol.workspaceId,
      token: "",
    };
  }

  /** Answers on their way are refused when they arrive, and no new caller joins them. */
  function invalidate(workspaceId: string): void {
    const state = stateOf(workspaceId);
    state.generation++;
    state.inflight = new Map();
    changed(workspaceId);
  }

  /** One exchange with that credential, shared with nobody. */
  async function fetchJSON(credential: ZolCredential, route: string, body?: object): Promise<unknown> {
    const { hostedConnectionId } = credential;
    if (hostedConnectionId === undefined) return localExchange(credential, route, body);
    if (!hosted) throw new ZolReadError("disconnected");
    return hostedExchange(hosted, hostedConnectionId, route, body);
  }

  async function fetchModel(credential: ZolCredential): Promise<ZolModel> {
    const model = await fetchJSON(credential, "/model");
    ensure(validZolModel(model, credential), "model-changed");
    return model;
  }

  /** Whether a refusal of one request, or else of the model itself, ends the connection. */
  async function endsConnection(refusal: ZolAccessError, credential: ZolCredential): Promise<boolean> {
    if (refusal.connectionDenied) return true;
    const probe = await fetchModel(credential).catch((error: unknown) => error);
    return probe instanceof ZolAccessError;
  }

  async function exchange(
    workspaceId: string,
    credential: ZolCredential,
    route: string,
    body?: object,
  ): Promise<ZolReply> {
    const state = stateOf(workspaceId);
    const { generation } = state;
    let reply: unknown;
    try {
      reply = await fetchJSON(credential, route, body);
    } catch (error) {
      const isCurrent = () => state.generation === generation;
      if (error instanceof ZolAccessError && isCurrent()) {
        const ended = await endsConnection(error, credential);
        if (ended && isCurrent()) {
          state.denied = true;
          invalidate(workspaceId);
        }
      }
      throw error;
    }
    ensure(state.generation === generation, "disconnected");
    ensure(isReplyOf(credential, reply), "model-changed");
    return reply;
  }

  /** Equal requests on their way at the same time share one exchange; nothing is kept afterwards. */
  async function request(workspaceId: string, route: string, body?: object): Promise<ZolReply> {
    const state = stateOf(workspaceId);
    const { generation } = state;
    const opened = await credential(workspaceId);
    ensure(state.generation === generation, "disconnected");
    const { inflight } = state;
    const key = canonicalChange([route, body ?? null]);
    let pending = inflight.get(key);
    if (!pending) {
      pending = exchange(workspaceId, opened, route, body).finally(() => inflight.delete(key));
      inflight.set(key, pending);
    }
    return pending;
  }

  async function model(workspaceId: string): Promise<ZolModel> {
    const model = await request(workspaceId, "/model");
    ensure(validZolModel(model, await credential(workspaceId)), "model-changed");
    return model;
  }

  async function connect(workspaceId: string, source: string): Promise<ZolModel> {
    const pasted = localCredentialOf(parseJson(source));
    const state = stateOf(workspaceId);
    const attempt = ++state.attempt;
    const ensureNewest = () => ensure(state.attempt === attempt, "disconnected");
    const model = await fetchModel(pasted);
    await storing(workspaceId, async () => {
      ensureNewest();
      await stored.write(workspaceId, pasted);
    });
    ensureNewest();
    state.denied = false;
    invalidate(workspaceId);
    return model;
  }

  async function disconnect(workspaceId: string): Promise<void> {
    const state = stateOf(workspaceId);
    state.attempt++;
    state.denied = false;
    await storing(workspaceId, () => stored.remove(workspaceId));
    invalidate(workspaceId);
  }

  /** Null unless the workspace is a hosted one. */
  const hostedIdentity = async (workspaceId: string) => (await hosted?.identity(workspaceId)) ?? null;

  /** Equal as long as the workspace is connected to the same account and record workspace. */
  async function connectionIdentity(workspaceId: string): Promise<string> {
    const identity = await hostedIdentity(workspaceId);
    if (identity !== null) return identity;
    const local = await credential(workspaceId).catch(() => null);
    return local ? sha256(JSON.stringify(local)) : "disconnected";
  }

  /** Changes also when the same connection was made anew. */
  async function connectionScope(workspaceId: string): Promise<string> {
    const identity = await connectionIdentity(workspaceId);
    return JSON.stringify([identity, stateOf(workspaceId).generation, hosted?.generation(workspaceId) ?? 0]);
  }

  async function checkReference(workspaceId: string, reference: unknown): Promise<ZolReference> {
    const opened = await credential(workspaceId);
    ensure(belongsToWorkspace(reference, opened));
    return reference;
  }

  return {
    credential,
    connect,
    disconnect,
    invalidate,
    hostedIdentity,
    connectionIdentity,
    connectionScope,
    model,
    request,
    fetchJSON,
    checkReference,
  };
}

export type ZolConnections = ReturnType<typeof createZolConnections>;

function isReplyOf({ authorityId, workspaceId }: ZolCredential, reply: unknown): reply is ZolReply {
  return (
    isObject(reply) &&
    reply.protocol === "zol-desktop/1" &&
    reply.authorityId === authorityId &&
    reply.workspaceId === workspaceId
  );
}
