import { request as httpRequest, type IncomingMessage, type ServerResponse } from "node:http";
import { connect } from "node:net";
import { type Duplex, pipeline } from "node:stream";
import { LOGIN_NEEDED } from "./proxy-login";
import { refuse } from "./responses";

export function forwardRequest(target: URL, request: IncomingMessage, response: ServerResponse): void {
  const { "proxy-connection": _, "proxy-authorization": _login, ...headers } = request.headers;
  const outgoing = httpRequest(target, {
    method: request.method,
    headers: { ...headers, host: target.host },
  });
  outgoing.on("response", (answer) => {
    // The parser lets status codes through that a response refuses to be written with.
    const status = answer.statusCode ?? 0;
    if (status < 100) return refuse(response, 502);
    // The browser would take it for ours, and forget the password.
    if (status === LOGIN_NEEDED) return refuse(response, 502);
    pipeline(answer, response.writeHead(status, answer.rawHeaders), () => {});
  });
  outgoing.on("error", () => refuse(response, 502));
  response.on("close", () => outgoing.destroy());
  request.pipe(outgoing);
}

/** Joins the socket to the target; `onOpen` may write to either side first. */
export function tunnel(target: URL, socket: Duplex, onOpen: (remote: Duplex) => void): void {
  const host = target.hostname.replace(/^\[|\]$/g, "");
  const remote = connect({ host, port: Number(target.port || 80) }, () => {
    onOpen(remote);
    socket.pipe(remote).pipe(socket);
  });
  remote.on("error", () => socket.destroy());
  socket.on("close", () => remote.destroy());
}

export function forwardUpgrade(target: URL, request: IncomingMessage, socket: Duplex, head: Buffer): void {
  const headers = Object.entries({ ...request.headers, host: target.host, origin: target.origin });
  const lines = [`GET ${request.url} HTTP/1.1`, ...headers.map(([name, value]) => `${name}: ${value}`)];
  tunnel(target, socket, (remote) => {
    remote.write(`${lines.join("\r\n")}\r\n\r\n`);
    remote.write(head);
  });
}
