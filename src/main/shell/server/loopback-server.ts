/**
 * The browser's proxy. It answers for our own fixed host names, so that the page's origin never depends on
 * the port, and it is the wall between previews and the network.
 */
import { once } from "node:events";
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import type { AddressInfo, Socket } from "node:net";
import type { Duplex } from "node:stream";
import { forwardRequest, tunnel } from "./forward";
import { refuse, refuseSocket } from "./responses";

const TUNNEL_OPEN = "HTTP/1.1 200 OK\r\n\r\n";

export interface Site {
  answer(url: URL, request: IncomingMessage, response: ServerResponse): void | Promise<void>;
  upgrade?(request: IncomingMessage, socket: Duplex, head: Buffer): void;
}

export interface Routes {
  /** By origin. */
  sites: Map<string, Site>;
  mayGoOut(): boolean;
}

export interface LoopbackServer {
  readonly port: number;
  /** Requests wait for this call. */
  serve(routes: Routes): void;
  close(): void;
}

async function answer({ sites, mayGoOut }: Routes, request: IncomingMessage, response: ServerResponse) {
  const url = new URL(request.url ?? "/", `http://${request.headers.host}`);
  const site = sites.get(url.origin);
  if (site) return site.answer(url, request, response);
  // Only a proxy's client names a whole address.
  if (request.url?.startsWith("http://") && mayGoOut()) return forwardRequest(url, request, response);
  refuse(response, 403);
}

export async function openLoopbackServer(): Promise<LoopbackServer> {
  let serve: (routes: Routes) => void = () => {};
  const routes = new Promise<Routes>((resolve) => {
    serve = resolve;
  });
  const sockets = new Set<Socket>();
  const server = createServer({ requestTimeout: 0 });

  server.on("connection", (socket) => {
    if (sockets.has(socket)) return;
    sockets.add(socket);
    socket.on("error", () => socket.destroy()).on("close", () => sockets.delete(socket));
  });

  server.on("request", async (request, response) => {
    await answer(await routes, request, response).catch(() => refuse(response, 400));
  });

  // Every WebSocket and every https request begins as a tunnel.
  server.on("connect", async (request, socket, head) => {
    const { sites, mayGoOut } = await routes;
    if (!URL.canParse(`http://${request.url}`)) return refuseSocket(socket);
    const target = new URL(`http://${request.url}`);
    if (head.length > 0) socket.unshift(head);
    if (sites.has(target.origin)) {
      socket.write(TUNNEL_OPEN);
      server.emit("connection", socket);
    } else if (mayGoOut()) {
      tunnel(target, socket, () => socket.write(TUNNEL_OPEN));
    } else {
      refuseSocket(socket);
    }
  });

  server.on("upgrade", async (request, socket, head) => {
    const site = (await routes).sites.get(`http://${request.headers.host}`);
    if (site?.upgrade) site.upgrade(request, socket, head);
    else refuseSocket(socket);
  });

  await once(server.listen(0, "127.0.0.1"), "listening");
  return {
    port: (server.address() as AddressInfo).port,
    serve,
    close() {
      server.close();
      for (const socket of sockets) socket.destroy();
    },
  };
}
