import type { TextKey, TextValues } from "@shared/i18n/translate";

/** The texts are loaded only now: the browser's start doesn't wait for them. */
export async function startFailure(key: TextKey, values?: TextValues): Promise<Error> {
  const { t } = await import("@shared/i18n/translate");
  return new Error(t(key, values));
}
