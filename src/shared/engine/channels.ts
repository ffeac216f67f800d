import type { ConversationSurface } from "@shared/content/workspace-conversation";
import { flag, text } from "@shared/ipc/arguments";
import { event, message, request } from "@shared/ipc/declare";
import { z } from "zod";
import type { AgentEvent } from "./events";
import type { PendingPromptCounts } from "./extension-ui";
import type { PromptImage } from "./messages";
import type { OruInstallation, OruStatus } from "./oru-status";
import type { ResponseTo, RpcResponse } from "./rpc";
import { handedMessageSchema, type RecoveredMessages } from "./sent-message";
import { startOptionsSchema } from "./start-options";

// Handed to the engine as the page gave them.
const images = z.custom<PromptImage[]>().optional();
const streamingBehavior = z.custom<string>().optional();
const answerText = z.custom<string>();

// Checked when the command is sent, after the permission gate.
const surface = z.custom<ConversationSurface>().optional();

const promptOptions = z
  .object({ images, streamingBehavior, conversation: surface, sent: handedMessageSchema.optional() })
  .optional()
  .catch(undefined);
const detectOptions = z.object({ force: z.boolean().optional() }).optional().catch(undefined);

export const oruChannels = {
  start: request("oru:start", startOptionsSchema).returns<OruStatus>(),
  stop: request("oru:stop").returns<OruStatus>(),
  /** `concernsAll`: the other conversations' engines have read the same at their start, such as keys. */
  restart: request("oru:restart", startOptionsSchema, flag("concernsAll").optional()).returns<OruStatus>(),
  getStatus: request("oru:status").returns<OruStatus>(),
  detectInstallations: request("oru:detect-installations", detectOptions).returns<{
    installations: OruInstallation[];
  }>(),
};

export const commandsChannels = {
  prompt: request("oru:prompt", text("message"), promptOptions).returns<ResponseTo<"prompt">>(),
  steer: request(
    "oru:steer",
    text("message"),
    images,
    surface,
    handedMessageSchema.optional(),
  ).returns<RpcResponse>(),
  followUp: request("oru:follow-up", text("message"), surface).returns<RpcResponse>(),
  /** For a page that has just started. `ids` are of messages that it doesn't know to have reached the host. */
  recover: request("oru:recover-messages", z.array(z.string())).returns<RecoveredMessages>(),
  /** The page has stored a message that came back to its composer. */
  forget: request("oru:forget-message", text("id")).returns<void>(),
  /** Of the tab on view, unless another is named. */
  abort: request("oru:abort", text("runtimeId").optional()).returns<RpcResponse>(),
  bash: request("oru:bash", text("command")).returns<ResponseTo<"bash">>(),
  abortBash: request("oru:abort-bash").returns<RpcResponse>(),
};

export const uiChannels = {
  respondSelect: request("ui:select-response", text("id"), answerText).returns<void>(),
  respondConfirm: request("ui:confirm-response", text("id"), z.coerce.boolean<boolean>()).returns<void>(),
  respondInput: request("ui:input-response", text("id"), answerText).returns<void>(),
  respondEditor: request("ui:editor-response", text("id"), answerText).returns<void>(),
  flushPendingPrompts: request("ui:pending-flush", text("workspaceId")).returns<void>(),
  getPendingPrompts: request("ui:pending-get").returns<PendingPromptCounts>(),
  /** False when the disk refuses. */
  keepText: request("ui:text-keep", text("key"), z.string().nullable(), z.number()).returns<boolean>(),
  setEditorDirty: message("ui:editor-dirty-set", z.boolean().catch(false), z.string().nullable().catch(null)),
  /** The user was asked about what the page had last reported as unsaved, and gives it up. */
  onEditsDiscarded: event("ui:edits-discarded").carries<null>(),
};

export const engineEvents = {
  onEvent: event("event:oru").carries<AgentEvent>(),
  onPendingPrompts: event("event:pending-prompts").carries<PendingPromptCounts>(),
};
