import type { SessionAutoTags, SessionFileRef, SessionTags } from "@shared/sessions/types";
import { isString } from "@shared/util/guards";
import { deriveAutoTag } from "./auto-tag";
import { createLabelFile, toMap } from "./label-file";
import { MAX_TAG_LENGTH } from "./limits";

const TAGS_FILE_NAME = "session-tags.json";
const AUTO_TAGS_FILE_NAME = "session-auto-tags.json";

const normalizeTag = (text: string) => text.trim().toLowerCase().replace(/^#/, "");
const isValidTag = (tag: string) => tag.length >= 1 && tag.length <= MAX_TAG_LENGTH;
const isTextList = (value: unknown): value is string[] => Array.isArray(value) && value.every(isString);

/** The tags the user gave to sessions, and one automatic tag for each session that has none. */
export class SessionTagManager {
  private readonly manual = createLabelFile({
    fileName: TAGS_FILE_NAME,
    decode: (stored) => toMap(stored, isTextList),
    encode: (tags) => Object.fromEntries(tags),
    saveFailure: "Failed to save session tags:",
  });

  /** A processed session is never examined again, whether a tag was found for it or not. */
  private readonly auto = createLabelFile({
    fileName: AUTO_TAGS_FILE_NAME,
    decode: ({ tags, processed }) => ({
      tags: toMap(tags, isString),
      processed: new Set(Array.isArray(processed) ? processed.filter(isString) : []),
    }),
    encode: ({ tags, processed }) => ({ tags: Object.fromEntries(tags), processed: [...processed] }),
    saveFailure: "Failed to save session auto-tags:",
  });

  async getTags(sessionId: string): Promise<string[]> {
    return (await this.manual.load()).get(sessionId) ?? [];
  }

  async getAllTags(): Promise<SessionTags> {
    return Object.fromEntries(await this.manual.load());
  }

  async setTags(sessionId: string, texts: readonly string[]): Promise<void> {
    const tags = [...new Set(texts.map(normalizeTag).filter(isValidTag))];
    await this.changeTags(sessionId, () => tags);
    if (tags.length > 0) await this.removeAutoTag(sessionId);
  }

  async addTag(sessionId: string, text: string): Promise<string[]> {
    const tag = normalizeTag(text);
    const current = await this.getTags(sessionId);
    if (!isValidTag(tag) || current.includes(tag)) return current;
    const tags = await this.changeTags(sessionId, (latest) => [...new Set([...latest, tag])]);
    await this.removeAutoTag(sessionId);
    return tags;
  }

  removeTag(sessionId: string, text: string): Promise<string[]> {
    return this.changeTags(sessionId, (tags) => tags.filter((tag) => tag !== normalizeTag(text)));
  }

  async getSessionsWithTag(text: string): Promise<string[]> {
    const tag = normalizeTag(text);
    return [...(await this.manual.load())].flatMap(([sessionId, tags]) =>
      tags.includes(tag) ? [sessionId] : [],
    );
  }

  async getAllUsedTags(): Promise<string[]> {
    return [...new Set([...(await this.manual.load()).values()].flat())].sort();
  }

  async getAutoTags(): Promise<SessionAutoTags> {
    return Object.fromEntries((await this.auto.load()).tags);
  }

  async ensureAutoTags(sessions: readonly SessionFileRef[]): Promise<SessionAutoTags> {
    const [manual, { tags, processed }] = await Promise.all([this.manual.load(), this.auto.load()]);
    const isSettled = (sessionId: string) => processed.has(sessionId) || manual.has(sessionId);
    let examined = false;
    for (const { sessionId, path } of sessions) {
      if (isSettled(sessionId)) continue;
      const keyword = await deriveAutoTag(path);
      // An engine may write its file long after the first prompt. And the user may have tagged the session meanwhile.
      if (keyword === undefined || isSettled(sessionId)) continue;
      processed.add(sessionId);
      if (keyword) tags.set(sessionId, keyword);
      examined = true;
    }
    if (examined) await this.auto.save();
    return this.getAutoTags();
  }

  /** The automatic tag goes for good. */
  async removeAutoTag(sessionId: string): Promise<void> {
    const { tags, processed } = await this.auto.load();
    const changed = tags.delete(sessionId) || !processed.has(sessionId);
    processed.add(sessionId);
    if (changed) await this.auto.save();
  }

  /** For a session whose file was deleted. */
  async forgetAuto(sessionId: string): Promise<void> {
    const { tags, processed } = await this.auto.load();
    const hadTag = tags.delete(sessionId);
    if (processed.delete(sessionId) || hadTag) await this.auto.save();
  }

  private async changeTags(sessionId: string, change: (tags: string[]) => string[]): Promise<string[]> {
    const all = await this.manual.load();
    const tags = change(all.get(sessionId) ?? []);
    if (tags.length > 0) all.set(sessionId, tags);
    else all.delete(sessionId);
    await this.manual.save();
    return tags;
  }
}
