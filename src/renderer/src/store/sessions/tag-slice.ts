import type { SessionAutoTags, SessionFileRef, SessionTags } from "@shared/sessions/types";
import { without } from "@shared/util/records";
import { quietly } from "../quietly";
import type { Store } from "../store";

/** A session is named here by its file (`sessionIdFromPath`). Failures keep the tags that are held. */
export interface TagSlice {
  sessionTags: SessionTags;
  /** Only sessions without manual tags have one. */
  autoTags: SessionAutoTags;

  loadTags(): Promise<void>;
  addSessionTag(sessionId: string, tag: string): Promise<void>;
  removeSessionTag(sessionId: string, tag: string): Promise<void>;
  getTagsForSession(sessionId: string): string[];
  ensureAutoTags(sessions: SessionFileRef[]): Promise<void>;
  removeAutoTag(sessionId: string): Promise<void>;
}

const NO_TAGS: string[] = [];

export const createTagSlice = ({ bridge, get, set }: Store): TagSlice => {
  const storeTags = (sessionId: string, tags: string[]) =>
    set({ sessionTags: { ...get().sessionTags, [sessionId]: tags } });
  const dropAutoTag = (sessionId: string) => set({ autoTags: without(get().autoTags, sessionId) });

  return {
    sessionTags: {},
    autoTags: {},

    async loadTags() {
      const maps = await quietly(Promise.all([bridge.tags.getAll(), bridge.tags.autoGetAll()]));
      if (maps) set({ sessionTags: maps[0], autoTags: maps[1] });
    },

    async addSessionTag(sessionId, tag) {
      const tags = await quietly(bridge.tags.add(sessionId, tag));
      if (tags) storeTags(sessionId, tags);
      if (tags?.length) dropAutoTag(sessionId);
    },

    async removeSessionTag(sessionId, tag) {
      const tags = await quietly(bridge.tags.remove(sessionId, tag));
      if (tags) storeTags(sessionId, tags);
    },

    getTagsForSession: (sessionId) => get().sessionTags[sessionId] ?? NO_TAGS,

    async ensureAutoTags(sessions) {
      const autoTags = await quietly(bridge.tags.autoEnsure(sessions));
      if (autoTags) set({ autoTags });
    },

    removeAutoTag: (sessionId) =>
      quietly(bridge.tags.autoRemove(sessionId).then(() => dropAutoTag(sessionId))),
  };
};
