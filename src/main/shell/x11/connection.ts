/*
 * Opens the process's single link to the X server and turns a callback-style client into promises.
 * The first caller starts the attempt, and the outcome is shared through `connection`; `wrap`
 * builds the helpers that callers get. Their requests all pass through `ask`, which settles with
 * the reply, the error or a timeout, while events bypass it and reach listeners directly.
 */
import type { Unsubscribe } from "@shared/util/emitter";
import type { Display } from "x11";
import type { Rectangle } from "../window-types";

const ANSWER_TIMEOUT_MS = 3000;
const MAX_PROPERTY_LENGTH = 4096;

interface Requests {
  InternAtom(onlyIfExists: boolean, name: string): number;
  GetProperty(remove: 0, window: number, name: number, type: 0, offset: 0, length: number): { data: Buffer };
  ChangeProperty(mode: 0, window: number, name: number, type: number, bits: 32, values: number[]): void;
  ChangeWindowAttributes(window: number, values: { eventMask?: number; backgroundPixel?: number }): void;
  MapWindow(window: number): void;
  UnmapWindow(window: number): void;
  SendEvent(to: number, propagate: 0, mask: number, event: Buffer): void;
  QueryPointer(window: number): { rootX: number; rootY: number };
  GetKeyboardMapping(first: number, count: number): number[][];
  GrabKey(window: number, owner: 0, modifiers: number, key: number, pointerMode: 1, keyboardMode: 1): void;
  /**
   * Takes the key before the modifiers, the other way round from `GrabKey`; both are plain
   * numbers, so type checking would not notice a swap.
   */
  UngrabKey(window: number, key: number, modifiers: number): void;
}

interface XEvent {
  name: string;
  wid: number;
  keycode: number;
  /** The state of modifiers and mouse buttons. */
  buttons: number;
  time: number;
}

/** Calls a method that ends in a callback. A server that has gone never calls it. */
function ask<Reply>(target: object, method: string, ...args: unknown[]): Promise<Reply> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(
      () => reject(new Error(`The X server did not answer ${method}`)),
      ANSWER_TIMEOUT_MS,
    );
    Reflect.get(target, method).call(target, ...args, (error: unknown, reply: Reply) => {
      clearTimeout(timer);
      if (error) reject(error);
      else resolve(reply);
      return true;
    });
  });
}

function wrap(display: Display) {
  const { client } = display;
  const request = <Name extends keyof Requests>(name: Name, ...args: Parameters<Requests[Name]>) =>
    ask<ReturnType<Requests[Name]>>(client, name, ...args);
  const atom = (name: string) => request("InternAtom", false, name);
  return {
    root: display.screen[0]?.root ?? 0,
    keycodes: { first: display.min_keycode, count: display.max_keycode - display.min_keycode + 1 },
    request,
    atom,
    /** A property that is a list of 32-bit values; empty when it is missing or its window has gone. */
    async numbers(window: number, name: string): Promise<number[]> {
      // The length counts 32-bit units, so at most 4096 values (16384 bytes) arrive and a longer
      // list is cut off. The atom is awaited before the catch below applies, so a failed lookup
      // rejects instead of giving an empty list.
      const property = request("GetProperty", 0, window, await atom(name), 0, 0, MAX_PROPERTY_LENGTH);
      const { data } = await property.catch(() => ({ data: Buffer.alloc(0) }));
      return Array.from({ length: data.length / 4 }, (_, index) => data.readUInt32LE(index * 4));
    },
    monitors: async () => ask<Rectangle[]>(await ask<object>(client, "require", "xinerama"), "QueryScreens"),
    onEvent(listener: (event: XEvent) => void): Unsubscribe {
      client.on("event", listener);
      return () => client.off("event", listener);
    },
  };
}

export type XConnection = ReturnType<typeof wrap>;

async function connect(): Promise<XConnection | undefined> {
  if (process.platform !== "linux" || !process.env.DISPLAY) return undefined;
  const { default: x11 } = await import("x11");
  return new Promise((resolve) => {
    // A promise settles once, so a server that answers after this limit is ignored; unref keeps
    // the timer from holding the process open.
    setTimeout(resolve, ANSWER_TIMEOUT_MS, undefined).unref();
    const client = x11.createClient((error, display) => resolve(error ? undefined : wrap(display)));
    // Stays attached after connecting: an "error" event without a listener would throw, and by
    // then this resolve changes nothing.
    client.on("error", () => resolve(undefined));
  });
}

let connection: Promise<XConnection | undefined> | undefined;

/** The process's one connection to the X server; undefined where there is none. */
export function connectX11(): Promise<XConnection | undefined> {
  // Keeps the promise rather than its result, so callers arriving during the attempt share it. A
  // failed attempt is kept too, as undefined, and not repeated.
  connection ??= connect().catch(() => undefined);
  return connection;
}
