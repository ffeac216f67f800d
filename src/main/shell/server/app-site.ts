/*
 * Serves the application's own page. The icon and the page's socket are handled first; all else
 * goes to one source of files, chosen once: the development server when its address is given,
 * otherwise the built files on disk.
 */
import { join, sep } from "node:path";
import { OUT_DIR } from "@main/util/installation";
import { SOCKET_PATH } from "@shared/shell/page-boot";
import { forwardRequest, forwardUpgrade } from "./forward";
import type { Site } from "./loopback-server";
import { refuse, refuseSocket, sendFile } from "./responses";

/** Built assets carry a hash in their names; kept in the cache, their compiled code is kept too. */
const ASSET_HEADERS = { "cache-control": "max-age=31536000, immutable" };
/**
 * No other page may show this one in a frame.
 */
const PAGE_HEADERS = { "content-security-policy": "frame-ancestors 'none'" };

function builtPageSite(): Site {
  const root = join(OUT_DIR, "renderer");
  return {
    answer({ pathname }, _request, response) {
      const path = join(root, pathname === "/" ? "index.html" : decodeURIComponent(pathname));
      // Decoding can bring back separators: /..%2Fnotes joins to a path beside the root and is
      // refused. The separator in the test keeps out a sibling folder such as renderer-old.
      if (!path.startsWith(root + sep)) return refuse(response, 404);
      // The page itself must not get the long-lived headers, or a cached copy would go on naming
      // old assets.
      return sendFile(response, path, pathname.startsWith("/assets/") ? ASSET_HEADERS : PAGE_HEADERS);
    },
  };
}

function devServerSite(address: string): Site {
  return {
    answer({ pathname, search }, request, response) {
      // Only path and query are taken from the request; host and port remain those of the given
      // address.
      forwardRequest(Object.assign(new URL(address), { pathname, search }), request, response);
    },
    upgrade: (request, socket, head) => forwardUpgrade(new URL(address), request, socket, head),
  };
}

interface AppSiteOptions {
  iconPath: string;
  devServerUrl: string | undefined;
  acceptSocket: NonNullable<Site["upgrade"]>;
}

/** The page's files, its icon and its socket. */
export function appSite({ iconPath, devServerUrl, acceptSocket }: AppSiteOptions): Site {
  const files = devServerUrl ? devServerSite(devServerUrl) : builtPageSite();
  return {
    answer(url, request, response) {
      return url.pathname === "/favicon.ico"
        ? sendFile(response, iconPath, {})
        : files.answer(url, request, response);
    },
    upgrade(request, socket, head) {
      // The URL still has its query here, which must be cut off before comparing. This test comes
      // first, since the development server would otherwise take the page's socket.
      if (request.url?.split("?")[0] === SOCKET_PATH) acceptSocket(request, socket, head);
      else if (files.upgrade) files.upgrade(request, socket, head);
      else refuseSocket(socket);
    },
  };
}
