import type { ArchivedSessions } from "@shared/sessions/types";
import { type ChangeOptions, createLabelFile, mapWithout, toMap } from "./label-file";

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

  archive(sessionId: string): Promise<void> {
    return this.file.change((times) =>
      times.has(sessionId) ? times : new Map(times).set(sessionId, Date.now()),
    );
  }

  unarchive(sessionId: string, options?: ChangeOptions): Promise<void> {
    return this.file.change((times) => mapWithout(times, sessionId), options);
  }

  /** For a session whose file was deleted. */
  forget(sessionId: string): Promise<void> {
    return this.unarchive(sessionId, { lenient: true });
  }
}
