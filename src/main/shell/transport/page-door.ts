import { randomUUID, timingSafeEqual } from "node:crypto";
import type { IncomingMessage } from "node:http";
import type { Duplex } from "node:stream";
import type { SocketStart } from "@shared/shell/page-boot";
import type { WebSocket } from "ws";
import { APP_ORIGIN } from "../renderer-origin";
import { refuseSocket } from "../server/responses";

/** Only a message's JSON can be this large; its long texts and bytes come in pieces. */
const MAX_FRAME_BYTES = 500 * 1024 * 1024;

export type OnSocket = (socket: WebSocket, stream: Duplex, start: SocketStart) => void;

/** Any local program can reach the port: a socket is admitted only with the injected script's secret. */
export async function openPageDoor(onSocket: OnSocket) {
  // Loaded here, while the browser starts, instead of before it.
  const { WebSocketServer } = await import("ws");
  const server = new WebSocketServer({
    noServer: true,
    perMessageDeflate: false,
    maxPayload: MAX_FRAME_BYTES,
  });
  const secret = randomUUID();

  function isAdmitted({ headers }: IncomingMessage) {
    const offered = Buffer.from(headers["sec-websocket-protocol"] ?? "");
    return (
      headers.origin === APP_ORIGIN &&
      offered.length === secret.length &&
      timingSafeEqual(offered, Buffer.from(secret))
    );
  }

  return {
    secret,
    acceptSocket(request: IncomingMessage, stream: Duplex, head: Buffer) {
      if (!isAdmitted(request)) return refuseSocket(stream);
      const [, start = ""] = request.url?.split("?") ?? [];
      server.handleUpgrade(request, stream, head, (socket) =>
        onSocket(socket, stream, JSON.parse(decodeURIComponent(start))),
      );
    },
  };
}
