import { z } from "zod";

const NUMBER = "(?:0|[1-9]\\d*)";
const PRERELEASE_VERSION = new RegExp(`^${NUMBER}\\.${NUMBER}\\.${NUMBER}-(?:alpha|rc)\\.${NUMBER}$`);

const safeAddress = z
  .string()
  .refine((address) => URL.canParse(address))
  .transform((address) => new URL(address))
  .refine((url) => url.protocol === "https:" && !url.username && !url.password)
  .transform((url) => url.href);

const desktopFeed = z.object({
  latest: z.object({
    version: z.string().regex(PRERELEASE_VERSION),
    publicUrl: safeAddress,
    displayVersion: z.string().catch(""),
  }),
  downloadPage: safeAddress.catch(""),
});

interface DesktopRelease {
  version: string;
  url: string;
  name: string;
}

export function parseDesktopFeed(value: unknown): DesktopRelease | null {
  const feed = desktopFeed.safeParse(value).data;
  if (!feed) return null;
  const { version, publicUrl, displayVersion } = feed.latest;
  return {
    version,
    url: feed.downloadPage || publicUrl,
    name: displayVersion || `Release candidate · ${version}`,
  };
}
