import type { HostedConnectionService } from "@main/hosted/hosted-connection-service";
import { HostedError } from "@main/hosted/hosted-error";
import { isObject } from "@shared/util/guards";
import { ZolReadError } from "../zol-read-error";

/** What the record client needs of the hosted connection. */
export type HostedRoute = Pick<HostedConnectionService, "descriptor" | "identity" | "generation" | "request">;

const BASE_PATH = "/api/v1/oru/zol";
const ACCESS_CODES = ["sign-in-again", "access-removed", "access-denied", "oru-access-disabled"];

/**
 * Only an error of the service's own tells that nothing was carried out. Another "invalid" is an answer that can't be
 * read, which may follow an accepted write, or comes from somebody on the way, who knows nothing of earlier attempts.
 */
function recordError({ code, httpStatus = 0, isForeign }: HostedError): ZolReadError {
  if (ACCESS_CODES.includes(code)) return new ZolReadError("access-denied");
  if (code !== "invalid") return new ZolReadError("offline");
  return new ZolReadError("invalid", httpStatus >= 400 && !isForeign);
}

/** One exchange with the record service over the workspace's hosted connection. */
export async function hostedExchange(
  hosted: HostedRoute,
  connectionId: string,
  route: string,
  body?: object,
): Promise<unknown> {
  const reply = await hosted.request(connectionId, `${BASE_PATH}${route}`, body).catch((error: unknown) => {
    throw error instanceof HostedError ? recordError(error) : error;
  });
  if (isObject(reply) && reply.conflict === true) throw new ZolReadError("conflict", true);
  return reply;
}
