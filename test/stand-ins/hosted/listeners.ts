import { once } from "node:events";
import { createServer as createHttpServer } from "node:http";
import { createServer as createHttpsServer } from "node:https";
import type { Server } from "node:net";
import { BROWSER_PAGES } from "./browser-pages";
import { describeConnection, renameWorkspace } from "./connection";
import { callContent } from "./content/content-rpc";
import { type Call, createListener, type Route, type Watch } from "./exchange";
import { answerRecords } from "./records/routes";
import { Refusal } from "./refusal";
import { PERSONAL_CONTENT, type Service } from "./service";
import { authorize, SIGN_IN_ROUTES } from "./sign-in";

const RECORDS = "/api/v1/oru/zol";
const CONTENT_CALL = /^\/api\/v1\/oru\/content\/(agency|personal)\/rpc\/([A-Za-z]+)$/;
const LOCAL_RECORDS = "/api/desktop/v1";

/** The service as the desktop reaches it over the network. */
const hostedRoute =
  (service: Service): Route =>
  (call: Call) => {
    const { method, path } = call;
    const target = `${method} ${path}`;
    const page = BROWSER_PAGES[target];
    if (page) return page(service, call);
    const signIn = SIGN_IN_ROUTES[path];
    if (signIn && method === "POST") return { data: signIn(service, call) };

    const grant = authorize(service, call);
    if (target === "GET /api/v1/oru/connection") return { data: describeConnection(service, grant) };
    if (target === "POST /api/v1/oru/workspace/rename")
      return { data: renameWorkspace(service, grant, call) };
    if (path.startsWith(`${RECORDS}/`)) {
      if (grant.connectionType === "personal") throw new Refusal(403, "scope");
      return answerRecords(service.workspace(grant.workspace), call, path.slice(RECORDS.length));
    }
    const [, visibility, rpc] = CONTENT_CALL.exec(path) ?? [];
    if (rpc && method === "POST") {
      const isPersonal = visibility === "personal";
      if (!isPersonal && grant.connectionType === "personal") throw new Refusal(403, "scope");
      return callContent(service.content(isPersonal ? PERSONAL_CONTENT : grant.workspace), call, rpc);
    }
    throw new Refusal(404, "not_found");
  };

/** The same records, as a server on the user's own machine offers them. */
const localRoute =
  (service: Service, token: string): Route =>
  (call) => {
    if (call.header("authorization") !== `Bearer ${token}`) throw new Refusal(401, "unauthorized");
    if (!call.path.startsWith(`${LOCAL_RECORDS}/`)) throw new Refusal(404, "not_found");
    return answerRecords(service.workspace(), call, call.path.slice(LOCAL_RECORDS.length));
  };

async function listen<Listening extends Server>(server: Listening, port: number): Promise<Listening> {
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

export const listenControl = (route: Route) =>
  listen(createHttpServer(createListener(route, (error) => ({ error }))), 0);
