import type { CommitMessageErrorCode } from "@shared/git/types";

export class CommitMessageGenerationError extends Error {
  override readonly name = "CommitMessageGenerationError";

  constructor(
    readonly code: CommitMessageErrorCode,
    /** For the log: a fixed phrase of ours, never words of the engine or the model. */
    readonly reason: string,
  ) {
    super(`Commit message generation failed: ${code}`);
  }
}

export const generationFailed = (reason: string) =>
  new CommitMessageGenerationError("generation-failed", reason);

export const asGenerationError = (error: unknown) =>
  error instanceof CommitMessageGenerationError ? error : generationFailed("unexpected error");
