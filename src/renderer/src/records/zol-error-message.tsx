import type { LiveRead } from "@renderer/util/use-live-read";
import type { TextKey } from "@shared/i18n/translate";
import { type ReactNode, use } from "react";
import { useTranslation } from "react-i18next";
import { ShownErrorContext } from "./shown-error";

const TEXTS = new Map<string, TextKey>([
  ["disconnected", "zol.disconnected"],
  ["offline", "zol.offline"],
  ["access-denied", "zol.denied"],
  ["unavailable", "zol.unavailable"],
  ["model-changed", "zol.modelChanged"],
  ["invalid", "zol.invalid"],
  ["storage", "zol.storage"],
  ["unsupported", "zol.unsupported"],
  ["conflict", "zol.conflict"],
  ["review-required", "workspaceOps.reviewRequired"],
  ["referenced-record", "changes.liveReferences"],
  ["not-saved", "errors.fs.notSaved"],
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

/** The same of a form that was refused, and saved nothing: it has values, and no "fields and filters". */
export function formErrorText(error: string): TextKey {
  return error === "invalid" ? "workspaceOps.invalidValues" : zolErrorText(error);
}

/** Records are refused in one word; the screen may know that only the sign-in has ended. */
function useReason<Code extends string | null>(error: Code): Code | "sign-in-again" {
  const shown = use(ShownErrorContext);
  return error === "access-denied" && shown === "sign-in-again" ? shown : error;
}

interface ZolErrorMessageProps {
  error: string;
  /** Of a form that has saved nothing. */
  ofForm?: boolean;
}

export function ZolErrorMessage({ error, ofForm }: ZolErrorMessageProps) {
  const { t } = useTranslation();
  const textOf = ofForm ? formErrorText : zolErrorText;
  return (
    <p className="small quiet" role="status">
      {t(textOf(useReason(error)))}
    </p>
  );
}

/** Around what stands under the line that tells this error. */
export function ErrorTold({ error, children }: { error: string | null; children: ReactNode }) {
  const shownError = use(ShownErrorContext);
  const told = useReason(error);
  return <ShownErrorContext value={told ?? shownError}>{children}</ShownErrorContext>;
}

/** How a part of the screen was read. */
type PartRead = Pick<LiveRead<unknown>, "error" | "value">;

/** Whether a part has to say what is wrong: it has nothing to show, or something old that the screen doesn't tell of. */
export function useNeedsTelling({ error, value }: PartRead): boolean {
  const isTold = useReason(error) === use(ShownErrorContext);
  return error !== null && (value === null || !isTold);
}

/** Says it. */
export function ReadErrorMessage(read: PartRead) {
  const { t } = useTranslation();
  const isOutageTold = use(ShownErrorContext) === "offline";
  if (!useNeedsTelling(read) || read.error === null) return null;
  // What the screen says, that the last results are shown, isn't true of a part without any.
  if (isOutageTold && read.error === "offline") return <p className="small quiet">{t("zol.notRead")}</p>;
  return <ZolErrorMessage error={read.error} />;
}
