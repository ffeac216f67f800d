/*
 * Lets through only known routes for conversation copies and hands them to `requestPrivateJson`.
 * Path, method, body and headers are checked before anything is sent; slug and scope are checked
 * against the connection at the time of sending.
 */
import { parseJson } from "@shared/util/json";
import type { HostedContext } from "../connection/hosted-context";
import { HostedError } from "../hosted-error";
import { hasScopes, requestPrivateJson } from "./private-request";

/** The one workspace that takes copies of conversations. */
export const ENTERPRISE_SLUG = "morlex-enterprise";
const ROUTES = [
  { path: /^\/api\/v2\/enterprise\/client-conversations$/, methods: ["GET", "POST"] },
  { path: /^\/api\/v2\/enterprise\/client-conversations\/[\w-]{1,100}$/, methods: ["DELETE"] },
  {
    path: /^\/api\/v2\/enterprise\/client-conversations\/[\w-]{1,100}\/batches$/,
    methods: ["POST"],
    isSigned: true,
  },
];
const SIGNATURE_HEADERS = ["x-morlex-comms-timestamp", "x-morlex-comms-nonce", "x-morlex-comms-signature"];

export const MAX_BODY_BYTES = 512_000;
const MAX_REPLY_BYTES = 512_000;

function isSendable(method: string, body: string | undefined): boolean {
  if (method === "GET") return body === undefined;
  // Every method but GET needs a JSON body, DELETE included. The limit counts bytes, not
  // characters: 200,000 "€" signs take 600,000 bytes and are refused.
  return body !== undefined && Buffer.byteLength(body) <= MAX_BODY_BYTES && parseJson(body) !== undefined;
}

export async function requestEnterpriseComms(
  context: HostedContext,
  id: string,
  path: string,
  method: string,
  body: string | undefined,
  signedHeaders: Record<string, string>,
): Promise<unknown> {
  const route = ROUTES.find((candidate) => candidate.path.test(path));
  if (!route?.methods.includes(method) || !isSendable(method, body)) throw new HostedError("invalid");
  // An empty header counts as missing. Routes that aren't signed may carry these headers too, but
  // no others, so a caller can't slip in an `authorization` of its own.
  const isSigned = SIGNATURE_HEADERS.every((name) => signedHeaders[name]);
  const hasOthers = Object.keys(signedHeaders).some((name) => !SIGNATURE_HEADERS.includes(name));
  if (hasOthers || (route.isSigned && !isSigned)) throw new HostedError("invalid");

  const hasScope = hasScopes(route.isSigned ? "comms:sync" : "comms:share");
  return requestPrivateJson(context, id, {
    path,
    method,
    body,
    headers: { ...signedHeaders, ...(body && { "content-type": "application/json" }) },
    // A connection to any other workspace fails here as "sign-in-again", whatever its scopes.
    isCovered: (connection) => connection.workspaceSlug === ENTERPRISE_SLUG && hasScope(connection),
    refusals: { 404: "access-denied", 409: "draft-conflict" },
    maxReplyBytes: MAX_REPLY_BYTES,
  });
}
