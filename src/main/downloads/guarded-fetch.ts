import { readBounded } from "@main/util/read-bounded";
import { t } from "@shared/i18n/translate";
import { transferError } from "./transfer-error";
import { assertSafeThemeUrl } from "./url-guard";

/** For each request, from its start until its body has been read. */
const THEME_FETCH_TIMEOUT_MS = 10_000;
const MAX_THEME_REDIRECTS = 5;
const REDIRECT_STATUS_CODES = [301, 302, 303, 307, 308];

export type FetchFn = (
  url: string,
  options: { redirect: "manual"; signal: AbortSignal },
) => Promise<Response>;

/** The first answer that is no redirect, whatever its status, with its body unread. Every hop passes the guard. */
export async function guardedFetch(address: string, fetchFn: FetchFn = fetch): Promise<Response> {
  let url = new URL(address);
  for (let redirects = 0; ; redirects++) {
    assertSafeThemeUrl(url);
    const response = await request(url.href, fetchFn);
    const { status, headers, body } = response;
    if (!REDIRECT_STATUS_CODES.includes(status)) return response;
    body?.cancel().catch(() => {});

    if (redirects === MAX_THEME_REDIRECTS)
      throw new Error(t("errors.theme.tooManyRedirects", { max: MAX_THEME_REDIRECTS }));
    const location = headers.get("location");
    if (!location) throw new Error(t("errors.theme.redirectMissingLocation", { status }));
    url = new URL(location, url);
  }
}

async function request(url: string, fetchFn: FetchFn): Promise<Response> {
  try {
    return await fetchFn(url, { redirect: "manual", signal: AbortSignal.timeout(THEME_FETCH_TIMEOUT_MS) });
  } catch (error) {
    throw transferError(url, error);
  }
}

/** Stops at the first chunk beyond the limit, and then fails with `tooLarge`. */
export async function readCappedBytes(response: Response, limit: number, tooLarge: string): Promise<Buffer> {
  const bytes = await readBounded(response, limit).catch((error) => {
    throw transferError(response.url, error);
  });
  if (!bytes) throw new Error(tooLarge);
  return bytes;
}

export async function readCappedText(response: Response, limit: number): Promise<string> {
  const bytes = await readCappedBytes(response, limit, t("errors.theme.fileTooLarge", { limit }));
  return new TextDecoder().decode(bytes);
}
