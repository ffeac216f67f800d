import type { SecureStringCodec } from "@main/hosted/secure-codec";
import { sha256 } from "@main/util/digest";
import type { ZolReference } from "@shared/content/workspace-references";
import { belongsToWorkspace } from "@shared/records/record-reference";
import type { ZolModel } from "@shared/records/zol-model";
import { parseJson } from "@shared/util/json";
import { createKeyedQueue } from "@shared/util/serial-queue";
import { ensure, ZolReadError } from "../zol-read-error";
import { exchanges } from "./exchange";
import type { HostedRoute } from "./hosted-exchange";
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

interface ConnectionState {
  /** Rises with each invalidation, so that no answer crosses one. */
  generation: number;
  /** Rises with each connect and disconnect, so that the last one wins. */
  attempt: number;
  /** The local server refused the stored credential; only connect or disconnect ends that. */
  denied: boolean;
}

/** What each workspace's records are reached with: its hosted connection, or else a credential that the user picked. */
export function createZolConnections({ directory, codec, hosted, changed }: ZolConnectionOptions) {
  const { fetchJSON, fetchModel } = exchanges(hosted);
  const stored = storedCredentials(directory, codec);
  const storing = createKeyedQueue();
  const states = new Map<string, ConnectionState>();

  function stateOf(workspaceId: string): ConnectionState {
    const known = states.get(workspaceId);
    if (known) return known;
    const state = { generation: 0, attempt: 0, denied: false };
    states.set(workspaceId, state);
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

  /** Answers that are still on their way are refused when they arrive. */
  function invalidate(workspaceId: string): void {
    stateOf(workspaceId).generation++;
    changed(workspaceId);
  }

  /** Keeps the credential of a local record server, once that has shown its model. */
  async function connect(workspaceId: string, source: string): Promise<ZolModel> {
    const picked = localCredentialOf(parseJson(source));
    const state = stateOf(workspaceId);
    const attempt = ++state.attempt;
    const ensureNewest = () => ensure(state.attempt === attempt, "disconnected");
    const model = await fetchModel(picked);
    await storing(workspaceId, async () => {
      ensureNewest();
      await stored.write(workspaceId, picked);
    });
    ensureNewest();
    state.denied = false;
    invalidate(workspaceId);
    return model;
  }

  async function disconnect(workspaceId: string): Promise<void> {
    const state = stateOf(workspaceId);
    state.attempt++;
    await storing(workspaceId, () => stored.remove(workspaceId));
    state.denied = false;
    invalidate(workspaceId);
  }

  /** Null unless the workspace is a hosted one. */
  const hostedIdentity = async (workspaceId: string) => (await hosted?.identity(workspaceId)) ?? null;

  /** Equal as long as the workspace reaches the same records as the same user. */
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

  /** Refuses whatever is no reference to a record of the workspace's own model. */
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
    checkReference,
    fetchJSON,
    fetchModel,
    generation: (workspaceId: string) => stateOf(workspaceId).generation,
    deny(workspaceId: string): void {
      stateOf(workspaceId).denied = true;
      invalidate(workspaceId);
    },
  };
}
