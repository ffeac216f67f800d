/*
 * Signs a client in by device code and checks the tokens that it then sends, with all state kept
 * in `service.accounts` under the kinds "sign-in", "access" and "refresh". `beginSignIn` stores an
 * open sign-in, `decide` settles it, and `pollSignIn` has `issue` make the tokens once it is
 * approved. `refresh` calls `issue` too, for a new pair under the same grant. `authorize` checks
 * the access token of a call, and finishes the exchange of a refreshed pair. What is read gets
 * written back with `set` whenever it changes.
 */
import { z } from "zod";
import type { Call } from "./exchange";
import { Refusal } from "./refusal";
import { ACCOUNT, MAIN_WORKSPACE, PERSONAL_CONTENT, type Service } from "./service";
import { newAccessToken, newDeviceCode, newRefreshToken, newUserCode } from "./tokens";

const CODE_SECONDS = 600;
const POLL_SECONDS = 1;
/**
 * Used only where the settings give no `tokenSeconds`; a setting of 0 counts as given.
 */
const TOKEN_SECONDS = 3600;
const REFRESH_SECONDS = 30 * 24 * 3600;

/** What the account's own space allows, whatever else was asked for. */
const PERSONAL_SCOPES = [
  "content:personal",
  "content:read",
  "content:write",
  "assistant:read",
  "assistant:write",
  "people:read",
  "people:write",
  "inbox:personal:read",
  "inbox:personal:draft",
];

/**
 * Strict, so an unknown key fails the whole request. `browserHandoff` is either true or absent:
 * false is refused.
 */
const deviceRequest = z.strictObject({
  clientName: z.string().min(1),
  connectionType: z.enum(["workspace", "personal"]),
  scopes: z.array(z.string().max(99)).min(1),
  browserHandoff: z.literal(true).optional(),
});

/** A sign-in under way, by its user code. */
export interface SignIn {
  userCode: string;
  deviceCode: string;
  connectionType: "workspace" | "personal";
  scopes: string[];
  /**
   * In milliseconds since the epoch, as `inSeconds` gives it, though the durations above are in
   * seconds.
   */
  expiresAt: number;
  polls: number;
  decision: "open" | "approved" | "denied";
  /** The workspace that the user chose, and the id of who that was. */
  workspace: string;
  account: string;
  /**
   * The tokens once issued, kept so that a repeated poll gets the same ones instead of a second
   * pair.
   */
  reply?: unknown;
}

/** What a token opens. */
export interface Grant {
  connectionType: "workspace" | "personal";
  scopes: string[];
  workspace: string;
  account: string;
  expiresAt: number;
  /** The refresh token that ends once this access token is used. */
  replaces?: string;
}

const inSeconds = (seconds: number) => Date.now() + seconds * 1000;

/** Gives out tokens for the grant, as the replies carry them. */
function issue(
  { accounts, workspace }: Service,
  { connectionType, scopes, workspace: key, account }: Grant | SignIn,
  replaces?: string,
) {
  const [token, refreshToken] = [newAccessToken(), newRefreshToken()];
  const { workspaceId, settings } = workspace(key);
  const expiresAt = inSeconds(settings().tokenSeconds ?? TOKEN_SECONDS);
  const grant = { connectionType, scopes, workspace: key, account };
  // `replaces` goes only on the access token, where `authorize` finds it.
  accounts.set("access", token, { ...grant, expiresAt, replaces } satisfies Grant);
  const reply = {
    connectionType,
    token,
    expiresAt: new Date(expiresAt).toISOString(),
    user: { id: account },
  };
  // A personal connection gets no refresh token: the one drawn above is neither stored nor sent,
  // so the sign-in ends with its access token.
  if (connectionType === "personal") return reply;

  const refreshExpiresAt = inSeconds(REFRESH_SECONDS);
  accounts.set("refresh", refreshToken, { ...grant, expiresAt: refreshExpiresAt } satisfies Grant);
  return {
    ...reply,
    refreshToken,
    refreshExpiresAt: new Date(refreshExpiresAt).toISOString(),
    workspace: { id: workspaceId },
  };
}

