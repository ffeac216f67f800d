import type { LiveRead } from "@renderer/util/use-live-read";
import type { TextKey } from "@shared/i18n/translate";
import { createContext, use } from "react";
import { useTranslation } from "react-i18next";

const TEXTS = new Map<string, TextKey>([
  ["disconnected", "zol.disconnected"],
  ["offline", "zol.offline"],
  ["access-denied", "zol.denied"],
  ["unavailable", "zol.unavailable"],
  ["model-changed", "zol.modelChanged"],
  ["invalid", "zol.invalid"],
  ["storage", "zol.storage"],
  ["unsupported", "zol.unsupported"],
  ["conflict", "zolCreate.conflict"],
  ["review-required", "workspaceOps.reviewRequired"],
  ["referenced-record", "changes.liveReferences"],
  // Of the pages that go with a record.
  ["page-trashed", "zol.pageTrashed"],
  ["page-limit", "zol.pageLimit"],
  ["page-conflict", "zol.pageConflict"],
  ["page-missing", "zol.pageMissing"],
  ["full", "workspaceContent.errors.full"],
  ["resume-required", "workspaceContent.errors.resumeRequired"],
  ["sign-in-again", "workspaceContent.errors.signInAgain"],
  ["access-removed", "workspaceContent.errors.accessRemoved"],
]);

/** What the code of a failed read or write of records means to the user. */
export function zolErrorText(error: string): TextKey {
  return TEXTS.get(error) ?? "zol.unavailable";
}

/** What the screen tells already above all its parts. */
export const ShownErrorContext = createContext<string | null>(null);

/** Records are refused in one word; the screen may know that only the sign-in has ended. */
function useReason(error: string): string {
  const shown = use(ShownErrorContext);
  return error === "access-denied" && shown === "sign-in-again" ? shown : error;
}

export function ZolErrorMessage({ error }: { error: string }) {
  const { t } = useTranslation();
  return (
    <p className="small quiet" role="status">
      {t(zolErrorText(useReason(error)))}
    </p>
  );
}

/** Why what is shown may be out of date, unless the screen tells it. */
export function OutdatedMessage({ error }: { error: string }) {
  return useReason(error) === use(ShownErrorContext) ? null : <ZolErrorMessage error={error} />;
}

/** Why a part of the screen has nothing to show, or something old where the screen doesn't tell that already. */
export function ReadErrorMessage({ error, value }: Pick<LiveRead<unknown>, "error" | "value">) {
  if (error === null) return null;
  return value === null ? <ZolErrorMessage error={error} /> : <OutdatedMessage error={error} />;
}
