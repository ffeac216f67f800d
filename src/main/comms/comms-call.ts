import type { ShellWindow } from "@main/shell/window-types";
import type { AccountKind, AccountRequest } from "@shared/comms/account-requests";
import type { CommsEnvelope } from "@shared/comms/comms-request";
import type { HostedConnection } from "@shared/hosted/hosted-workspace";

/** For whom a request is answered: what was so when it came. */
export interface CommsCall {
  workspaceId: string;
  connection: HostedConnection;
  window: ShellWindow;
}

/** How the requests of some kinds are answered. */
export type Answers<Kind extends AccountKind> = {
  [Each in Kind]: (request: AccountRequest<Each>, call: CommsCall) => Promise<CommsEnvelope>;
};

/** A reply that the host makes itself. */
export const envelope = (operation: string, fields: object = {}): CommsEnvelope => ({
  schema_version: 2,
  operation,
  ...fields,
});
