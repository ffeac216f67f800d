import { MAX_EDITABLE_MEGABYTES } from "@shared/files/types";
import type { TextKey } from "@shared/i18n/translate";
import type { TFunction } from "i18next";

/** Our own texts stay keys until they are shown, so that they follow the language. */
export type PreviewError = { message: string } | { key: TextKey };

export function toPreviewLoadError(caught: unknown, key: TextKey): PreviewError {
  return caught instanceof Error ? { message: caught.message } : { key };
}

export function previewErrorText(error: PreviewError, t: TFunction): string {
  return "message" in error ? error.message : t(error.key, { limit: MAX_EDITABLE_MEGABYTES });
}
