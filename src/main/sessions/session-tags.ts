/*
 * Keeps session tags in two label files: the user's own, and the automatic ones together with the
 * ids that need no further look. Changes are functions from the old state to a new one; they copy
 * the collections instead of editing them, and some return the old state itself when there is
 * nothing to do. Giving a session a tag of its own also retires its automatic one, and `processed`
 * then keeps `ensureAutoTags` from bringing it back.
 */
import type { SessionAutoTags, SessionFileRef, SessionTags } from "@shared/sessions/types";
import { isString } from "@shared/util/guards";
import { createSerialQueue } from "@shared/util/serial-queue";
import { deriveAutoTag } from "./auto-tag";
import { type ChangeOptions, createLabelFile, mapWithout, toMap } from "./label-file";
import { MAX_TAG_LENGTH } from "./limits";

const TAGS_FILE_NAME = "session-tags.json";
const AUTO_TAGS_FILE_NAME = "session-auto-tags.json";

/**
 * Trimming comes first so that the hash stands at the start when it is stripped. Just one is: "
 * #Bug " gives "bug", but "##a" gives "#a".
 */
const normalizeTag = (text: string) => text.trim().toLowerCase().replace(/^#/, "");
/**
 * Expects a normalized tag: a lone "#" has become empty by then and is refused.
 */
const isValidTag = (tag: string) => tag.length >= 1 && tag.length <= MAX_TAG_LENGTH;
const isTextList = (value: unknown): value is string[] => Array.isArray(value) && value.every(isString);

interface AutoTagState {
  tags: Map<string, string>;
  /** Never examined again, whether a tag was found or not. */
  processed: Set<string>;
}

/** The tags the user gave to sessions, and one automatic tag for each session that has none. */
export class SessionTagManager {
  private readonly manual = createLabelFile({
    fileName: TAGS_FILE_NAME,
    decode: (stored) => toMap(stored, isTextList),
    encode: (tags) => Object.fromEntries(tags),
    saveFailure: "Failed to save session tags:",
  });

  private readonly auto = createLabelFile<AutoTagState>({
    fileName: AUTO_TAGS_FILE_NAME,
    decode: ({ tags, processed }) => ({
      tags: toMap(tags, isString),
      processed: new Set(Array.isArray(processed) ? processed.filter(isString) : []),
    }),
    // JSON has no maps or sets, so they are stored as an object and a list.
    encode: ({ tags, processed }) => ({ tags: Object.fromEntries(tags), processed: [...processed] }),
    saveFailure: "Failed to save session auto-tags:",
  });

  /**
   * With overlapping calls, the second starts only after the first has recorded its results, so
   * the same files aren't examined twice at once.
   */
  private readonly examineInTurn = createSerialQueue();

  async getTags(sessionId: string): Promise<string[]> {
    return (await this.manual.load()).get(sessionId) ?? [];
  }

  async getAllTags(): Promise<SessionTags> {
    return Object.fromEntries(await this.manual.load());
  }

  async setTags(sessionId: string, texts: readonly string[], options?: ChangeOptions): Promise<void> {
    // Normalizing comes before the set, so that ["Bug", "#bug", " "] becomes just ["bug"].
    const tags = [...new Set(texts.map(normalizeTag).filter(isValidTag))];
    await this.changeTags(sessionId, () => tags, options);
    // Runs only once the user's tags were changed without an error. Clearing the tags leaves the
    // automatic one alone.
    if (tags.length > 0) await this.removeAutoTag(sessionId, { lenient: true });
  }

  async addTag(sessionId: string, text: string): Promise<string[]> {
    const tag = normalizeTag(text);
    const current = await this.getTags(sessionId);
    if (!isValidTag(tag) || current.includes(tag)) return current;
    // The edit gets the list as it is at the time of the change, which may already differ from
    // `current`; the set keeps a tag added meanwhile from appearing twice.
    await this.changeTags(sessionId, (tags) => [...new Set([...tags, tag])]);
    await this.removeAutoTag(sessionId, { lenient: true });
    return this.getTags(sessionId);
  }

  async removeTag(sessionId: string, text: string): Promise<string[]> {
    await this.changeTags(sessionId, (tags) => tags.filter((tag) => tag !== normalizeTag(text)));
    return this.getTags(sessionId);
  }

  async getSessionsWithTag(text: string): Promise<string[]> {
    const tag = normalizeTag(text);
    // Matches whole tags only: "bug" doesn't find "bugfix".
    return [...(await this.manual.load())].flatMap(([sessionId, tags]) =>
      tags.includes(tag) ? [sessionId] : [],
    );
  }

  async getAllUsedTags(): Promise<string[]> {
    // Sorted by character code, so "é" comes after "z".
    return [...new Set([...(await this.manual.load()).values()].flat())].sort();
  }

  async getAutoTags(): Promise<SessionAutoTags> {
    return Object.fromEntries((await this.auto.load()).tags);
  }

  ensureAutoTags(sessions: readonly SessionFileRef[]): Promise<SessionAutoTags> {
    return this.examineInTurn(async () => {
      const [manual, { processed }] = await Promise.all([this.manual.load(), this.auto.load()]);
      // Null stands for a session that was examined without finding a keyword and is recorded as
      // such. Undefined never gets in, so that session is examined again on the next call.
      const found = new Map<string, string | null>();
      for (const { sessionId, path } of sessions) {
        if (processed.has(sessionId) || manual.has(sessionId)) continue;
        const keyword = await deriveAutoTag(path);
        // An engine may write its file long after the first prompt.
        if (keyword !== undefined) found.set(sessionId, keyword);
      }
      if (found.size > 0) await this.addAutoTags(found);
      return this.getAutoTags();
    });
  }

  /** The automatic tag goes for good. */
  removeAutoTag(sessionId: string, options?: ChangeOptions): Promise<void> {
    return this.auto.change((state) => {
      const { tags, processed } = state;
      // Already examined and without a tag: nothing would change.
      if (processed.has(sessionId) && !tags.has(sessionId)) return state;
      // The id is added even if the session was never examined, or the next `ensureAutoTags` could
      // tag it after all.
      return { tags: mapWithout(tags, sessionId), processed: new Set(processed).add(sessionId) };
    }, options);
  }

  /** For a session whose file was deleted. */
  forgetAuto(sessionId: string): Promise<void> {
    const forget = (state: AutoTagState) => {
      const processed = new Set(state.processed);
      const tags = mapWithout(state.tags, sessionId);
      // The comparison counts on `mapWithout` returning the same map when the id isn't in it. Once
      // forgotten, the id may be examined anew.
      return processed.delete(sessionId) || tags !== state.tags ? { tags, processed } : state;
    };
    return this.auto.change(forget, { lenient: true });
  }

  /**
   * Tests against the state at the time of the change, not the one loaded before the files were
   * read. A session the user tagged in between is in `processed` by way of `removeAutoTag`, and is
   * skipped.
   */
  private addAutoTags(found: ReadonlyMap<string, string | null>): Promise<void> {
    const add = ({ tags, processed }: AutoTagState) => {
      // The user may have tagged some of the sessions meanwhile.
      const fresh = [...found].filter(([sessionId]) => !processed.has(sessionId));
      // Of a: "css" and b: null, both become processed but only a gets a tag.
      const named = fresh.filter((entry): entry is [string, string] => Boolean(entry[1]));
      return {
        tags: new Map([...tags, ...named]),
        processed: new Set([...processed, ...fresh.map(([sessionId]) => sessionId)]),
      };
    };
    // They can be found again.
    return this.auto.change(add, { lenient: true });
  }

  private changeTags(
    sessionId: string,
    edit: (tags: string[]) => string[],
    options?: ChangeOptions,
  ): Promise<void> {
    return this.manual.change((all) => {
      const tags = edit(all.get(sessionId) ?? []);
      // An empty list is never stored, because `ensureAutoTags` takes an entry's mere presence to
      // mean that the user has tagged the session.
      return tags.length > 0 ? new Map(all).set(sessionId, tags) : mapWithout(all, sessionId);
    }, options);
  }
}
