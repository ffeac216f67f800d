/*
 * Carries requests to the people directory: JSON both ways, except that a body may be raw bytes
 * and a photo comes back as base64. The path is checked before the body is encoded, and the scope
 * depends on whether the method is GET.
 */
import type { HostedContext } from "../connection/hosted-context";
import { HostedError } from "../hosted-error";
import { hasScopes, parsePrivatePath, requestPrivate, requestPrivateJson } from "./private-request";

export const PEOPLE_PATH = "/api/v2/directory/people";
/**
 * `/p1/details/d2` after the people path matches, as does `/p1/photo`; `/p1/photo/x` does not,
 * since a photo takes no further id.
 */
const PERSON_PATH = new RegExp(
  `^${PEOPLE_PATH}/[\\w-]{1,256}(?:/photo|/(?:contact-points|details)(?:/[\\w-]{1,256})?)?$`,
);
const SEARCH_KEYS = ["q", "limit"];

const MAX_PHOTO_BYTES = 2_097_152;
const MAX_REPLY_BYTES = 1_048_576;

function checkPath({ pathname, search, searchParams }: URL, method: string): void {
  const isList = pathname === PEOPLE_PATH;
  // A list without a query passes as well, because `every` holds for no keys.
  const isSearch =
    isList && method === "GET" && [...searchParams.keys()].every((key) => SEARCH_KEYS.includes(key));
  if ((!isList && !PERSON_PATH.test(pathname)) || (search && !isSearch)) throw new HostedError("invalid");
}

function encodeBody(body: Record<string, unknown> | Uint8Array<ArrayBuffer> | undefined) {
  if (!body) return {};
  // Has to come before the JSON case, which would turn the bytes into an object keyed by index.
  if (body instanceof Uint8Array) return { body, headers: { "content-type": "application/octet-stream" } };
  return { body: JSON.stringify(body), headers: { "content-type": "application/json" } };
}

export async function requestPrivatePeople(
  context: HostedContext,
  id: string,
  path: string,
  method: string,
  body?: Record<string, unknown> | Uint8Array<ArrayBuffer>,
): Promise<unknown> {
  const url = parsePrivatePath(path);
  checkPath(url, method);
  const isRead = method === "GET";
  const isPhoto = isRead && url.pathname.endsWith("/photo");
  const request = {
    path: url.pathname + url.search,
    method,
    ...encodeBody(body),
    isCovered: hasScopes(isRead ? "people:read" : "people:write", "content:personal"),
    maxReplyBytes: isPhoto ? MAX_PHOTO_BYTES : MAX_REPLY_BYTES,
  };
  if (!isPhoto) return requestPrivateJson(context, id, request);
  // Whatever type the reply names: the page shows it as this and as nothing else.
  return { mime: "image/webp", base64: (await requestPrivate(context, id, request)).toString("base64") };
}
