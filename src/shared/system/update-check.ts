export interface UpdateCheckResult {
  status: "checked" | "unavailable";
  updateAvailable: boolean;
  currentVersion: string;
  /** Empty when unavailable. */
  latestVersion: string;
  /** Where to download the release; the releases page when unavailable. */
  url: string;
  /** The release's display name; only when checked. */
  name?: string;
}
