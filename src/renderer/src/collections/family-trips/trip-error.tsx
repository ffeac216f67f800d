import { Notice } from "@renderer/kit/notice";
import { zolErrorText } from "@renderer/records/zol-error-message";
import type { TextKey } from "@shared/i18n/translate";
import { useTranslation } from "react-i18next";

/** In words about what the user has typed, which is still there. */
const TEXTS = new Map<string, TextKey>([
  ["conflict", "workspaceContent.errors.conflict"],
  ["offline", "workspaceContent.errors.offline"],
]);

/** Why a trip could not be changed. */
export function TripError({ error }: { error: string }) {
  const { t } = useTranslation();
  return <Notice variant="bad">{t(TEXTS.get(error) ?? zolErrorText(error))}</Notice>;
}
