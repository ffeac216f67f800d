import type { Duplex } from "node:stream";
import { createFrameReader, type PageMessage } from "@shared/shell/wire-frames";
import { createEmitter } from "@shared/util/emitter";
import { errorMessage } from "@shared/util/errors";
import type { WebSocket } from "ws";
import type { Caller, ShellPage } from "../ipc-types";
import { APP_ORIGIN } from "../renderer-origin";
import { warn } from "../warn";
import type { ShellWindow } from "../window-types";
import { createOutbox } from "./outbox";
import type { Receiver } from "./router";

export interface PageConnection extends ShellPage {
  destroy(): void;
}

let lastPageId = 0;

/** A document lives, for the host, exactly as long as its socket. */
export function connectPage(
  socket: WebSocket,
  stream: Duplex,
  window: ShellWindow,
  receiver: Receiver,
): PageConnection {
  const post = createOutbox(socket, stream);
  const destroyed = createEmitter();
  let isDestroyed = false;

  const page: PageConnection = {
    id: ++lastPageId,
    window,
    send: (channel, payload) => post(["event", channel, payload]),
    onDestroyed: destroyed.on,
    destroy() {
      if (isDestroyed) return;
      isDestroyed = true;
      socket.terminate();
      destroyed.emit();
    },
  };
  // Nothing but the top document of the application's origin is given the secret that admits a socket.
  const caller: Caller = { url: `${APP_ORIGIN}/`, isMainFrame: true, page };

  async function answer(id: number, channel: string, args: unknown[]) {
    try {
      post(["reply", id, await receiver.call(channel, caller, args)]);
    } catch (error) {
      post(["failure", id, errorMessage(error)]);
    }
  }

  const read = createFrameReader((value) => {
    const message = value as PageMessage;
    if (message[0] === "call") void answer(message[1], message[2], message[3]);
    else receiver.notify(message[1], caller, message[2]);
  });

  socket.on("message", (data: Buffer, isBinary) => {
    try {
      if (!isDestroyed) read(isBinary ? data : data.toString());
    } catch (error) {
      warn("A message from the page failed", error);
    }
  });
  socket.on("error", (error) => warn("The page's connection failed", error));
  socket.on("close", page.destroy);
  return page;
}
