import { exchangeJson } from "../exchange";
import { HostedError } from "../hosted-error";
import { loadGrant, storeGrant } from "./grant-store";
import { type HostedContext, pinConnection } from "./hosted-context";
import { type HostedGrant, isSignedOut, readTokenReply } from "./hosted-grant";

const REFRESH_PATH = "/api/v1/auth/device/refresh";
/** A request must not arrive with a token that has just run out. */
const MIN_TOKEN_LIFE_MS = 30_000;

async function refresh(context: HostedContext, id: string, grant: HostedGrant): Promise<HostedGrant> {
  if (Date.parse(grant.refreshExpiresAt) <= Date.now()) throw new HostedError("sign-in-again");
  const checkConnection = pinConnection(context, id);
  const { origin, refreshToken } = grant;
  const reply = await exchangeJson(context, origin, REFRESH_PATH, { body: { refreshToken } });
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

/** The grant with an access token that is good for a request. Those who ask at the same time share one refresh. */
export async function authorized(context: HostedContext, id: string): Promise<HostedGrant> {
  await loadGrant(context, id);
  const state = context.connection(id);
  // As it is now: a refresh may have ended since it was loaded, and a refresh token serves once.
  const { grant } = state;
  if (!grant || isSignedOut(grant)) throw new HostedError("disconnected");
  if (Date.parse(grant.expiresAt) > Date.now() + MIN_TOKEN_LIFE_MS) return grant;
  if (!grant.refreshToken) throw new HostedError("sign-in-again");
  if (state.refresh) return state.refresh;

  const running = refresh(context, id, grant).finally(() => {
    if (state.refresh === running) state.refresh = null;
  });
  state.refresh = running;
  return running;
}
