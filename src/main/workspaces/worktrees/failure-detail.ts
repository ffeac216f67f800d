import { describeGitFailure, GitCommandError } from "@main/git/run-git";
import type { Translate } from "@shared/i18n/translate";
import { errorMessage } from "@shared/util/errors";

/** A git failure is worded anew, since the log wants English whatever the user reads. */
export function failureDetail(error: unknown, translate: Translate): string {
  if (!(error instanceof GitCommandError)) return errorMessage(error);
  return describeGitFailure(error.args, error.stdout, error.stderr, translate);
}
