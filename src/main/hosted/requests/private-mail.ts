/*
 * Checks a mailbox or draft request against a short list of routes and passes it to
 * `requestPrivateJson`. Reading and drafting need different scopes, both along with
 * "content:personal".
 */
import type { HostedContext } from "../connection/hosted-context";
import { HostedError } from "../hosted-error";
import { hasScopes, parsePrivatePath, requestPrivateJson } from "./private-request";

const ROUTES = [
  { path: /^\/api\/v2\/private\/mailboxes$/, methods: ["GET"] },
  { path: /^\/api\/v2\/private\/mailboxes\/[\w-]{1,256}\/drafts$/, methods: ["GET", "POST"], hasQuery: true },
  { path: /^\/api\/v2\/private\/mailboxes\/[\w-]{1,256}\/drafts\/[\w-]{1,256}$/, methods: ["GET", "PUT"] },
];
const MESSAGE_ID = /^[\w-]{1,256}$/;

const MAX_REPLY_BYTES = 512_000;

function isRepliesQuery({ searchParams }: URL): boolean {
  // Iterating yields name and value pairs, so a repeated name counts as a second parameter:
  // `?parentMessageId=a1` passes, `?parentMessageId=a1&parentMessageId=b2` does not.
  const [parameter, ...others] = searchParams;
  return !others.length && parameter?.[0] === "parentMessageId" && MESSAGE_ID.test(parameter[1]);
}

export async function requestPrivateMail(
  context: HostedContext,
  id: string,
  path: string,
  method: string,
  body?: object,
): Promise<unknown> {
  const url = parsePrivatePath(path);
  const route = ROUTES.find((candidate) => candidate.path.test(url.pathname));
  const isRead = method === "GET";
  if (!route?.methods.includes(method)) throw new HostedError("invalid");
  // A query is accepted only when listing drafts; a POST to the same path with one is refused.
  if (url.search && !(route.hasQuery && isRead && isRepliesQuery(url))) throw new HostedError("invalid");

  return requestPrivateJson(context, id, {
    path: url.pathname + url.search,
    method,
    ...(body && { body: JSON.stringify(body), headers: { "content-type": "application/json" } }),
    isCovered: hasScopes(isRead ? "inbox:personal:read" : "inbox:personal:draft", "content:personal"),
    refusals: { 409: "draft-conflict" },
    maxReplyBytes: MAX_REPLY_BYTES,
  });
}
