import type { HostedAvailability } from "@shared/hosted/hosted-workspace";
import { sendAuthorized } from "../connection/authorized";
import { isOtherConnection } from "../connection/descriptor";
import { bump, type HostedContext } from "../connection/hosted-context";
import { CONNECTION_PATH, exchangeJson, RENAME_PATH } from "../exchange";
import { HostedError } from "../hosted-error";
import { ANY_ORIGIN } from "./private-request";

const MODEL_PATH = "/api/v1/oru/zol/model";

const ALLOWED_PATHS = [
  /^\/api\/v1\/oru\/personal-memory(?:\/[\w-]{1,256})?$/,
  /^\/api\/v1\/oru\/content\/(?:agency|personal)\/rpc\/[A-Za-z]+$/,
  /^\/api\/v1\/oru\/zol\/[\w/?=&%.-]+$/,
  /^\/api\/v1\/oru\/journey\/[\w-]{1,128}\/[\w-]{1,128}$/,
];

function isAllowed(path: string): boolean {
  if (path === CONNECTION_PATH || path === RENAME_PATH) return true;
  if (!ALLOWED_PATHS.some((form) => form.test(path))) return false;
  // What is sent is what was checked: with ".." in it, written out or encoded, the client would ask for another path.
  return new URL(path, ANY_ORIGIN).href === ANY_ORIGIN + path;
}

/** What a refusal says about the connection, whatever was asked for. */
const LOST_ACCESS: Record<string, HostedAvailability> = {
  "sign-in-again": "sign-in-again",
  "access-removed": "access-removed",
  "oru-access-disabled": "access-denied",
};

/** What it says only when it answers for the connection itself or its record model. */
const UNUSABLE: Record<string, HostedAvailability> = {
  ...LOST_ACCESS,
  offline: "offline",
  "access-denied": "access-denied",
  "workspace-not-ready": "offline",
};

/** Keeps in memory what a failed request has shown of the connection. */
function noteFailure(context: HostedContext, id: string, path: string, error: unknown): void {
  const state = context.connection(id);
  if (!state.grant || !(error instanceof HostedError)) return;
  const known = path === CONNECTION_PATH || path === MODEL_PATH ? UNUSABLE : LOST_ACCESS;
  const availability = known[error.code];
  if (!availability) return;
  // The connection's own check may have contradicted the first failure. Said again, it would only set that off anew.
  if (path !== CONNECTION_PATH && state.failures.get(path) === error.code) return;
  state.failures.set(path, error.code);

  const before = state.grant.connection;
  const connection = { ...before, availability, storageAvailable: false };
  state.grant = { ...state.grant, connection };
  if (before.availability === availability && !before.storageAvailable) return;
  if (availability === "offline") context.changed(id, { connection: isOtherConnection(before, connection) });
  else bump(context, id);
}

export async function request(
  context: HostedContext,
  id: string,
  path: string,
  body?: object,
  requestId?: string,
): Promise<unknown> {
  if (!isAllowed(path)) throw new HostedError("invalid");
  const { generation } = context.connection(id);
  try {
    const reply = await sendAuthorized(context, id, ({ origin, token }) =>
      exchangeJson(context, origin, path, { body, token, requestId }),
    );
    context.connection(id).failures.delete(path);
    return reply;
  } catch (error) {
    // A failure of a connection that is gone says nothing about the one in its place.
    if (context.connection(id).generation === generation) noteFailure(context, id, path, error);
    throw error;
  }
}
