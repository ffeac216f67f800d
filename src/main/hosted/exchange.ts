import { fetchDirect } from "@main/util/direct-fetch";
import { isHtmlPage } from "@main/util/html-page";
import { readBounded } from "@main/util/read-bounded";
import { isObject } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";
import type { HostedContext } from "./connection/hosted-context";
import { HostedError } from "./hosted-error";

const MAX_REPLY_BYTES = 32 * 1024 * 1024;
const MAX_REFUSAL_BYTES = 8_192;

export const DEVICE_PATH = "/api/v1/auth/device";
export const CONNECTION_PATH = "/api/v1/oru/connection";
export const RENAME_PATH = "/api/v1/oru/workspace/rename";

/** Any answer of the service, whatever its status. No redirect is followed: it could carry a token elsewhere. */
export async function send(context: HostedContext, address: string, init: RequestInit): Promise<Response> {
  const response = await fetchDirect(address, init, context.transport).catch(() => {
    throw new HostedError("offline");
  });
  context.clocks.hear(new URL(address).origin, response);
  return response;
}

/** Whether the same may well be taken later: the service is in trouble, or it was too slow, too early or too often. */
export const isPassing = (status: number): boolean => status >= 500 || [408, 425, 429].includes(status);

export function dropBody({ body }: Response): void {
  body?.cancel().catch(() => {});
}

/** The service's own error in the body of a refusal. */
async function refusalError(response: Response): Promise<unknown> {
  const bytes = await readBounded(response, MAX_REFUSAL_BYTES).catch(() => null);
  const reply = bytes && parseJson(bytes.toString());
  return isObject(reply) ? reply.error : undefined;
}

/** Words for people in place of JSON: a proxy or load balancer has answered, and the service may not have been asked. */
const isPage = ({ headers }: Response) => headers.get("content-type")?.startsWith("text/") === true;

function refusalCode(path: string, response: Response, error: unknown): string {
  const { status } = response;
  const reason = isObject(error) ? error.code : undefined;
  // Only the service itself can end an access.
  if ([401, 403].includes(status) && !error && isHtmlPage(response)) return "offline";
  if (status === 401) return "sign-in-again";
  if (status === 403 || status === 503) {
    if (reason === "workspace_not_ready") return "workspace-not-ready";
    if (reason === "oru_access_disabled") return "oru-access-disabled";
  }
  if (status === 403) {
    if (reason === "workspace_access_removed") return "access-removed";
    return path === RENAME_PATH ? "rename-forbidden" : "access-denied";
  }
  if (status === 404 && [DEVICE_PATH, CONNECTION_PATH].includes(path)) return "server-update-required";
  if (status === 422 && path === DEVICE_PATH) return "server-update-required";
  if (isPage(response)) return "offline";
  if (status === 409) return "rename-conflict";
  return isPassing(status) ? "offline" : "invalid";
}

/**
 * The errors here carry no status: the service has accepted the request, so what it did may stand although its
 * answer is of no use.
 */
async function readReply(response: Response): Promise<unknown> {
  if (!response.body) throw new HostedError("invalid");
  const bytes = await readBounded(response, MAX_REPLY_BYTES).catch(() => {
    throw new HostedError("offline");
  });
  if (!bytes) throw new HostedError("invalid");
  const reply = parseJson(bytes.toString());
  if (reply === undefined) throw new HostedError("offline");
  return reply;
}

interface Exchange {
  body?: object;
  token?: string;
  requestId?: string;
}

/** One JSON request: a POST when it has a body. A 409 is an answer, `{ conflict: true }`, except to a rename. */
export async function exchangeJson(
  context: HostedContext,
  origin: string,
  path: string,
  { body, token, requestId }: Exchange = {},
): Promise<unknown> {
  const response = await send(context, `${origin}${path}`, {
    method: body ? "POST" : "GET",
    headers: {
      "content-type": "application/json",
      ...(token && { authorization: `Bearer ${token}` }),
      ...(requestId && { "Idempotency-Key": requestId }),
    },
    ...(body && { body: JSON.stringify(body) }),
  });
  const { ok, status } = response;
  if (ok) return readReply(response);
  const error = await refusalError(response);
  if (status === 409 && path !== RENAME_PATH && !isPage(response)) return { conflict: true };
  throw new HostedError(refusalCode(path, response, error), status, !error);
}
