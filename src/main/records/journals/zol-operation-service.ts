import { join } from "node:path";
import { sha256 } from "@main/util/digest";
import type { PendingOperation } from "@shared/records/pending-writes";
import { validEditInput, validOperationInput } from "@shared/records/zol-operations";
import { canonicalChange } from "@shared/util/canonical";
import { ensure } from "../zol-read-error";
import { journalFiles } from "./journal-files";
import { type JournalOptions, scopedQueue, sendJournaled } from "./journaled-writes";

type OperationJournal = PendingOperation & {
  /** The identity of the connection that the request is for. */
  connection: string;
};

/**
 * Changes to records and to their operation states, each carried out once whatever becomes of the network or the
 * application. Nothing is sent again by itself: the caller repeats the same input, as `pending` lists it.
 */
export function createZolOperationService({
  directory,
  client,
  storeOf,
  changed,
}: JournalOptions<"connectionIdentity" | "edit" | "operation">) {
  const inTurn = scopedQueue(storeOf, client.connectionIdentity);
  const journalsOf = (workspaceId: string) =>
    journalFiles<OperationJournal>(join(directory, "zol-operations", sha256(workspaceId)));

  function run<Reply>(
    workspaceId: string,
    request: PendingOperation,
    send: () => Promise<Reply>,
  ): Promise<Reply> {
    return inTurn(workspaceId, async (scope) => {
      const { connection, ensureSame } = scope;
      // Without a connection nothing can have been sent, and a journal would fit none that comes later.
      ensure(connection !== "disconnected", "disconnected");
      const journals = journalsOf(workspaceId);
      const { requestId } = request.input;
      const journal = { ...request, connection };
      const kept = await journals.open(requestId, journal);
      ensure(kept === journal || canonicalChange(kept) === canonicalChange(journal), "conflict");
      await ensureSame();

      const forget = () => journals.remove(requestId);
      try {
        const reply = await sendJournaled(scope, send, forget);
        await ensureSame();
        await forget();
        return reply;
      } finally {
        changed(workspaceId);
      }
    });
  }

  return {
    async edit(workspaceId: string, input: unknown) {
      ensure(validEditInput(input));
      return run(workspaceId, { kind: "edit", input }, () => client.edit(workspaceId, input));
    },

    async operation(workspaceId: string, input: unknown) {
      ensure(validOperationInput(input));
      return run(workspaceId, { kind: "operation", input }, () => client.operation(workspaceId, input));
    },

    /** The open requests of the present connection. */
    async pending(workspaceId: string): Promise<PendingOperation[]> {
      await storeOf(workspaceId);
      const current = await client.connectionIdentity(workspaceId);
      const journals = await journalsOf(workspaceId).list();
      return journals
        .filter(({ connection, kind, input }) => connection === current && isValid(kind, input))
        .map(({ connection: _, ...request }) => request);
    },
  };
}

export type ZolOperationService = ReturnType<typeof createZolOperationService>;

/** An older version of the application may have kept what this one no longer sends. */
const isValid = (kind: string, input: unknown) =>
  (kind === "edit" && validEditInput(input)) || (kind === "operation" && validOperationInput(input));
