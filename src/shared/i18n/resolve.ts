/*
 * Decides which language the interface uses, from the stored setting, the system's preferred
 * languages and the codes on offer. A setting that names an offered language wins; otherwise the
 * system languages are tried in order, and the fallback language closes the search. Each system
 * tag is compared first by its spelling, then by language and script, so that regional variants
 * still find a translation. The functions hold no state, and malformed tags count as no match
 * instead of throwing.
 */
import { FALLBACK_LANGUAGE, SYSTEM_LANGUAGE } from "./languages";

/** "zh-TW" gives "zh-Hant"; null for a tag that doesn't parse. */
function languageAndScript(tag: string): string | null {
  // `Intl.Locale` throws a RangeError on a malformed tag, and one bad entry must not end the
  // search through the others.
  try {
    // `maximize` adds the likely script, which most tags leave out: "zh-SG" and "zh-CN" both give
    // "zh-Hans", "en-GB" gives "en-Latn". The region is dropped, so it never prevents a match.
    const { language, script } = new Intl.Locale(tag).maximize();
    return `${language}-${script ?? ""}`;
  } catch {
    return null;
  }
}

function matchTag(tag: string, available: readonly string[]): string | undefined {
  // Compares without regard to case but returns the code as `available` spells it, so "zh-cn"
  // yields "zh-CN".
  const exact = available.find((code) => code.toLowerCase() === tag.toLowerCase());
  if (exact) return exact;
  const wanted = languageAndScript(tag);
  // Without the null check, a malformed tag would equal any offered code that doesn't parse
  // either. If several codes share language and script, the first in `available` wins.
  return wanted === null ? undefined : available.find((code) => languageAndScript(code) === wanted);
}

export function resolveLanguage(
  setting: string,
  systemLanguages: readonly string[],
  available: readonly string[],
): string {
  // This check is exact, case included. A setting that is no longer offered is treated like the
  // system setting.
  if (setting !== SYSTEM_LANGUAGE && available.includes(setting)) return setting;
  // The user's order counts more than the closeness of a match: with "en" and "zh-CN" on offer,
  // "fr-FR", "zh-SG", "en-US" gives "zh-CN". "zh-TW" would be passed over, as its script is
  // "Hant".
  for (const tag of systemLanguages) {
    const match = matchTag(tag, available);
    if (match) return match;
  }
  // Also reached when the list of system languages is empty.
  return FALLBACK_LANGUAGE;
}

export function normalizeLanguageSetting(value: unknown, available: readonly string[]): string {
  // Takes `unknown` because a stored value may have any type. Whatever isn't an offered code
  // becomes the system setting, which `resolveLanguage` then works out from the system's
  // languages.
  return typeof value === "string" && available.includes(value) ? value : SYSTEM_LANGUAGE;
}
