import { SOCKET_PATH } from "@shared/shell/page-boot";
import {
  createFrameReader,
  type Frame,
  type HostMessage,
  type PageMessage,
  toFrames,
} from "@shared/shell/wire-frames";
import { createEmitter, type Emitter } from "@shared/util/emitter";
import type { HostLink } from "./bridge";

const CONNECTION_LOST = "The connection to the application was lost";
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
  const socket = new WebSocket(`ws://${location.host}${SOCKET_PATH}`, secret);
  const sendFrame = socket.send.bind(socket);
  const unsent: Iterable<Frame>[] = [];
  const calls = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>();
  const events = new Map<string, Emitter<[unknown]>>();
  let state: "connecting" | "open" | "closed" = "connecting";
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
          sendFrame(frame);
          while (state === "open" && socket.bufferedAmount > MAX_BUFFERED_BYTES) {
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
    if (state === "closed") return;
    unsent.push(toFrames(message));
    if (state === "open") void flush();
  }

  const read = createFrameReader((message) => {
    const [kind, key, value] = message as HostMessage;
    if (kind === "event") return events.get(key)?.emit(value);
    if (kind === "reply") calls.get(key)?.resolve(value);
    else calls.get(key)?.reject(new Error(value));
    calls.delete(key);
  });

  socket.binaryType = "arraybuffer";
  socket.onmessage = ({ data }) => read(typeof data === "string" ? data : new Uint8Array(data));
  socket.onopen = () => {
    state = "open";
    void flush();
  };
  socket.onclose = () => {
    state = "closed";
    for (const call of calls.values()) call.reject(new Error(CONNECTION_LOST));
    calls.clear();
  };

  return {
    invoke: (channel, args) =>
      new Promise((resolve, reject) => {
        if (state === "closed") throw new Error(CONNECTION_LOST);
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
