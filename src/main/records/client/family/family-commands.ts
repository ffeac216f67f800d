/*
 * Carries commands to the household's service in such a way that an unknown outcome can be cleared
 * up later. A command is checked, stored as pending, sent, and removed from the store once its
 * outcome is certain. Where the outcome stays open, `receipt` asks for it and may send the stored
 * command again. `commandsOf` holds this flow once and serves records and trips from separate
 * folders, so a pending command of one kind doesn't block the other.
 */
import { join } from "node:path";
import {
  type FamilyPendingRequest,
  isReceiptOf,
  validFamilyCommand,
  validFamilyReceipt,
} from "@shared/records/family-commands";
import { validFamilyKey } from "@shared/records/family-records";
import { validFamilyTripCommand, validTravelReceipt } from "@shared/records/family-travel";
import type { ZolWorkspace } from "@shared/records/record-reference";
import { ensure, ZolReadError } from "../../zol-read-error";
import type { ZolClient } from "../zol-client";
import type { ZolConnectionOptions } from "../zol-connections";
import type { FamilyConnection, OpenFamily } from "./family-connection";
import { pendingCommands } from "./pending-command";

interface CommandKind<Command, Receipt> {
  /** Where the pending command is kept, inside the data folder. */
  folder: string;
  isCommand(value: unknown): value is Command;
  isReceipt(value: unknown, requestId: string, workspace: ZolWorkspace): value is Receipt;
  /**
   * Compares the receipt with the content of the command, which takes more than the request id.
   * Only `settle` can ask this, as it has the command at hand.
   */
  isReceiptOf(command: Command, receipt: Receipt): boolean;
}

/**
 * Commands on the household's records and on its trips. Of each kind a household has at most one with an open outcome,
 * and until that is known no other is sent.
 */
export function familyCommands(
  open: OpenFamily,
  { hostedIdentity }: ZolClient,
  { directory, codec }: ZolConnectionOptions,
) {
  function commandsOf<Command extends { requestId: string }, Receipt>(kind: CommandKind<Command, Receipt>) {
    const pending = pendingCommands(join(directory, kind.folder), codec);

    /** Sends the pending command, for the first time or again; the service carries out a request id only once. */
    async function settle({ identity, model, send }: FamilyConnection, command: Command): Promise<Receipt> {
      const { requestId } = command;
      try {
        const receipt = await send("/commands", command);
        ensure(kind.isReceipt(receipt, requestId, model) && kind.isReceiptOf(command, receipt));
        await pending.clear(identity, requestId);
        return receipt;
      } catch (error) {
        // After a definitive error nothing is left to find out, so the command is forgotten. After
        // any other, such as a lost connection, the file stays and blocks new commands of this
        // kind until `receipt` settles it.
        if (isSettled(error)) await pending.clear(identity, requestId);
        throw error;
      }
    }

    return {
      async command(workspaceId: string, command: unknown): Promise<Receipt> {
        ensure(kind.isCommand(command));
        const family = await open(workspaceId);
        ensure(family.model.writer?.writable === true, "unsupported");
        // Refuses early when a command is already waiting. Two calls can both get past this line,
        // and then `pending.write` lets only one of them create the file.
        ensure((await pending.read(family.identity)) === null, "review-required");
        // Stored before it is sent: if the application ends during the exchange, the request id is
        // still there to ask about.
        await pending.write(family.identity, command);
        return settle(family, command);
      },

      async pending(workspaceId: string): Promise<FamilyPendingRequest | null> {
        const identity = await hostedIdentity(workspaceId);
        ensure(identity !== null, "unsupported");
        const open = await pending.read(identity);
        // Null passes through when nothing is pending; otherwise the command's content is held
        // back.
        return open && { requestId: open.requestId, createdAt: open.createdAt };
      },

      /** Asks what became of a command. One that never arrived is sent again, as it was. */
      async receipt(workspaceId: string, requestId: unknown): Promise<Receipt> {
        ensure(validFamilyKey(requestId));
        const family = await open(workspaceId);
        try {
          const receipt = await family.send("/commands/receipt", { requestId });
          ensure(kind.isReceipt(receipt, requestId, family.model));
          await pending.clear(family.identity, requestId);
          return receipt;
        } catch (error) {
          // Only a definitive refusal leads on to sending again. After any other error the outcome
          // is as open as before, and the pending file stays.
          if (!isSettled(error)) throw error;
          const unsent = await pending.read(family.identity);
          // The file may be gone or hold a later command, and its content was stored unchecked by
          // type. Unless it is this very request and still a valid command, the service's error is
          // passed on.
          if (unsent?.requestId !== requestId || !kind.isCommand(unsent.command)) throw error;
          return settle(family, unsent.command);
        }
      },
    };
  }

  const records = commandsOf({
    folder: "family-owned-pending",
    isCommand: validFamilyCommand,
    isReceipt: validFamilyReceipt,
    isReceiptOf,
  });
  const travel = commandsOf({
    folder: "family-travel-pending",
    isCommand: validFamilyTripCommand,
    isReceipt: validTravelReceipt,
    // A command that expects revision 4 is matched only by a receipt of the same type with
    // revision 5.
    isReceiptOf: (command, { commandType, revision }) =>
      commandType === command.type && revision === command.expectedRevision + 1,
  });

  return {
    familyOwnedCommand: records.command,
    familyOwnedPending: records.pending,
    familyOwnedReceipt: records.receipt,
    familyTravelCommand: travel.command,
    familyTravelPending: travel.pending,
    familyTravelReceipt: travel.receipt,
  };
}

const isSettled = (error: unknown) => error instanceof ZolReadError && error.definitive;
