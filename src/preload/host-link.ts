import { LineMemory } from "@shared/shell/line-memory";
import { SOCKET_PATH, type SocketStart } from "@shared/shell/page-boot";
import {
  createFrameReader,
  type Frame,
  type HostMessage,
  type PageMessage,
  toFrames,
} from "@shared/shell/wire-frames";
import { createEmitter, type Emitter } from "@shared/util/emitter";
import type { HostLink } from "./bridge";

/** Page code may put another in its place, which would be told the secret. */
const BrowserSocket = WebSocket;
const RECONNECT_MS = 100;
/** Then the page may draw a frame before the rest of a huge message leaves. */
const LONGEST_TURN_MS = 8;
/** A socket keeps all that it is given, and freeing a hundred megabytes at once costs several frames. */
const MAX_BUFFERED_BYTES = 4 * 1024 * 1024;
const DRAIN_MS = 4;

/** After input and frames that are due. A timer would add some milliseconds each time. */
const nextTurn = () =>
  new Promise<void>((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(null);
  });

export function connectToHost(secret: string): HostLink {
  const documentId = crypto.randomUUID();
  const memory = new LineMemory((count) => post(["received", count]));
  const unsent: Iterable<Frame>[] = [];
  const calls = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>();
  const events = new Map<string, Emitter<[unknown]>>();
  let socket: WebSocket | undefined;
  let onOpen = () => {};
  let isSending = false;
  let lastId = 0;

  /** Small messages leave at once. What is posted behind a huge one waits for its end. */
  async function flush() {
    if (isSending) return;
    isSending = true;
    let turnStart = performance.now();
    try {
      for (let frames = unsent.shift(); frames; frames = unsent.shift()) {
        for (const frame of frames) {
          if (!socket) await new Promise<void>((resolve) => (onOpen = resolve));
          memory.unconfirmed.push(frame);
          socket?.send(frame);
          while (socket && socket.bufferedAmount > MAX_BUFFERED_BYTES) {
            await new Promise((resolve) => setTimeout(resolve, DRAIN_MS));
          }
          if (performance.now() - turnStart < LONGEST_TURN_MS) continue;
          await nextTurn();
          turnStart = performance.now();
        }
      }
    } finally {
      isSending = false;
    }
  }

  function post(message: PageMessage) {
    unsent.push(toFrames(message));
    void flush();
  }

  const read = createFrameReader((message) => {
    const fromHost = message as HostMessage;
    if (fromHost[0] === "received") return memory.forget(fromHost[1]);
    const [kind, key, value] = fromHost;
    if (kind === "event") return events.get(key)?.emit(value);
    if (kind === "reply") calls.get(key)?.resolve(value);
    else calls.get(key)?.reject(new Error(value));
    calls.delete(key);
  });

  /** The browser may lose every socket while page and host live on; then the next one takes over. */
  function connect() {
    const start: SocketStart = { documentId, position: memory.position };
    const next = new BrowserSocket(
      `ws://${location.host}${SOCKET_PATH}?${encodeURIComponent(JSON.stringify(start))}`,
      secret,
    );
    next.binaryType = "arraybuffer";
    next.onmessage = ({ data }) => {
      if (memory.isNew()) read(typeof data === "string" ? data : new Uint8Array(data));
    };
    next.onopen = () => {
      for (const frame of memory.unconfirmed) next.send(frame);
      socket = next;
      onOpen();
    };
    next.onclose = () => {
      socket = undefined;
      setTimeout(connect, RECONNECT_MS);
    };
  }
  connect();

  return {
    invoke: (channel, args) =>
      new Promise((resolve, reject) => {
        const id = ++lastId;
        post(["call", id, channel, args]);
        calls.set(id, { resolve, reject });
      }),
    send: (channel, args) => post(["message", channel, args]),
    subscribe(channel, listener) {
      const emitter = events.get(channel) ?? createEmitter<[unknown]>();
      events.set(channel, emitter);
      return emitter.on((payload) => {
        try {
          listener(payload);
        } catch (error) {
          // One failing listener must not keep the event from the others.
          reportError(error);
        }
      });
    },
  };
}
