/*
 * Reads the grocery plan or changes it by a command, and returns either reply only after the same
 * check.
 */
import type { GroceryReply } from "@shared/records/record-replies";
import { isObject } from "@shared/util/guards";
import { jsonLength } from "@shared/util/shapes";
import { ensure } from "../zol-read-error";
import type { ZolClient, ZolReply } from "./zol-client";

const MAX_COMMAND_LENGTH = 4_000_000;

/** The household's grocery plan. */
export function groceries({ request, write }: ZolClient) {
  return {
    /** The plan as it stands, after the command where one is given. */
    async groceries(workspaceId: string, command?: unknown): Promise<GroceryReply> {
      // False for a missing command as well as for a bad one. The next line tells them apart, so
      // that a bad command fails instead of turning into a plain read.
      const isCommand = isObject(command) && jsonLength(command) <= MAX_COMMAND_LENGTH;
      ensure(command === undefined || isCommand);
      const reply = isCommand
        ? await write(workspaceId, "/groceries/command", command)
        : await request(workspaceId, "/groceries");
      ensure(isGroceryReply(reply));
      return reply;
    },
  };
}

/**
 * Narrows the reply for the caller. Only format 1 is accepted, and a right that is missing or
 * isn't a boolean refuses the whole reply.
 */
function isGroceryReply(reply: ZolReply): reply is ZolReply & GroceryReply {
  const { state, canWrite, canApprove, canImport } = reply;
  return (
    isObject(state) &&
    state.format === 1 &&
    Number.isSafeInteger(state.revision) &&
    Array.isArray(state.weeks) &&
    [canWrite, canApprove, canImport].every((right) => typeof right === "boolean")
  );
}
