import { isHtmlPage } from "@main/util/html-page";
import { readBounded } from "@main/util/read-bounded";
import type { HostedConnection } from "@shared/hosted/hosted-workspace";
import { parseJson } from "@shared/util/json";
import { sendAuthorized } from "../connection/authorized";
import { type HostedContext, pinConnection } from "../connection/hosted-context";
import { dropBody, isPassing, send } from "../exchange";
import { HostedError } from "../hosted-error";

/** Stands in for the service while a path is checked. */
export const ANY_ORIGIN = "https://service.invalid";

interface PrivateRequest {
  path: string;
  method: string;
  body?: string | Uint8Array<ArrayBuffer>;
  headers?: Record<string, string>;
  /** Whether the sign-in covers it; else the user has to sign in again. */
  isCovered(connection: HostedConnection): boolean;
  /** The codes of refusals that mean something of their own here. */
  refusals?: Record<number, string>;
  maxReplyBytes: number;
}

/**
 * A path of the service with an optional query, read as it will be sent; anything that could lead to another host is
 * refused, as the request carries a token.
 */
export function parsePrivatePath(path: string): URL {
  const url = path.startsWith("/") && URL.canParse(path, ANY_ORIGIN) ? new URL(path, ANY_ORIGIN) : null;
  if (url?.origin !== ANY_ORIGIN || url.hash) throw new HostedError("invalid");
  return url;
}

export const hasScopes =
  (...scopes: string[]) =>
  ({ capabilities }: HostedConnection): boolean =>
    scopes.every((scope) => capabilities.includes(scope));

function refusalCode(response: Response, refusals: Record<number, string>): string {
  if (isHtmlPage(response)) return "offline";
  const { status } = response;
  const common: Record<number, string> = { 401: "sign-in-again", 403: "access-denied" };
  return refusals[status] ?? common[status] ?? (isPassing(status) ? "offline" : "invalid");
}

/** One request for the user's own private data; answers the reply's bytes. */
export async function requestPrivate(
  context: HostedContext,
  id: string,
  { path, method, body, headers, isCovered, refusals = {}, maxReplyBytes }: PrivateRequest,
): Promise<Buffer> {
  const checkConnection = pinConnection(context, id);
  return sendAuthorized(context, id, async ({ origin, token, connection }) => {
    if (!isCovered(connection)) throw new HostedError("sign-in-again");
    const response = await send(context, `${origin}${path}`, {
      method,
      headers: { ...headers, authorization: `Bearer ${token}` },
      body,
    });
    const { ok, status } = response;
    const isTooLong = Number(response.headers.get("content-length")) > maxReplyBytes;
    if (!ok || isTooLong || !response.body) dropBody(response);
    checkConnection();
    if (!ok) throw new HostedError(refusalCode(response, refusals), status);
    if (isTooLong || !response.body) throw new HostedError("invalid");

    const bytes = await readBounded(response, maxReplyBytes).catch(() => {
      throw new HostedError("offline");
    });
    if (!bytes) throw new HostedError("invalid");
    return bytes;
  });
}

export async function requestPrivateJson(
  context: HostedContext,
  id: string,
  request: PrivateRequest,
): Promise<unknown> {
  const bytes = await requestPrivate(context, id, request);
  const reply = parseJson(bytes.toString());
  if (reply === undefined) throw new HostedError("invalid");
  return reply;
}
