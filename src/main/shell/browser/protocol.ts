/** A client for the browser's DevTools protocol over its pipe: JSON messages, each ended by a zero byte. */
import type { Readable, Writable } from "node:stream";
import { createEmitter, type Emitter, type Unsubscribe } from "@shared/util/emitter";
import type { ProtocolMapping } from "devtools-protocol/types/protocol-mapping";

/**
 * Numbers each command, writes it to the pipe and keeps a promise waiting under that number until
 * the answer with the same id arrives. A message without an id is an event, handed to the
 * listeners for its session and name. Sessions only add their session id: the counter, the waiting
 * calls and the listeners are shared by all that come from one connection. A detached target or a
 * closed pipe rejects the calls that can no longer be answered.
 */
type Commands = ProtocolMapping.Commands;
type Events = ProtocolMapping.Events;

/** The browser itself, or one of its pages, frames or workers. */
export interface Session {
  send<Method extends keyof Commands>(
    method: Method,
    ...params: Commands[Method]["paramsType"]
  ): Promise<Commands[Method]["returnType"]>;
  /** For commands that can only fail because their target has gone. */
  post<Method extends keyof Commands>(method: Method, ...params: Commands[Method]["paramsType"]): void;
  on<Name extends keyof Events>(name: Name, listener: (...params: Events[Name]) => void): Unsubscribe;
  child(sessionId: string): Session;
}

/** The browser, or the target that was asked, went away before it answered. */
export class TargetGoneError extends Error {}

interface Incoming {
  id?: number;
  result?: unknown;
  error?: { message: string };
  method?: string;
  params?: { sessionId?: string };
  sessionId?: string;
}

interface Call {
  method: string;
  sessionId: string | undefined;
  resolve(result: unknown): void;
  reject(error: Error): void;
}

function readMessages(input: Readable, onMessage: (message: Incoming) => void) {
  // The unfinished end of the last chunk. If a chunk holds one whole message and half of the next,
  // the first is parsed and the half is put in front of the following chunk. A chunk that ends
  // with the zero byte leaves an empty rest.
  let rest = "";
  input.setEncoding("utf8").on("data", (chunk: string) => {
    const texts = chunk.split("\0");
    texts[0] = rest + texts[0];
    rest = texts.pop() ?? "";
    for (const text of texts) onMessage(JSON.parse(text));
  });
}

export function connectProtocol(output: Writable, input: Readable): Session {
  const calls = new Map<number, Call>();
  const listeners = new Map<string | undefined, Map<string, Emitter<[unknown]>>>();
  let lastId = 0;

  function abandon(isLost: (call: Call) => boolean) {
    for (const [id, call] of calls) {
      if (!isLost(call)) continue;
      calls.delete(id);
      call.reject(new TargetGoneError(`${call.method}: the browser did not answer`));
    }
  }

  readMessages(input, ({ id, result, error, method, params, sessionId }) => {
    // The event names the lost session in its params. It has no id, so it still goes on to the
    // listeners below.
    if (method === "Target.detachedFromTarget" && params?.sessionId) {
      listeners.delete(params.sessionId);
      abandon((call) => call.sessionId === params.sessionId);
    }
    if (id === undefined)
      return listeners
        .get(sessionId)
        ?.get(method ?? "")
        ?.emit(params);
    // An answer to a call that was already abandoned finds nothing here and is dropped.
    const call = calls.get(id);
    calls.delete(id);
    if (error) call?.reject(new Error(`${call.method}: ${error.message}`));
    else call?.resolve(result);
  });
  input.on("close", () => abandon(() => true));
  // Destroying the input brings its close event, so a failed write rejects the waiting calls too.
  for (const stream of [input, output]) stream.on("error", () => input.destroy());

  function session(sessionId?: string): Session {
    const send = (method: string, params?: unknown) =>
      new Promise<unknown>((resolve, reject) => {
        // Registered before the check, so that on a destroyed pipe this call is rejected with the
        // rest; the close event may have passed already.
        calls.set(++lastId, { method, sessionId, resolve, reject });
        if (input.destroyed) abandon(() => true);
        else output.write(`${JSON.stringify({ id: lastId, method, params, sessionId })}\0`);
      });

    function on(name: string, listener: (params: unknown) => void) {
      const emitters = listeners.get(sessionId) ?? new Map<string, Emitter<[unknown]>>();
      const emitter = emitters.get(name) ?? createEmitter<[unknown]>();
      listeners.set(sessionId, emitters.set(name, emitter));
      return emitter.on(listener);
    }

    const post = (method: string, params?: unknown) => void send(method, params).catch(() => {});
    return { send, post, on, child: session } as Session;
  }

  return session();
}
