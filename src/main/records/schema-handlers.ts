/*
 * Passes the page's calls about a schema proposal on to `schema`, each channel with its own fixed
 * action, so the page can't name another.
 */
import { answering, messageCode } from "@main/ipc/answer";
import type { IpcContext } from "@main/ipc/context";
import type { ZolReadService } from "./client/zol-read-service";
import { ensure } from "./zol-read-error";

const MAX_ID_LENGTH = 100;

const answer = answering(messageCode, "unavailable");

/**
 * Accepts 1 to 100 characters. It is called inside the work given to `answer`, so a refused id
 * takes the same way as a failed `schema` call.
 */
function asWorkspaceId(id: unknown): string {
  ensure(typeof id === "string" && id !== "" && id.length <= MAX_ID_LENGTH);
  return id;
}

/** The user's review of proposed changes to the record model. Only an agent prepares them. */
export function registerSchemaProposalHandlers(
  { handle }: IpcContext,
  { schema }: Pick<ZolReadService, "schema">,
): void {
  const change = (action: "review" | "apply" | "discard") => (id: unknown, input: unknown) =>
    answer(() => schema(asWorkspaceId(id), action, input));

  handle("schema:state", (id, input) => answer(() => schema(asWorkspaceId(id), "state", input)));
  handle("schema:review", change("review"));
  handle("schema:apply", change("apply"));
  handle("schema:discard", change("discard"));
}
