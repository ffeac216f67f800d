import type { ArchivedSessions } from "@shared/sessions/types";
import { createLabelFile, toMap } from "./label-file";

const ARCHIVED_FILE_NAME = "archived-sessions.json";

/** Which sessions the user archived, and when. */
export class ArchivedSessionsManager {
  private readonly file = createLabelFile({
    fileName: ARCHIVED_FILE_NAME,
    decode: (stored) => toMap(stored, (time) => typeof time === "number"),
    encode: (times) => Object.fromEntries(times),
    saveFailure: "Failed to save archived sessions:",
  });

  async isArchived(sessionId: string): Promise<boolean> {
    return (await this.file.load()).has(sessionId);
  }

  async getAll(): Promise<ArchivedSessions> {
    return Object.fromEntries(await this.file.load());
  }

  async archive(sessionId: string): Promise<void> {
    const times = await this.file.load();
    if (times.has(sessionId)) return;
    times.set(sessionId, Date.now());
    await this.file.save();
  }

  async unarchive(sessionId: string): Promise<void> {
    if ((await this.file.load()).delete(sessionId)) await this.file.save();
  }

  /** For a session whose file was deleted. */
  forget(sessionId: string): Promise<void> {
    return this.unarchive(sessionId);
  }
}
