/*
 * Sends one HTTP request to a record server and ends in parsed JSON or a thrown error.
 * localExchange leaves a status outside the 2xx range to refusalOf, which reads the server's error
 * word through reasonOf and picks the error by route, status and word. A successful body is read
 * up to a fixed size and parsed; what the JSON holds is left to the callers.
 */
import { fetchDirect } from "@main/util/direct-fetch";
import { isHtmlPage } from "@main/util/html-page";
import { readBounded } from "@main/util/read-bounded";
import { SCHEMA_ERRORS } from "@shared/records/schema-proposals";
import { isObject } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";
import { ensure, ZolAccessError, ZolReadError } from "../zol-read-error";
import type { ZolCredential } from "./zol-credential";

const BASE_PATH = "/api/desktop/v1";
const EXCHANGE_TIMEOUT_MS = 15_000;
const MAX_REPLY_BYTES = 30 * 1024 * 1024;
const MAX_REFUSAL_BYTES = 8_192;

const SCHEMA_REFUSALS = [400, 404, 409, 422];
const NAMED_CONFLICTS = ["referenced-record", "model-changed"];

/** The server's own word for why it refused. */
async function reasonOf(response: Response): Promise<string> {
  // A body that can't be read gives an empty reason, so the refusal is still sorted by its status.
  const bytes = await readBounded(response, MAX_REFUSAL_BYTES).catch(() => null);
  const reply = bytes && parseJson(bytes.toString());
  return isObject(reply) ? String(reply.error) : "";
}

/** What a status outside 200 to 299 means. Only a refusal of the request itself is definitive. */
async function refusalOf(route: string, response: Response): Promise<Error> {
  const { status } = response;
  const reason = await reasonOf(response);
  // This has to come before the switch: a 409 on a schema route becomes a plain error with the
  // server's word as its message, not a "conflict".
  if (route.startsWith("/schema/") && SCHEMA_REFUSALS.includes(status)) {
    return new Error(SCHEMA_ERRORS.some((known) => known === reason) ? reason : "invalid");
  }
  // Another program has the port.
  if (isHtmlPage(response)) return new ZolReadError("unavailable");
  switch (status) {
    case 401:
    case 403:
      // A 401 passes true on every route, a 403 only on /model; a 403 on /read passes false.
      return new ZolAccessError(status === 401 || route === "/model");
    case 405:
    case 422:
      if (reason === "review-required") return new ZolReadError(reason, true);
      return new ZolReadError(status === 405 || reason === "unsupported" ? "unsupported" : "invalid", true);
    case 409:
      return new ZolReadError(NAMED_CONFLICTS.includes(reason) ? reason : "conflict", true);
    case 400:
      return new ZolReadError("invalid", true);
    // A 404 outside the schema routes or a 500 lands here, without the flag that marks the
    // refusals above as definitive.
    default:
      return new ZolReadError("unavailable");
  }
}

/** One exchange with a record server on this machine. No redirect is followed: it could carry the token elsewhere. */
export async function localExchange(
  { url, token }: ZolCredential,
  route: string,
  body?: object,
): Promise<unknown> {
  const toOffline = () => {
    throw new ZolReadError("offline");
  };
  const response = await fetchDirect(`${url}${BASE_PATH}${route}`, {
    method: body ? "POST" : "GET",
    headers: { authorization: `Bearer ${token}`, "content-type": "application/json" },
    ...(body && { body: JSON.stringify(body) }),
    signal: AbortSignal.timeout(EXCHANGE_TIMEOUT_MS),
  }).catch(toOffline);
  if (!response.ok) throw await refusalOf(route, response);
  ensure(response.body !== null, "unavailable");
  const bytes = await readBounded(response, MAX_REPLY_BYTES).catch(toOffline);
  ensure(bytes !== null);
  const reply = parseJson(bytes.toString());
  ensure(reply !== undefined);
  return reply;
}
