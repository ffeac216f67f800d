import type { Subscribe } from "@shared/util/emitter";
import type { ShellWindow } from "./window-types";

/** One loaded document. A reload ends it and begins another. */
export interface ShellPage {
  readonly id: number;
  readonly window: ShellWindow;
  send(channel: string, payload?: unknown): void;
  onDestroyed: Subscribe;
}

/** Who is calling, as the shell knows it from the connection; never taken from the message. */
export interface Caller {
  url: string | undefined;
  isMainFrame: boolean;
  page: ShellPage;
}

/** Untyped transport. Replies and events to one page share one queue and never overtake each other. */
export interface ShellIpc {
  handle(channel: string, handler: (caller: Caller, args: unknown[]) => unknown): void;
  on(channel: string, listener: (caller: Caller, args: unknown[]) => void): void;
  broadcast(channel: string, payload?: unknown): void;
}
