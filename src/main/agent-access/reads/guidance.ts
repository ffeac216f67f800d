/*
 * Answers the reads by which an agent finds its bearings: the conversation context, the text of a
 * skill and the content and record models. All of them get the record model through modelOrError,
 * so a record service that fails leaves an error code or a shorter answer instead of failing the
 * read at that point. The context also uses up the hint that was stored for the message.
 */
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { ensure, ZolReadError } from "@main/records/zol-read-error";
import { CONTENT_MODEL } from "@shared/content/content-model";
import { buildWorkspaceConversationContext, type ConversationFacts } from "../conversation-context";
import { skillsForModel } from "../workspace-skills";
import type { ReadOperation, ReadServices } from "./read-binding";

// What an agent is told of its workspace before it reads any content.

const HASH = /^[0-9a-f]{64}$/;
const MAX_SKILL_LENGTH = 12_000;

/** Why records can't be read: the record service's own code, if it gave one. */
export const recordFailure = (error: unknown): string =>
  error instanceof ZolReadError ? error.code : "offline";

async function modelOrError(
  { records }: ReadServices,
  workspaceId: string,
): Promise<Pick<ConversationFacts, "model" | "error">> {
  try {
    return { model: await records.model(workspaceId) };
  } catch (error) {
    return { error: recordFailure(error) };
  }
}

export const conversationContext: ReadOperation = async (services, { workspaceId, hints }, args) => {
  const { promptHash } = args;
  // Tested before hints.take, which clears all pending hints when a hash matches none of them.
  ensure(typeof promptHash === "string" && HASH.test(promptHash));
  const found = await modelOrError(services, workspaceId);
  return buildWorkspaceConversationContext({
    ...found,
    workspaceId,
    surface: hints.take(promptHash),
    skillsAvailable: services.skillsFolder !== undefined,
  });
};

export const skill: ReadOperation = async (services, { workspaceId }, { id, version }) => {
  const { skillsFolder } = services;
  // "unsupported" means that there is no skills folder at all, "unavailable" that this id and
  // version aren't offered for the model.
  ensure(skillsFolder !== undefined, "unsupported");
  const { model } = await modelOrError(services, workspaceId);
  const offered = skillsForModel(model).find((each) => each.id === id && each.version === version);
  ensure(offered !== undefined, "unavailable");
  // The path uses the id of the offered skill, found by an exact match, so an argument can't lead
  // to another file.
  const body = await readFile(join(skillsFolder, offered.id, "SKILL.md"), "utf8");
  // An overlong skill fails the read, so the agent gets the text whole or not at all.
  ensure(body.length <= MAX_SKILL_LENGTH);
  return { id, version, source: "application-reviewed-skill", body };
};

export const schema: ReadOperation = async (services, { workspaceId }) => {
  const { model, error } = await modelOrError(services, workspaceId);
  return {
    source: { authority: "workspace-content", workspaceId },
    checkedAt: Date.now(),
    contentModel: CONTENT_MODEL,
    zol: model ?? { error },
  };
};
