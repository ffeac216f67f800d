/**
 * A browser shows no `file:` frame inside a web page, so each attached preview gets an address that mirrors
 * its workspace behind an unguessable token. Its host is of another site than the page's, hence in another process.
 */
import { randomUUID } from "node:crypto";
import { realpath } from "node:fs/promises";
import type { OutgoingHttpHeaders } from "node:http";
import { dirname } from "node:path";
import { fileURLToPath } from "node:url";
import { isPathWithin } from "@shared/files/path-within";
import type { PreviewFrame } from "@shared/shell/preview-element";
import { contentTypeOf, declaresCharset } from "../server/content-types";
import type { Site } from "../server/loopback-server";
import { refuse, sendFile } from "../server/responses";
import type { WindowOptions } from "../window-types";
import { isBlockedPreviewRequest, isFileUrl, previewGuestPreferences } from "./preview-rules";

export const HTML_PREVIEW_ORIGIN = "http://oru-html.localhost";
export const PDF_PREVIEW_ORIGIN = "http://oru-pdf.localhost";

const OFFLINE_POLICY = `default-src ${HTML_PREVIEW_ORIGIN} data: blob: 'unsafe-inline'; connect-src 'none'; form-action 'none'`;

interface View {
  origin: string;
  partition: string;
  /** Empty, except for a file on a Windows share. */
  host: string;
  /** The folder outside of which it gets nothing. */
  root: string;
  scripts: boolean;
}

export interface Previews extends Site {
  attach(partition: string, src: string): PreviewFrame | null;
  detach(token: string): void;
  detachAll(): void;
  /** The page itself never needs the network; only an HTML preview of a trusted workspace may. */
  mayGoOut(): boolean;
}

/** Never "allow-same-origin": with it, a preview's script could read every file of the workspace. */
const sandboxOf = (scripts: boolean) => (scripts ? "allow-scripts allow-forms allow-modals" : "");

function headersFor(view: View, path: string, isTrusted: boolean): OutgoingHttpHeaders {
  if (view.origin === PDF_PREVIEW_ORIGIN) return { "content-type": "application/pdf" };
  const sandbox = `sandbox ${sandboxOf(view.scripts && isTrusted)}`;
  return {
    "content-security-policy": isTrusted ? sandbox : `${sandbox}; ${OFFLINE_POLICY}`,
    "referrer-policy": "no-referrer",
    "x-dns-prefetch-control": "off",
    // Fonts, unlike images and styles, load only with leave from their origin.
    ...(contentTypeOf(path).startsWith("font/") && { "access-control-allow-origin": "*" }),
  };
}

/** A file from elsewhere brings only its own folder. */
function rootFor(src: string, workspaceRoot: string | null): string | undefined {
  try {
    const path = fileURLToPath(src);
    return workspaceRoot && isPathWithin(workspaceRoot, path) ? workspaceRoot : dirname(path);
  } catch {
    return undefined;
  }
}

/** False also when a link on the way leaves the root. */
async function isReallyWithin(root: string, path: string): Promise<boolean> {
  const [realRoot, file] = await Promise.all(
    [root, path].map((place) => realpath(place).catch(() => undefined)),
  );
  return realRoot !== undefined && file !== undefined && isPathWithin(realRoot, file);
}

export function createPreviews({
  isPreviewTrusted: isTrusted,
  previewRoot,
}: Pick<WindowOptions, "isPreviewTrusted" | "previewRoot">): Previews {
  const views = new Map<string, View>();
  return {
    // A browser that a policy keeps from our proxy can't log in; it shows the address that only it was told.
    needsLogin: ({ pathname }, isForProxy) => isForProxy || !views.has(pathname.split("/")[1] ?? ""),
    attach(partition, src) {
      if (!src.startsWith("file://") || !isFileUrl(src)) return null;
      const root = rootFor(src, previewRoot());
      if (!root) return null;
      const workspaceTrusted = isTrusted();
      if (isBlockedPreviewRequest({ partition, url: src, workspaceTrusted })) return null;
      const { plugins, scripts } = previewGuestPreferences({ partition, src, workspaceTrusted });
      const origin = plugins ? PDF_PREVIEW_ORIGIN : HTML_PREVIEW_ORIGIN;
      const token = randomUUID();
      const { host, pathname, search, hash } = new URL(src);
      views.set(token, { origin, partition, host, root, scripts });
      const url = `${origin}/${token}${pathname}${search}${hash}`;
      return { token, url, sandbox: plugins ? undefined : sandboxOf(scripts) };
    },
    detach: (token) => void views.delete(token),
    detachAll: () => views.clear(),
    mayGoOut: () => [...views.values()].some(({ origin }) => origin === HTML_PREVIEW_ORIGIN) && isTrusted(),

    async answer({ origin, pathname }, _request, response) {
      const [, token = "", ...segments] = pathname.split("/");
      const view = views.get(token);
      if (view?.origin !== origin) return refuse(response, 403);
      const url = `file://${view.host}/${segments.join("/")}`;
      const workspaceTrusted = isTrusted();
      // Whatever the PDF host sends is sent as a PDF, so trust widens nothing there.
      const mayWiden = workspaceTrusted && origin === HTML_PREVIEW_ORIGIN;
      if (isBlockedPreviewRequest({ partition: view.partition, url, workspaceTrusted: mayWiden })) {
        return refuse(response, 403);
      }
      const path = fileURLToPath(url);
      if (!(await isReallyWithin(view.root, path))) return refuse(response, 404);
      const headers = headersFor(view, path, workspaceTrusted);
      if (await declaresCharset(path)) headers["content-type"] = "text/html";
      return sendFile(response, path, headers);
    },
  };
}
