import { randomBytes } from "node:crypto";
import { once } from "node:events";
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { isObject } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";

const LOOPBACK = "127.0.0.1";
/** How often overdue requests are looked for. */
const REQUEST_CHECK_MS = 1_000;

export interface GrantReply {
  status: number;
  body: unknown;
}

interface GrantServerOptions<Grant> {
  path: string;
  /** In characters. */
  maxRequestLength: number;
  /** The answer to a longer request. */
  tooLong: GrantReply;
  /** How long a request may take to arrive. */
  requestTimeout: number;
  /** `isGranted` tells, also after a wait, whether the caller's grant still stands. */
  answer(grant: Grant, request: Record<string, unknown>, isGranted: () => boolean): Promise<GrantReply>;
}

export interface Capability {
  url: string;
  /** Whoever sends it has the grant. */
  capability: string;
  revoke(): void;
}

const ACCESS_DENIED: GrantReply = { status: 403, body: { error: "access-denied" } };
export const INVALID: GrantReply = { status: 400, body: { error: "invalid" } };

/**
 * A server on this machine for the engines that the application starts. It runs from the first grant until it is closed,
 * and tells nothing to whoever has no grant, or is a web page.
 */
export function createGrantServer<Grant>(options: GrantServerOptions<Grant>) {
  let running: ReturnType<typeof startServer<Grant>> | undefined;

  return {
    async grant(grant: Grant): Promise<Capability> {
      running ??= startServer(options).catch((error) => {
        running = undefined;
        throw error;
      });
      return (await running).add(grant);
    },

    /** Ends all grants. The next one starts another server. */
    close(): void {
      running?.then(
        ({ close }) => close(),
        () => {},
      );
      running = undefined;
    },
  };
}

async function startServer<Grant>(options: GrantServerOptions<Grant>) {
  const { path, maxRequestLength, tooLong, requestTimeout, answer } = options;
  const grants = new Map<string, Grant>();

  async function replyTo(request: IncomingMessage): Promise<GrantReply> {
    const { method, url, headers, socket } = request;
    const capability = headers.authorization?.replace(/^Bearer /, "") ?? "";
    const grant = grants.get(capability);
    const isAllowed =
      method === "POST" && url === path && headers.origin === undefined && socket.remoteAddress === LOOPBACK;
    if (grant === undefined || !isAllowed) return ACCESS_DENIED;
    const text = await readText(request, maxRequestLength);
    if (text === null) return tooLong;
    const body = parseJson(text);
    return isObject(body) ? answer(grant, body, () => grants.get(capability) === grant) : INVALID;
  }

  const server = createServer(
    { requestTimeout, connectionsCheckingInterval: REQUEST_CHECK_MS },
    (request, response) => {
      replyTo(request)
        .then((reply) => send(response, reply))
        .catch(() => send(response, INVALID));
    },
  );
  server.on("connection", (socket) => socket.unref());
  server.listen(0, LOOPBACK).unref();
  await once(server, "listening");
  const { port } = server.address() as AddressInfo;

  return {
    add(grant: Grant): Capability {
      const capability = randomBytes(32).toString("base64url");
      grants.set(capability, grant);
      return {
        url: `http://${LOOPBACK}:${port}${path}`,
        capability,
        revoke: () => void grants.delete(capability),
      };
    },
    close(): void {
      grants.clear();
      server.close();
      server.closeAllConnections();
    },
  };
}

function send(response: ServerResponse, { status, body }: GrantReply): void {
  // First, since it fails for what another program nested too deeply.
  const text = JSON.stringify(body);
  response.writeHead(status, { "Content-Type": "application/json", "Cache-Control": "no-store" });
  response.end(text);
}

/** Null as soon as the text is longer; what still comes is dropped. */
function readText(request: IncomingMessage, limit: number): Promise<string | null> {
  return new Promise((resolve, reject) => {
    let text = "";
    request.setEncoding("utf8");
    request.on("data", (piece: string) => {
      if (text.length + piece.length > limit) resolve(null);
      else text += piece;
    });
    request.on("end", () => resolve(text));
    request.on("error", reject);
  });
}
