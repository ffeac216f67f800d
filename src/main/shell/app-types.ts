import type { Subscribe } from "@shared/util/emitter";

/** A step that a listener may hold back. */
export interface Vetoable {
  preventDefault(): void;
}

export interface QuitRequest extends Vetoable {
  /** It came from the system or a terminal, where nobody may be left to answer a question. */
  bySignal: boolean;
}

export type WellKnownFolder =
  "home" | "appData" | "userData" | "temp" | "desktop" | "documents" | "downloads";

export interface ShellApp {
  readonly version: string;
  readonly isPackaged: boolean;
  /** Before `start` the name keys secure storage; afterwards it names window, tray and notifications. */
  setName(name: string): void;
  getPath(folder: WellKnownFolder): string;
  setUserDataPath(path: string): void;
  /** BCP 47 tags, most preferred first. */
  getPreferredLanguages(): string[];
  getVersions(): { shell: string; browser: string | undefined; node: string };

  /** True for the one process that may use the data folder; the holder hears of every other. */
  requestInstanceLock(): Promise<boolean>;
  /** A switch for the page's engine; only before `start`. */
  appendSwitch(name: string, value?: string): void;
  /** Resolves when windows can be created. */
  start(): Promise<void>;

  /** Before-quit, then all windows close, then will-quit, then the process ends. Each stage can be held. */
  quit(): void;
  /** Ends the process without asking anybody. */
  exit(code: number): void;

  onSecondInstance: Subscribe;
  onActivate: Subscribe;
  onAllWindowsClosed: Subscribe;
  onBeforeQuit: Subscribe<[QuitRequest]>;
  onWillQuit: Subscribe<[Vetoable]>;
}
