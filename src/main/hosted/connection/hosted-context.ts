import { HostedError } from "../hosted-error";
import type { SecureStringCodec } from "../secure-codec";
import type { GrantTokens, HostedGrant } from "./hosted-grant";
import { createServiceClocks } from "./service-clocks";

/** What a change means to those who hold something read over the connection. */
export interface HostedChange {
  /**
   * It leads elsewhere now, or access was gained or lost. False when only the network came or went, or details
   * changed: what was read before still holds.
   */
  connection: boolean;
}

/** A sign-in that waits for the user. */
export interface PendingAuthorization {
  origin: string;
  deviceCode: string;
  expiresAt: number;
  /** In time passed, which goes on when somebody sets the clock back. */
  nextPoll: number;
  interval: number;
  generation: number;
  closeBrowser?: () => void;
  /** Once the user has approved: the code is spent, and only the descriptor is still missing. */
  tokens?: GrantTokens;
}

export interface ConnectionState {
  generation: number;
  /** Null until read from its file. */
  grant: HostedGrant | null;
  authorization: PendingAuthorization | null;
  refresh: Promise<HostedGrant> | null;
  /** Counts status reads and renames: only the newest read may store what it got. */
  statusReads: number;
  isRenaming: boolean;
  /** What the last request to each path failed with, until one succeeds. */
  failures: Map<string, string>;
}

export interface HostedContext {
  /** The data folder. */
  readonly directory: string;
  readonly codec: SecureStringCodec;
  readonly changed: (id: string, change: HostedChange) => void;
  readonly transport: typeof fetch;
  readonly clocks: ReturnType<typeof createServiceClocks>;
  /** The stored writes that this run has sent: the first request id of each, by its file. */
  readonly liveWrites: Map<string, string>;
  connection(id: string): ConnectionState;
}

export function createHostedContext(
  directory: string,
  codec: SecureStringCodec,
  changed: HostedContext["changed"],
  transport: typeof fetch,
): HostedContext {
  const connections = new Map<string, ConnectionState>();

  function connection(id: string): ConnectionState {
    const known = connections.get(id);
    if (known) return known;
    const state: ConnectionState = {
      generation: 0,
      grant: null,
      authorization: null,
      refresh: null,
      statusReads: 0,
      isRenaming: false,
      failures: new Map(),
    };
    connections.set(id, state);
    return state;
  }

  const clocks = createServiceClocks();
  return { directory, codec, changed, transport, clocks, liveWrites: new Map(), connection };
}

/** Ends whatever still works for the connection as it was, and tells everybody. */
export function bump(context: HostedContext, id: string): void {
  context.connection(id).generation++;
  context.changed(id, { connection: true });
}

/** Call the result after every wait: it fails once the connection is no longer the one it was now. */
export function pinConnection(context: HostedContext, id: string): () => void {
  const state = context.connection(id);
  const { generation } = state;
  return () => {
    if (state.generation !== generation) throw new HostedError("disconnected");
  };
}