function beginSignIn(service: Service, { body }: Call) {
  const request = deviceRequest.safeParse(body);
  // An unset setting accepts the handoff. Where it is turned off, only requests that ask for a
  // handoff are refused.
  const acceptsHandoff = service.workspace().settings().browserHandoff !== false;
  if (!request.success || (request.data.browserHandoff && !acceptsHandoff)) throw new Refusal(422, "invalid");
  const { connectionType, scopes, browserHandoff } = request.data;
  const [userCode, deviceCode] = [newUserCode(), newDeviceCode()];
  // The workspace and account set here are defaults, which `decide` may replace before any token
  // is issued.
  service.accounts.set("sign-in", userCode, {
    userCode,
    deviceCode,
    connectionType,
    scopes,
    expiresAt: inSeconds(CODE_SECONDS),
    polls: 0,
    decision: "open",
    workspace: MAIN_WORKSPACE,
    account: ACCOUNT.id,
  } satisfies SignIn);
  return {
    userCode,
    deviceCode,
    expiresIn: CODE_SECONDS,
    interval: POLL_SECONDS,
    verificationUri: `${service.origin}/dsh/authorize`,
    ...(browserHandoff && { browserPostUri: `${service.origin}/dsh/connect` }),
  };
}

export function findSignIn({ accounts }: Service, userCode: unknown): SignIn {
  const signIn = accounts.get<SignIn>("sign-in", String(userCode));
  // An expired sign-in is answered just like an unknown code.
  if (!signIn || signIn.expiresAt < Date.now()) throw new Refusal(400, "unknown_code");
  return signIn;
}

export function decide(
  service: Service,
  userCode: unknown,
  decision: "approved" | "denied",
  workspace?: string,
  account?: string,
) {
  // Refuses an unknown or expired code before anything is stored.
  const signIn = findSignIn(service, userCode);
  const chosen = workspace ?? signIn.workspace;
  // Choosing the personal space overrides the connection type and the scopes that the client asked
  // for, so `issue` later takes its personal branch.
  service.accounts.set("sign-in", signIn.userCode, {
    ...signIn,
    decision,
    workspace: chosen,
    account: account ?? signIn.account,
    ...(chosen === PERSONAL_CONTENT && { connectionType: "personal", scopes: PERSONAL_SCOPES }),
  });
}

function pollSignIn(service: Service, { body }: Call) {
  const { accounts, autoApprove } = service;
  const request = z.strictObject({ deviceCode: z.string() }).safeParse(body);
  // Sign-ins are stored by user code but polled by device code, hence the search. If none matches,
  // `findSignIn` gets undefined and refuses with 400.
  const known = accounts
    .all<SignIn>("sign-in")
    .find(({ deviceCode }) => deviceCode === request.data?.deviceCode);
  const signIn = findSignIn(service, known?.userCode);
  signIn.polls++;
  // With `autoApprove`, the first poll (polls = 1) is still pending and the second (polls = 2)
  // approves. A decision already made stands.
  if (autoApprove && signIn.polls > 1 && signIn.decision === "open") signIn.decision = "approved";
  if (signIn.decision === "approved") signIn.reply ??= issue(service, signIn);
  // Saves the count, the decision and the reply; it comes before the refusal below, so denied
  // polls are counted as well.
  accounts.set("sign-in", signIn.userCode, signIn);
  if (signIn.decision === "denied") throw new Refusal(403, "denied");
  return signIn.reply ?? { status: "pending" };
}

function refresh(service: Service, { body }: Call) {
  const request = z.strictObject({ refreshToken: z.string() }).safeParse(body);
  const refreshToken = request.data?.refreshToken ?? "";
  const grant = service.accounts.get<Grant>("refresh", refreshToken);
  if (!grant || grant.expiresAt < Date.now()) throw new Refusal(401, "unauthorized");
  // The old refresh token keeps working for now, so a client that loses this reply can ask again
  // with it.
  return issue(service, grant, refreshToken);
}

/** The grant of the request's token. A refreshed token ends its predecessor only here, when it has surely arrived. */
export function authorize({ accounts }: Service, call: Call): Grant {
  const [, token = ""] = /^Bearer (\S+)$/.exec(call.header("authorization") ?? "") ?? [];
  const grant = accounts.get<Grant>("access", token);
  if (!grant || grant.expiresAt < Date.now()) throw new Refusal(401, "unauthorized");
  // The first use of the new access token deletes the old refresh token. Clearing `replaces` then
  // spares later calls this step.
  if (grant.replaces) {
    accounts.delete("refresh", grant.replaces);
    accounts.set("access", token, { ...grant, replaces: undefined });
  }
  return grant;
}

/** Ends every sign-in, as the account's owner or a new password may. */
export function revokeTokens({ accounts }: Service) {
  for (const kind of ["access", "refresh"]) accounts.deleteAll(kind);
}

/** The only requests that carry no token; all of them are answered under `data`. */
export const SIGN_IN_ROUTES: Record<string, (service: Service, call: Call) => unknown> = {
  "/api/v1/auth/device": beginSignIn,
  "/api/v1/auth/device/token": pollSignIn,
  "/api/v1/auth/device/refresh": refresh,
};
