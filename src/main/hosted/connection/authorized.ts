import { exchangeJson } from "../exchange";
import { HostedError } from "../hosted-error";
import { loadGrant, storeGrant, unconfirmed } from "./grant-store";
import { type HostedContext, pinConnection } from "./hosted-context";
import { type HostedGrant, isSignedOut, readTokenReply } from "./hosted-grant";

const REFRESH_PATH = "/api/v1/auth/device/refresh";
/** A request must not arrive with a token that has just run out. */
const MIN_TOKEN_LIFE_MS = 30_000;

async function refresh(context: HostedContext, id: string, grant: HostedGrant): Promise<HostedGrant> {
  const { origin, refreshToken, refreshExpiresAt } = grant;
  if (Date.parse(refreshExpiresAt) <= (context.clocks.now(origin) ?? 0))
    throw new HostedError("sign-in-again");
  const checkConnection = pinConnection(context, id);
  const reply = await exchangeJson(context, origin, REFRESH_PATH, { body: { refreshToken } }).catch(
    (error: unknown) => {
      // Its refusal is no answer to the request that waits for the token.
      throw error instanceof HostedError ? new HostedError(error.code) : error;
    },
  );
  const tokens = readTokenReply(reply, origin);
  checkConnection();
  if (tokens.accountId !== grant.accountId || tokens.workspaceId !== grant.workspaceId) {
    throw new HostedError("disconnected");
  }
  // The descriptor may have changed meanwhile; only the tokens are new.
  const refreshed = { ...(context.connection(id).grant ?? grant), ...tokens };
  await storeGrant(context, id, refreshed);
  return refreshed;
}

/** Those who ask at the same time share one refresh, as a refresh token serves once. */
function renew(context: HostedContext, id: string, grant: HostedGrant): Promise<HostedGrant> {
  const state = context.connection(id);
  if (state.refresh) return state.refresh;
  const running = refresh(context, id, grant).finally(() => {
    if (state.refresh === running) state.refresh = null;
  });
  state.refresh = running;
  return running;
}

/** The grant with an access token that is good for a request, as far as can be known without asking. */
export async function authorized(context: HostedContext, id: string): Promise<HostedGrant> {
  await loadGrant(context, id);
  // As it is now: a refresh may have ended since it was loaded.
  const { grant } = context.connection(id);
  if (!grant || isSignedOut(grant)) throw new HostedError("disconnected");
  const now = context.clocks.now(grant.origin);
  if (Date.parse(grant.expiresAt) > (now ?? Date.now()) + MIN_TOKEN_LIFE_MS) return grant;
  if (grant.refreshToken) return renew(context, id, grant);
  // Our own clock is no reason to send the user through the browser again.
  if (now === undefined) return grant;
  throw new HostedError("sign-in-again");
}

/** What the service takes again belongs to a sign-in that holds. How it stands is for the next look to tell. */
function noteAccepted(context: HostedContext, id: string): void {
  const state = context.connection(id);
  if (state.grant?.connection.availability !== "sign-in-again") return;
  state.grant = unconfirmed(state.grant);
  context.changed(id, { connection: true });
}

/**
 * Sends with the access token. When the service refuses that, it is renewed and the very same is sent once more. Fails
 * when the connection has become another one meanwhile.
 */
export async function sendAuthorized<Reply>(
  context: HostedContext,
  id: string,
  send: (grant: HostedGrant) => Promise<Reply>,
): Promise<Reply> {
  const checkConnection = pinConnection(context, id);
  const grant = await authorized(context, id);
  checkConnection();
  const reply = await send(grant).catch(async (error: unknown) => {
    // Not a page with 401 from somebody on the way: another token is no answer to that.
    const isRefused =
      error instanceof HostedError && error.httpStatus === 401 && error.code === "sign-in-again";
    const { grant: current } = context.connection(id);
    if (!isRefused || !current?.refreshToken) throw error;
    checkConnection();
    const renewed = current.token === grant.token ? await renew(context, id, current) : current;
    checkConnection();
    return send(renewed);
  });
  checkConnection();
  noteAccepted(context, id);
  return reply;
}
