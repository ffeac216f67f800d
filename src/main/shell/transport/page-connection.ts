import type { Duplex } from "node:stream";
import { LineMemory, type LinePosition } from "@shared/shell/line-memory";
import { createFrameReader, type HostMessage, type PageMessage } from "@shared/shell/wire-frames";
import { createEmitter } from "@shared/util/emitter";
import { errorMessage } from "@shared/util/errors";
import type { WebSocket } from "ws";
import type { Caller, ShellPage } from "../ipc-types";
import { APP_ORIGIN } from "../renderer-origin";
import { warn } from "../warn";
import type { ShellWindow } from "../window-types";
import { Outbox } from "./outbox";
import type { Receiver } from "./router";

export interface PageConnection extends ShellPage {
  readonly documentId: string;
  /** The document's first socket, or the next one after the browser lost the last. */
  useSocket(socket: WebSocket, stream: Duplex, position: LinePosition): void;
  destroy(): void;
}

/** Without the farewell that comes from a document that is left or has crashed. */
const CLOSED_ABNORMALLY = 1006;

let lastPageId = 0;

/** A document lives, for the host, until it takes its leave, another takes its place or the browser ends. */
export function connectPage(documentId: string, window: ShellWindow, receiver: Receiver): PageConnection {
  const memory = new LineMemory((count) => post(["received", count]));
  const outbox = new Outbox(memory);
  const destroyed = createEmitter();
  let isDestroyed = false;
  let current: WebSocket | undefined;

  function post(message: HostMessage) {
    if (!isDestroyed) outbox.post(message);
  }

  const page: PageConnection = {
    id: ++lastPageId,
    documentId,
    window,
    send: (channel, payload) => post(["event", channel, payload]),
    onDestroyed: destroyed.on,
    useSocket(socket, stream, position) {
      current?.terminate();
      current = socket;
      memory.goOnFrom(position);
      socket.on("message", (data: Buffer, isBinary) => {
        if (socket === current && memory.isNew()) receive(isBinary ? data : data.toString());
      });
      socket.on("error", (error) => warn("The page's connection failed", error));
      socket.on("close", (code) => {
        if (socket === current && code !== CLOSED_ABNORMALLY) page.destroy();
      });
      outbox.useSocket(socket, stream);
    },
    destroy() {
      if (isDestroyed) return;
      isDestroyed = true;
      current?.terminate();
      current = undefined;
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
    else if (message[0] === "message") receiver.notify(message[1], caller, message[2]);
    else memory.forget(message[1]);
  });

  function receive(frame: string | Buffer) {
    try {
      read(frame);
    } catch (error) {
      warn("A message from the page failed", error);
    }
  }

  return page;
}
