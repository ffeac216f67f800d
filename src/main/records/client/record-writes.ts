/*
 * Carries out the writes on records: creating, editing, operations and declared commands. Each
 * method validates its input before anything is sent, checks the reference to an existing record
 * where there is one, and sends the input unchanged through the client's write. The answer is then
 * held against the input, so that a caller gets only a reply that fits what it asked for.
 */
import type {
  CreateFlowReply,
  OperationReply,
  RecordReply,
  WriteReply,
} from "@shared/records/record-replies";
import { validZolCommand } from "@shared/records/zol-command";
import { validZolCreateInput } from "@shared/records/zol-create";
import { validCreateFlowInput } from "@shared/records/zol-create-flow";
import { validEditInput, validOperationInput } from "@shared/records/zol-operations";
import { validZolRecord } from "@shared/records/zol-record";
import { isObject } from "@shared/util/guards";
import { listOf } from "@shared/util/loose";
import { ensure } from "../zol-read-error";
import { isOperationReply } from "./operation-reply";
import { isRecordReply } from "./record-reads";
import type { ZolClient, ZolReply } from "./zol-client";

/**
 * An answer with 240 created records passes, one with 241 is refused, though by then the write has
 * been sent.
 */
const MAX_CREATED = 240;

/**
 * A write whose answer is refused here may have been carried out. Its request id tells: the caller keeps the request and
 * sends it again.
 */
export function recordWrites(client: ZolClient) {
  const { write, checkReference, connectionIdentity, model } = client;

  return {
    async create(workspaceId: string, input: unknown): Promise<WriteReply> {
      ensure(validZolCreateInput(input));
      const reply = await write(workspaceId, "/create", input);
      ensure(isRecordReply(reply, input) && isAnswerTo(input, reply));
      return reply;
    },

    /** Creates a record together with all that its creation flow collected. */
    async createFlow(workspaceId: string, input: unknown): Promise<CreateFlowReply> {
      ensure(validCreateFlowInput(input));
      const reply = await write(workspaceId, "/create-flow", input);
      ensure(isRecordReply(reply, input) && isAnswerTo(input, reply) && hasCreated(reply));
      return reply;
    },

    async edit(workspaceId: string, input: unknown): Promise<WriteReply> {
      ensure(validEditInput(input));
      // The reference is checked first, so that an edit that fails there is never sent.
      await checkReference(workspaceId, input.reference);
      const reply = await write(workspaceId, "/edit", input);
      ensure(isRecordReply(reply, input.reference) && isAnswerTo(input, reply));
      return reply;
    },

    async operation(workspaceId: string, input: unknown): Promise<OperationReply & { requestId: string }> {
      ensure(validOperationInput(input));
      if (input.reference) await checkReference(workspaceId, input.reference);
      const reply = await write(workspaceId, "/workspace-command", input);
      ensure(isOperationReply(reply, input) && isAnswerTo(input, reply));
      return reply;
    },

    /** Only commands that the model declares for the record's entity are sent. */
    async command(workspaceId: string, input: unknown): Promise<RecordReply> {
      ensure(validZolCommand(input));
      const reference = await checkReference(workspaceId, input.reference);
      // The identity is read before the model and again before sending, so the commands checked
      // below were declared over the same connection that the command goes out on. If it changed
      // in between, nothing is sent.
      const identity = await connectionIdentity(workspaceId);
      const { commands } = await model(workspaceId);
      const isDeclared = listOf(commands).some(
        (declared) =>
          isObject(declared) && declared.id === input.command && declared.entity === reference.entity,
      );
      // An unknown command, or one declared for another entity, is reported as a lack of access
      // and not sent.
      ensure(isDeclared, "access-denied");
      ensure((await connectionIdentity(workspaceId)) === identity, "disconnected");
      const reply = await write(workspaceId, "/command", input);
      ensure(isRecordReply(reply, reference));
      return reply;
    },
  };
}

/**
 * The request id ties the answer to this very request; an answer about the same record under
 * another request id is refused.
 */
const isAnswerTo = <Reply extends ZolReply>(
  { requestId }: { requestId: string },
  reply: Reply,
): reply is Reply & { requestId: string } => reply.requestId === requestId;

function hasCreated<Reply extends ZolReply>(reply: Reply): reply is Reply & Pick<CreateFlowReply, "created"> {
  const { created } = reply;
  return (
    Array.isArray(created) &&
    created.length <= MAX_CREATED &&
    created.every((record) => validZolRecord(record, reply))
  );
}
