/*
 * Holds the manual and the automatic tags of sessions in two maps. A change goes to the host first
 * and reaches the maps only with its answer, so nothing has to be rolled back when the host
 * refuses.
 */
import { t } from "@shared/i18n/translate";
import type { SessionAutoTags, SessionFileRef, SessionTags } from "@shared/sessions/types";
import { errorMessage } from "@shared/util/errors";
import { without } from "@shared/util/records";
import { quietly } from "../quietly";
import type { Store } from "../store";

/**
 * A session is named here by its file (`sessionIdFromPath`). Failures keep the tags that are held; those of the user's
 * own changes are answered in words, for where the user is.
 */
export interface TagSlice {
  sessionTags: SessionTags;
  /** Only sessions without manual tags have one. */
  autoTags: SessionAutoTags;

  loadTags(): Promise<void>;
  addSessionTag(sessionId: string, tag: string): Promise<string | undefined>;
  removeSessionTag(sessionId: string, tag: string): Promise<string | undefined>;
  getTagsForSession(sessionId: string): string[];
  ensureAutoTags(sessions: SessionFileRef[]): Promise<void>;
  removeAutoTag(sessionId: string): Promise<string | undefined>;
}

/**
 * One shared array gives untagged sessions the same reference on every call, where a fresh one
 * would look like a change to code that compares by identity. Callers must not modify it.
 */
const NO_TAGS: string[] = [];

const failureOf = (change: Promise<void>): Promise<string | undefined> =>
  change.then(
    () => undefined,
    (error) => t("store.messages.tagsNotSaved", { detail: errorMessage(error) }),
  );

export const createTagSlice = ({ bridge, get, set }: Store): TagSlice => {
  // Reads the map when the host has answered, so changes made to other sessions meanwhile survive.
  const storeTags = (sessionId: string, tags: string[]) =>
    set({ sessionTags: { ...get().sessionTags, [sessionId]: tags } });
  const dropAutoTag = (sessionId: string) => set({ autoTags: without(get().autoTags, sessionId) });

  return {
    sessionTags: {},
    autoTags: {},

    async loadTags() {
      // Both maps are replaced together: if either request fails, neither changes.
      const maps = await quietly(Promise.all([bridge.tags.getAll(), bridge.tags.autoGetAll()]));
      if (maps) set({ sessionTags: maps[0], autoTags: maps[1] });
    },

    addSessionTag: (sessionId, tag) =>
      failureOf(
        bridge.tags.add(sessionId, tag).then((tags) => {
          storeTags(sessionId, tags);
          // Keeps the rule that a session with manual tags has no automatic one.
          if (tags.length > 0) dropAutoTag(sessionId);
        }),
      ),

    // Removing the last tag leaves an empty list and does not itself bring an automatic tag back.
    removeSessionTag: (sessionId, tag) =>
      failureOf(bridge.tags.remove(sessionId, tag).then((tags) => storeTags(sessionId, tags))),

    getTagsForSession: (sessionId) => get().sessionTags[sessionId] ?? NO_TAGS,

    async ensureAutoTags(sessions) {
      const autoTags = await quietly(bridge.tags.autoEnsure(sessions));
      // Replaces the whole map, so entries that the reply lacks disappear.
      if (autoTags) set({ autoTags });
    },

    removeAutoTag: (sessionId) =>
      failureOf(bridge.tags.autoRemove(sessionId).then(() => dropAutoTag(sessionId))),
  };
};
