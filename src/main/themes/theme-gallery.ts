import { guardedFetch, readCappedBytes, readCappedText } from "@main/downloads/guarded-fetch";
import { outsideAddress } from "@main/util/outside-addresses";
import { t } from "@shared/i18n/translate";
import type { ThemeGalleryEntry } from "@shared/themes/channels";
import {
  MAX_DESCRIPTION_LENGTH,
  MAX_NAME_LENGTH,
  type ThemeFile,
  validateThemeFile,
} from "@shared/themes/theme-file";
import { z } from "zod";

const MAX_GALLERY_INDEX_BYTES = 1_048_576;
const MAX_GALLERY_IMAGE_BYTES = 2_097_152;
const GALLERY_IMAGE_CONTENT_TYPES = ["image/png", "image/jpeg", "image/webp"];
const GALLERY_FILE_PATH = /^themes\/[a-z0-9-]+(?:\.json|\/theme\.json)$/;
const GALLERY_SCREENSHOT_PATH = /^themes\/[a-z0-9-]+\/screenshot\.(?:png|jpe?g|webp)$/;

const galleryUrl = (path: string) => `${outsideAddress("themeGallery").replace(/\/+$/, "")}/${path}`;

const displayText = (maxLength: number) =>
  z.string().trim().min(1).max(maxLength).optional().catch(undefined);

/** A bad name, kind or file drops the element; anything else that is bad drops only itself. */
const indexElement = z.object({
  name: z.string().regex(/\S/),
  kind: z.enum(["dark", "light"]),
  file: z.string().regex(GALLERY_FILE_PATH),
  theme: z.unknown().optional().transform(themeIfValid),
  author: displayText(MAX_NAME_LENGTH),
  description: displayText(MAX_DESCRIPTION_LENGTH),
  screenshot: z.string().regex(GALLERY_SCREENSHOT_PATH).optional().catch(undefined),
});

function themeIfValid(data: unknown): ThemeFile | undefined {
  try {
    return validateThemeFile(data);
  } catch {
    return undefined;
  }
}

function galleryEntry(element: z.output<typeof indexElement>): ThemeGalleryEntry {
  const { name, kind, file, theme, screenshot } = element;
  const author = theme?.author ?? element.author;
  const description = theme?.description ?? element.description;
  return {
    name,
    kind,
    url: galleryUrl(file),
    ...(theme && { theme }),
    ...(author && { author }),
    ...(description && { description }),
    ...(screenshot && { screenshotUrl: galleryUrl(screenshot) }),
  };
}

export async function fetchGalleryThemes(): Promise<ThemeGalleryEntry[]> {
  const response = await guardedFetch(galleryUrl("index.json"));
  if (!response.ok)
    throw new Error(t("errors.theme.galleryIndexDownloadFailed", { status: response.status }));
  const index: unknown = JSON.parse(await readCappedText(response, MAX_GALLERY_INDEX_BYTES));
  if (!Array.isArray(index)) throw new Error(t("errors.theme.galleryIndexNotArray"));
  return index.flatMap((element) => indexElement.safeParse(element).data ?? []).map(galleryEntry);
}

/** The page loads no picture from outside itself: it gets the bytes. */
export async function fetchGalleryImage(url: string): Promise<{ dataUri: string }> {
  const base = galleryUrl("");
  if (!url.startsWith(base) || !GALLERY_SCREENSHOT_PATH.test(url.slice(base.length)))
    throw new Error(t("errors.theme.screenshotPathNotAllowed"));

  const response = await guardedFetch(url);
  if (!response.ok) throw new Error(t("errors.theme.screenshotDownloadFailed", { status: response.status }));
  const contentType = response.headers.get("content-type")?.split(";")[0]?.trim().toLowerCase();
  if (!contentType) throw new Error(t("errors.theme.screenshotTypeMissing"));
  if (!GALLERY_IMAGE_CONTENT_TYPES.includes(contentType))
    throw new Error(t("errors.theme.screenshotTypeNotAllowed", { contentType }));

  const limit = MAX_GALLERY_IMAGE_BYTES;
  const bytes = await readCappedBytes(response, limit, t("errors.theme.screenshotTooLarge", { limit }));
  return { dataUri: `data:${contentType};base64,${bytes.toString("base64")}` };
}
