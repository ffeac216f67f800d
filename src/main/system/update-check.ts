import { fetchDirect } from "@main/util/direct-fetch";
import { outsideAddress } from "@main/util/outside-addresses";
import { readBounded } from "@main/util/read-bounded";
import { MORLEX_ORU_RELEASES_URL } from "@shared/app/product-name";
import { isNewerVersion } from "@shared/packages/version-compare";
import type { UpdateCheckResult } from "@shared/system/update-check";
import { parseDesktopFeed } from "./desktop-feed";

const TIMEOUT_MS = 8000;
const MAX_FEED_BYTES = 32_768;

/** Never fails: whatever goes wrong, the user can still reach the releases page. */
export async function checkDesktopUpdate(currentVersion: string): Promise<UpdateCheckResult> {
  const release = await fetchFeed().then(parseDesktopFeed, () => null);
  if (!release) {
    const url = MORLEX_ORU_RELEASES_URL;
    return { status: "unavailable", updateAvailable: false, currentVersion, latestVersion: "", url };
  }
  const { version, url, name } = release;
  const updateAvailable = isNewerVersion(version, currentVersion);
  return { status: "checked", updateAvailable, currentVersion, latestVersion: version, url, name };
}

async function fetchFeed(): Promise<unknown> {
  const request = new AbortController();
  const timer = setTimeout(() => request.abort(), TIMEOUT_MS);
  try {
    const response = await fetchDirect(outsideAddress("releaseFeed"), {
      headers: { Accept: "application/json" },
      signal: request.signal,
    });
    if (!response.ok) throw new Error(`HTTP ${response.status}`);
    const bytes = await readBounded(response, MAX_FEED_BYTES);
    if (!bytes) throw new Error("The release feed is too large");
    return JSON.parse(new TextDecoder().decode(bytes));
  } finally {
    clearTimeout(timer);
    // Frees the connection of a body that was not read to its end.
    request.abort();
  }
}
