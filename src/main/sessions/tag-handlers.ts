/*
 * Connects the tag channels to the `SessionTagManager`. The handlers hold no state and mostly pass
 * arguments and results straight through, leaving normalizing and validation to the manager.
 */
import type { IpcContext } from "@main/ipc/context";
import type { SessionTagManager } from "./session-tags";

export function registerTagHandlers({
  handle,
  tagManager,
}: IpcContext & { tagManager: SessionTagManager }): void {
  handle("tag:get", (sessionId) => tagManager.getTags(sessionId));
  handle("tag:set", async (sessionId, tags) => {
    // `setTags` returns nothing, so the tags are read back: the caller gets them normalized and
    // without duplicates, which may differ from what it sent.
    await tagManager.setTags(sessionId, tags);
    return tagManager.getTags(sessionId);
  });
  handle("tag:add", (sessionId, tag) => tagManager.addTag(sessionId, tag));
  handle("tag:remove", (sessionId, tag) => tagManager.removeTag(sessionId, tag));
  handle("tag:get-all", () => tagManager.getAllTags());
  handle("tag:get-all-used", () => tagManager.getAllUsedTags());
  handle("tag:auto-get-all", () => tagManager.getAutoTags());
  handle("tag:auto-ensure", (sessions) => tagManager.ensureAutoTags(sessions));
  handle("tag:auto-remove", (sessionId) => tagManager.removeAutoTag(sessionId));
}
