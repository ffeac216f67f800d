/*
 * Turns custom-scheme handlers into a site of the loopback server. The original address travels
 * percent-encoded behind a prefix that is handed out through `route`; a request without it gets
 * 403.
 */
import { randomUUID } from "node:crypto";
import { pipeline } from "node:stream/promises";
import { SCHEME_ORIGIN, type SchemeRoute } from "@shared/shell/page-boot";
import { APP_ORIGIN } from "../renderer-origin";
import type { Site } from "./loopback-server";
import { refuse } from "./responses";

export type SchemeHandlers = Map<string, (url: string) => Promise<Response>>;

const CORS_HEADERS = {
  "access-control-allow-origin": APP_ORIGIN,
  "access-control-allow-headers": "*",
  "access-control-expose-headers": "*",
};

/** Answers the custom schemes, for the `fetch` that the injected script reroutes. */
export function schemeSite(handlers: SchemeHandlers): Site & { route: SchemeRoute } {
  const prefix = `${SCHEME_ORIGIN}/${randomUUID()}/`;
  return {
    route: { schemes: [...handlers.keys()], prefix },
    async answer({ href }, request, response) {
      if (!href.startsWith(prefix)) return refuse(response, 403);
      // A preflight is answered here, so no handler runs for it.
      if (request.method === "OPTIONS") return void response.writeHead(204, CORS_HEADERS).end();
      const url = decodeURIComponent(href.slice(prefix.length));
      const answer = await handlers.get(url.slice(0, url.indexOf(":")))?.(url);
      if (!answer) return refuse(response, 404);
      // The CORS headers are spread last, so a handler can't replace them.
      response.writeHead(answer.status, { ...Object.fromEntries(answer.headers), ...CORS_HEADERS });
      if (answer.body) await pipeline(answer.body, response);
      else response.end();
    },
  };
}
