/*
 * Makes a Node request listener out of a route. Each call is read, matched with a fault if the
 * listener is watched, answered by the route and sent; a fault can act before the route, in its
 * place or on its reply. The log entry is begun before the route runs and settled just before
 * sending, so dropped and stalled calls stay unsettled.
 */
import type { RequestListener } from "node:http";
import { setTimeout as sleep } from "node:timers/promises";
import { type Answer, answer, Page, type Route, readCall, send } from "./exchange";
import type { Fault, Faults } from "./faults";
import { Refusal } from "./refusal";
import type { RequestLog } from "./request-log";

const BEGINNING = '{"protocol": "zol-';

/** The reply as the fault leaves it. */
function spoil({ status, body }: Answer, fault: Fault): Answer {
  if (fault.mode === "garbage") return { status, body: BEGINNING };
  if (fault.mode === "empty") return { status, body: "" };
  if (fault.mode === "foreign")
    return { status, body: { ...(body as object), workspaceId: "another-workspace" } };
  return { status, body };
}

export interface Watch {
  faults: Faults;
  log: RequestLog;
}

/** A listener of the service: when watched, it is logged and open to the faults that a test asks for. */
export function createListener(
  route: Route,
  errorBody: (code: string) => unknown,
  watch?: Watch,
): RequestListener {
  return async (request, response) => {
    // A failed read is turned into a value and answered at once, before a fault is taken, so an
    // unreadable request neither uses up a fault nor enters the log.
    const call = await readCall(request).catch((error: unknown) => error as Error);
    if (call instanceof Error) {
      const { status, code } = call instanceof Refusal ? call : new Refusal(400, "malformed");
      return send(response, { status, body: errorBody(code) });
    }
    const fault = watch?.faults.take(call);
    const settle = watch?.log.begin(call, fault);
    const drop = () => request.socket.destroy();
    if (fault?.mode === "drop-before") return drop();
    if (fault?.mode === "page") {
      settle?.(fault.status);
      return send(response, { status: fault.status, body: new Page("<h1>Not found</h1>") });
    }
    const reply =
      fault?.mode === "refuse"
        ? { status: fault.status, body: fault.body }
        : await answer(route, call, errorBody);
    // Unlike "drop-before", the route has run by now: what it wrote stays written, though the
    // client sees only a broken connection.
    if (fault?.mode === "drop-after") return drop();
    // The response is started but never ended, so the client is left waiting for the rest.
    if (fault?.mode === "stall") return void response.writeHead(reply.status).write(BEGINNING);
    if (fault?.mode === "delay") await sleep(fault.ms);
    const sent = fault ? spoil(reply, fault) : reply;
    settle?.(sent.status);
    send(response, sent);
  };
}
