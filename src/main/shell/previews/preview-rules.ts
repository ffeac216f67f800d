import { PDF_PREVIEW_PARTITION } from "@shared/shell/preview-element";

interface Decision {
  partition: string;
  workspaceTrusted: boolean;
}

export function isFileUrl(url: string): boolean {
  return URL.canParse(url) && new URL(url).protocol === "file:";
}

function isPdfFileUrl(url: string): boolean {
  try {
    return isFileUrl(url) && decodeURIComponent(new URL(url).pathname).toLowerCase().endsWith(".pdf");
  } catch {
    return false;
  }
}

/** The built-in PDF viewer is a plugin and needs scripts; anything else gets scripts only when trusted. */
export function previewGuestPreferences({ partition, src, workspaceTrusted }: Decision & { src: string }) {
  const isPdf = partition === PDF_PREVIEW_PARTITION && isPdfFileUrl(src);
  return { plugins: isPdf, scripts: isPdf || workspaceTrusted };
}

/** The viewer's own resources never leave the browser, so they are not asked about. */
export function isBlockedPreviewRequest({
  partition,
  url,
  workspaceTrusted,
}: Decision & { url: string }): boolean {
  if (workspaceTrusted) return false;
  return partition === PDF_PREVIEW_PARTITION ? !isPdfFileUrl(url) : !isFileUrl(url);
}
