import { realpath } from "node:fs/promises";
import { type CommitDiffSnapshot, readCommitDiff } from "@main/git/commit-diff";
import type { CommitMessageRequest, CommitMessageSuggestion } from "@shared/git/types";
import { asGenerationError } from "./generation-error";

type Generate = (diff: string, signal: AbortSignal) => Promise<string>;

interface Entry {
  fingerprint: string;
  /** Never rejects. */
  result: Promise<CommitMessageSuggestion>;
  controller: AbortController;
  settled: boolean;
}

/** Keeps one suggestion for each checkout, as long as its diff stays the same. A failure is never kept. */
export class CommitMessageService {
  private readonly entries = new Map<string, Entry>();
  private disposed = false;

  /** Fails only when the diff can't be read; a failed generation is an answer. */
  async suggest(
    cwd: string,
    generate: Generate,
    { force, paths, newFiles }: CommitMessageRequest,
  ): Promise<CommitMessageSuggestion> {
    const key = await realpath(cwd);
    // Under the name it was opened by, which is the one that the user's trust is for.
    const snapshot = await readCommitDiff(cwd, paths, newFiles);
    if (!snapshot || this.disposed) return { message: null, error: null };

    const entry = this.entries.get(key);
    if (entry?.fingerprint === snapshot.fingerprint && !(force && entry.settled)) return entry.result;
    entry?.controller.abort();
    return this.start(key, snapshot, generate).result;
  }

  dispose(): void {
    this.disposed = true;
    for (const { controller } of this.entries.values()) controller.abort();
    this.entries.clear();
  }

  private start(key: string, { diff, fingerprint }: CommitDiffSnapshot, generate: Generate): Entry {
    const controller = new AbortController();
    const result = generate(diff, controller.signal).then(
      (message) => {
        entry.settled = true;
        return { message, error: null };
      },
      (error) => {
        if (this.entries.get(key) === entry) this.entries.delete(key);
        return { message: null, error: asGenerationError(error).code };
      },
    );
    const entry: Entry = { fingerprint, result, controller, settled: false };
    this.entries.set(key, entry);
    return entry;
  }
}
