import { join } from "node:path";
import { sha256 } from "@main/util/digest";
import type { ZolReference } from "@shared/content/workspace-references";
import type { CreateFlowInput, FlowDraft } from "@shared/records/zol-create-flow";
import type { ZolModel } from "@shared/records/zol-model";
import { ensure } from "../zol-read-error";
import { journalFiles } from "./journal-files";
import type { JournalOptions } from "./journaled-writes";

/** A submitted flow that has not finished. */
export interface FlowOutbox {
  input: CreateFlowInput;
  /** As it was at the submission, so that later changes of the blueprint leave this flow's pages alone. */
  model: ZolModel;
  /** The main record, then all others; set once they exist. */
  references?: ZolReference[];
}

export type FlowFolder = Awaited<ReturnType<typeof openFlowFolder>>;

/** The flows of a workspace under its present connection, each known by its input's request id. */
export async function openFlowFolder(
  {
    directory,
    client,
    storeOf,
  }: Pick<JournalOptions<"connectionIdentity">, "directory" | "client" | "storeOf">,
  workspaceId: string,
) {
  await storeOf(workspaceId);
  const connection = await client.connectionIdentity(workspaceId);
  ensure(connection !== "disconnected", "disconnected");
  const folder = join(directory, "zol-flows", sha256(workspaceId), sha256(connection));
  return {
    drafts: journalFiles<FlowDraft>(folder, "draft-"),
    /** Drafts that the user can take back. */
    deleted: journalFiles<FlowDraft>(folder, "deleted-"),
    outboxes: journalFiles<FlowOutbox>(folder, "outbox-"),
    /** Says of a flow only that it is over. */
    finished: journalFiles<{ requestId: string }>(folder, "done-"),
  };
}
