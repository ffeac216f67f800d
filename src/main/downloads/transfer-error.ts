import { t } from "@shared/i18n/translate";
import { errorMessage } from "@shared/util/errors";

/** The HTTP client's own words, "fetch failed" or "terminated", tell a user nothing. */
export function transferError(name: string, error: unknown): Error {
  const reason = errorMessage(error instanceof Error ? (error.cause ?? error) : error) || errorMessage(error);
  return new Error(t("errors.download.failed", { name, reason }), { cause: error });
}
