/*
 * Dispatches a page's calls and notifications by channel name. Routers chain through `next`, and a
 * channel registered here hides the same one further on. A call has one handler and yields its
 * result; a notification may have many listeners and yields nothing.
 */
import { createEmitter, type Emitter } from "@shared/util/emitter";
import type { Caller, ShellIpc } from "../ipc-types";

export interface Receiver {
  call(channel: string, caller: Caller, args: unknown[]): unknown;
  notify(channel: string, caller: Caller, args: unknown[]): void;
}

export type Router = Receiver & Pick<ShellIpc, "handle" | "on">;

/** Finds the handler of a channel; what it doesn't know goes on to `next`. */
export function createRouter(next?: Receiver): Router {
  const handlers = new Map<string, (caller: Caller, args: unknown[]) => unknown>();
  const listeners = new Map<string, Emitter<[Caller, unknown[]]>>();
  return {
    // A second registration for a channel replaces the first.
    handle: (channel, handler) => void handlers.set(channel, handler),
    on(channel, listener) {
      const emitter = listeners.get(channel) ?? createEmitter<[Caller, unknown[]]>();
      listeners.set(channel, emitter);
      emitter.on(listener);
    },
    call(channel, caller, args) {
      const handler = handlers.get(channel);
      if (handler) return handler(caller, args);
      if (next) return next.call(channel, caller, args);
      // The page connection catches this and sends it back as a failure reply.
      throw new Error(`No handler registered for '${channel}'`);
    },
    notify(channel, caller, args) {
      const emitter = listeners.get(channel);
      if (emitter) emitter.emit(caller, args);
      else next?.notify(channel, caller, args);
    },
  };
}
