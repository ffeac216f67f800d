import { NOT_BUILT_MESSAGE } from "@shared/ipc/not-built";
import { errorMessage } from "@shared/util/errors";

const BRIDGE_PREFIX = /^Error invoking remote method '[^']*': (?:Error: )?/;

/** The text to show for a failed call to the host. */
export function formatIpcError(error: unknown): string {
  return errorMessage(error).replace(BRIDGE_PREFIX, "");
}

/** The host has nothing behind that channel yet, which is no fault to alarm the user with. */
export function isNotBuilt(error: unknown): boolean {
  return formatIpcError(error) === NOT_BUILT_MESSAGE;
}
