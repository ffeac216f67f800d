/*
 * Signs a connection in with a device code, and out again. `startSignIn` leaves a pending
 * authorization in the connection's shared state, and the caller then repeats `pollSignIn` until
 * it returns a connection instead of null. Once approved, a poll trades the code for tokens, reads
 * the descriptor with them and stores both as a grant. Cancelling, signing out or starting again
 * moves the generation, and work that was waiting meanwhile finds this out when it compares the
 * number after its wait.
 */
import { hostedIdentity } from "@shared/hosted/hosted-identity";
import { type HostedConnection, isHttpsOrigin } from "@shared/hosted/hosted-workspace";
import type { DeviceAuthorization, SignInOptions } from "@shared/hosted/sign-in";
import { isObject } from "@shared/util/guards";
import { desktopBrowserHandoff } from "../desktop-browser-handoff";
import { CONNECTION_PATH, exchangeJson } from "../exchange";
import { HostedError } from "../hosted-error";
import { checkDescriptor, hasRecords } from "./descriptor";
import { requestDeviceCode } from "./device-code";
import { loadFormerGrant, removeGrant, storeGrant } from "./grant-store";
import { bump, type ConnectionState, type HostedContext, type PendingAuthorization } from "./hosted-context";
import { type GrantTokens, readTokenReply } from "./hosted-grant";

const TOKEN_PATH = "/api/v1/auth/device/token";

/**
 * Closes the browser page first, because the authorization holds the only handle to it here.
 */
function dropAuthorization(state: ConnectionState): void {
  state.authorization?.closeBrowser?.();
  state.authorization = null;
}

export async function startSignIn(
  context: HostedContext,
  id: string,
  origin: string,
  options: SignInOptions,
): Promise<DeviceAuthorization> {
  if (!isHttpsOrigin(origin)) throw new HostedError("invalid");
  const state = context.connection(id);
  dropAuthorization(state);
  bump(context, id);
  // Read after the bump, or this sign-in would take its own bump for somebody else's.
  const { generation } = state;
  const code = await requestDeviceCode(context, id, origin);
  if (state.generation !== generation) throw new HostedError("invalid");
  const { userCode, deviceCode, verificationUri, browserPostUri, interval } = code;
  const expiresAt = Date.now() + code.expiresIn * 1_000;

  // Only a comfort: without it the user goes to the service's own page and types the code.
  const page =
    browserPostUri === undefined
      ? null
      : await desktopBrowserHandoff(browserPostUri, userCode, expiresAt, options).catch(() => null);
  if (state.generation !== generation) {
    // The page isn't in the state yet, so `dropAuthorization` could not have closed it.
    page?.close();
    throw new HostedError("disconnected");
  }

  state.authorization = {
    origin,
    deviceCode,
    expiresAt,
    nextPoll: 0,
    interval,
    generation,
    closeBrowser: page?.close,
  };
  // Spreading null adds nothing, so `browserUrl` is missing when there is no page.
  return { userCode, verificationUri, expiresAt, interval, ...(page && { browserUrl: page.url }) };
}

/** Null while the user has not approved. */
async function exchangeCode(
  context: HostedContext,
  { origin, deviceCode }: PendingAuthorization,
): Promise<GrantTokens | null> {
  const reply = await exchangeJson(context, origin, TOKEN_PATH, { body: { deviceCode } });
  // A pending reply holds no token and would fail in `readTokenReply` as "invalid", so it is
  // picked out first.
  const isPending = isObject(reply) && isObject(reply.data) && reply.data.status === "pending";
  return isPending ? null : readTokenReply(reply, origin);
}

export async function pollSignIn(
  context: HostedContext,
  id: string,
  destination: (connection: HostedConnection) => string | Promise<string> = () => id,
): Promise<HostedConnection | null> {
  const state = context.connection(id);
  const { authorization } = state;
  // The deadline also covers polls that already have tokens and only lack the descriptor.
  if (!authorization || authorization.expiresAt <= Date.now()) throw new HostedError("authorization-expired");
  if (performance.now() < authorization.nextPoll) return null;
  // Set before the request, so that an overlapping call returns null instead of asking too. With
  // an interval of 5, a poll at 20,000 ms blocks others until 25,000 ms.
  authorization.nextPoll = performance.now() + authorization.interval * 1_000;

  const checkSignIn = () => {
    const isCurrent = state.authorization === authorization && state.generation === authorization.generation;
    if (!isCurrent) throw new HostedError("disconnected");
  };

  // Kept on the authorization: if a later step fails, the next poll skips the exchange.
  authorization.tokens ??= (await exchangeCode(context, authorization)) ?? undefined;
  checkSignIn();
  const { tokens, origin } = authorization;
  if (!tokens) return null;

  const reply = await exchangeJson(context, origin, CONNECTION_PATH, { token: tokens.token });
  const connection = checkDescriptor(reply, tokens);
  // Only a workspace sign-in has a refresh token. The authorization stays, so later polls can try
  // again until it expires.
  if (tokens.refreshToken && !hasRecords(connection)) throw new HostedError("workspace-not-ready");
  checkSignIn();

  const target = await destination(connection);
  const former = await loadFormerGrant(context, target);
  checkSignIn();
  // An id that already has a grant accepts only the same identity again.
  if (former && hostedIdentity(former.connection.binding) !== hostedIdentity(connection.binding)) {
    throw new HostedError("other-account");
  }

  // Whatever still runs under the former grant ends here. The sign-in goes on, also after a failed write.
  context.connection(target).generation++;
  // If the target is this same id, the line above has just moved its generation, say from 3 to 4.
  // Without following it, the next poll after a failed write would end as "disconnected".
  authorization.generation = state.generation;
  await storeGrant(context, target, { ...tokens, connection });
  // Another sign-in may have begun during the write, and that one must stay.
  if (state.authorization === authorization) dropAuthorization(state);
  bump(context, id);
  if (target !== id) bump(context, target);
  return structuredClone(connection);
}

/**
 * The bump also stops a start that still waits for its code and has no authorization to drop.
 */
export function cancelAuthorization(context: HostedContext, id: string): void {
  dropAuthorization(context.connection(id));
  bump(context, id);
}

/** Erases the tokens. What the connection was stays known, so that its interrupted writes can be resumed. */
export async function disconnect(context: HostedContext, id: string): Promise<void> {
  const state = context.connection(id);
  dropAuthorization(state);
  state.refresh = null;
  // Before the first wait, so that no request still running can store or return anything.
  state.generation++;
  try {
    const grant = await loadFormerGrant(context, id);
    if (!grant) await removeGrant(context, id);
    else {
      const connection = {
        ...grant.connection,
        availability: "disconnected" as const,
        storageAvailable: false,
        checkedAt: null,
      };
      // Empty tokens pass `isStoredGrant` only together with the "disconnected" availability set
      // above.
      await storeGrant(context, id, { ...grant, token: "", refreshToken: "", connection });
    }
  } finally {
    // Told after the write, and also when it failed; the error still reaches the caller.
    context.changed(id, { connection: true });
  }
}
