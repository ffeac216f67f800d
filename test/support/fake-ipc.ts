/*
 * Joins pages to the host's handlers inside one process. One map holds the handlers by channel and
 * one emitter carries the broadcasts; each page gets the real bridge over a transport built on
 * `deliver`. A call goes out as one copy and its result or error message comes back as another, so
 * a reply takes at least two turns.
 */
import type { Caller, ShellIpc } from "@main/shell/ipc-types";
import { APP_ORIGIN } from "@main/shell/renderer-origin";
import type { ShellWindow } from "@main/shell/window-types";
import { createBridge } from "@preload/bridge";
import { BRIDGE_LAYOUT } from "@shared/bridge/bridge-layout";
import { createEmitter } from "@shared/util/emitter";
import { errorMessage } from "@shared/util/errors";

type Handler = (caller: Caller, args: unknown[]) => unknown;

/** Like the real transport: values are copied, and everything arrives on a later turn, in order. */
function deliver<Value>(value: Value, receive: (copy: Value) => void): void {
  // Copied now and not on arrival, so later changes by the sender stay unseen. A value that can't
  // be cloned, such as a function, throws here.
  const copy = structuredClone(value);
  setImmediate(() => receive(copy));
}

export function createFakeIpc() {
  const handlers = new Map<string, Handler>();
  const broadcasts = createEmitter<[channel: string, payload: unknown]>();
  let pageCount = 0;

  const ipc: ShellIpc = {
    handle: (channel, handler) => void handlers.set(channel, handler),
    on: (channel, listener) => void handlers.set(channel, listener),
    broadcast: broadcasts.emit,
  };

  /** A page with the real bridge object. `sender` lets a test call as somebody else. */
  function openPage(window: ShellWindow, sender: Partial<Caller> = {}) {
    const inbox = createEmitter<[channel: string, payload: unknown]>();
    const destroyed = createEmitter();
    const send = (channel: string, payload?: unknown) =>
      deliver(payload, (copy) => inbox.emit(channel, copy));
    // Closing the page runs what `on` returned, which ends its share in the broadcasts.
    destroyed.on(broadcasts.on(send));
    const page = { id: ++pageCount, window, send, onDestroyed: destroyed.on };
    const caller: Caller = { url: `${APP_ORIGIN}/`, isMainFrame: true, page, ...sender };

    const invoke = (channel: string, args: unknown[]) =>
      new Promise((resolve, reject) =>
        deliver(args, async (copy) => {
          try {
            // The `try` also covers a channel without a handler and a result that can't be cloned;
            // both reject the call.
            deliver(await handlers.get(channel)!(caller, copy), resolve);
          } catch (error) {
            deliver(errorMessage(error), (message) => reject(new Error(message)));
          }
        }),
      );
    const bridge = createBridge(
      BRIDGE_LAYOUT,
      {
        invoke,
        // Unlike `invoke`, a send to a channel without a handler is dropped silently.
        send: (channel, args) => deliver(args, (copy) => handlers.get(channel)?.(caller, copy)),
        subscribe: (wanted, listener) =>
          inbox.on((channel, payload) => channel === wanted && listener(payload)),
      },
      { platform: process.platform, getPathForFile: () => "" },
    );
    return { bridge, invoke, close: destroyed.emit };
  }

  return { ipc, openPage };
}
