/**
 * The browser's proxy. It answers for our own fixed host names, so that the page's origin never depends on
 * the port, and it is the wall between previews and the network.
 */
import { once } from "node:events";
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import type { AddressInfo, Socket } from "node:net";
import type { Duplex } from "node:stream";
import { forwardRequest, tunnel } from "./forward";
import { CHALLENGE, type Credentials, createProxyLogin, LOGIN_NEEDED, type ProxyLogin } from "./proxy-login";
import { refuse, refuseSocket } from "./responses";

const TUNNEL_OPEN = "HTTP/1.1 200 OK\r\n\r\n";

export interface Site {
  /** A browser that has logged in for one request does so for all that follow, and only then may it go out. */
  needsLogin?(url: URL, isForProxy: boolean): boolean;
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
  readonly credentials: Credentials;
  /** Requests wait for this call. */
  serve(routes: Routes): void;
  close(): void;
}

async function answer(
  { sites, mayGoOut }: Routes,
  login: ProxyLogin,
  request: IncomingMessage,
  response: ServerResponse,
) {
  const url = new URL(request.url ?? "/", `http://${request.headers.host}`);
  const site = sites.get(url.origin);
  // Only a proxy's client names a whole address.
  const isForProxy = request.url?.startsWith("http://") ?? false;
  if (!site && !(isForProxy && mayGoOut())) return refuse(response, 403);
  if ((!site || site.needsLogin?.(url, isForProxy)) && !login.isShownBy(request))
    return refuse(response, LOGIN_NEEDED, CHALLENGE);
  return site ? site.answer(url, request, response) : forwardRequest(url, request, response);
}

export async function openLoopbackServer(): Promise<LoopbackServer> {
  let serve: (routes: Routes) => void = () => {};
  const routes = new Promise<Routes>((resolve) => {
    serve = resolve;
  });
  const login = createProxyLogin();
  const sockets = new Set<Socket>();
  const server = createServer({ requestTimeout: 0 });

  server.on("connection", (socket) => {
    if (sockets.has(socket)) return;
    sockets.add(socket);
    socket.on("error", () => socket.destroy()).on("close", () => sockets.delete(socket));
  });

  server.on("request", async (request, response) => {
    await answer(await routes, login, request, response).catch(() => refuse(response, 400));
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
    } else if (!mayGoOut()) {
      refuseSocket(socket);
    } else if (login.isShownBy(request)) {
      tunnel(target, socket, (remote) => {
        socket.write(TUNNEL_OPEN);
        // The browser keeps a tunnel for later requests, which may come after the trust has gone.
        socket.on("data", () => {
          if (!mayGoOut()) for (const side of [remote, socket]) side.destroy();
        });
      });
    } else {
      refuseSocket(socket, LOGIN_NEEDED, CHALLENGE);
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
    credentials: login.credentials,
    serve,
    close() {
      server.close();
      for (const socket of sockets) socket.destroy();
    },
  };
}
