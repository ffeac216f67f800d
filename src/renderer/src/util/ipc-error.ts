import { errorMessage } from "@shared/util/errors";

const BRIDGE_PREFIX = /^Error invoking remote method '[^']*': (?:Error: )?/;

/** The text to show for a failed call to the host. */
export function formatIpcError(error: unknown): string {
  return errorMessage(error).replace(BRIDGE_PREFIX, "");
}
