import type { CopilotErrorCode } from "@shared/assistant/copilot";

/** A failure that the page has a text for. */
export class CopilotFailure extends Error {
  constructor(readonly code: CopilotErrorCode) {
    super(code);
  }
}
