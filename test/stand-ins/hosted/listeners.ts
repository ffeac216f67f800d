/*
 * Opens the three servers on the loopback address: the hosted service over HTTPS, the local record
 * service and the control server over plain HTTP. Each wraps a route in createListener and differs
 * in the shape of its error body.
 */
import { once } from "node:events";
import { createServer as createHttpServer } from "node:http";
import { createServer as createHttpsServer } from "node:https";
import type { Server } from "node:net";
import { createListener, type Watch } from "./create-listener";
import type { Route } from "./exchange";
import { hostedRoute } from "./hosted-routes";
import { localRoute } from "./local-routes";
import type { Service } from "./service";

async function listen<Listening extends Server>(server: Listening, port: number): Promise<Listening> {
  // A failure such as a port in use rejects this promise, because once() also listens for "error".
  await once(server.listen(port, "127.0.0.1"), "listening");
  return server;
}

export const listenHosted = (
  service: Service,
  watch: Watch,
  port: number,
  certificate: { key: Buffer; cert: Buffer },
) =>
  listen(
    createHttpsServer(
      certificate,
      createListener(hostedRoute(service), (code) => ({ error: { code } }), watch),
    ),
    port,
  );

export const listenLocal = (service: Service, watch: Watch, port: number, token: string) =>
  listen(createHttpServer(createListener(localRoute(service, token), (error) => ({ error }), watch)), port);

/**
 * Port 0 lets the system choose, so the caller has to read the port from the server's address.
 */
export const listenControl = (route: Route) =>
  listen(createHttpServer(createListener(route, (error) => ({ error }))), 0);
