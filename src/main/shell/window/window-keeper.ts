/*
 * Owns the application's one window and the browser stage that may be started ahead of it.
 * `warmUp` begins a spare stage, the next window takes it or opens its own, and `closeAll` closes
 * a spare that no window took. Menus and scheme handlers are held here rather than in the window,
 * so they can be set before there is one and outlast it.
 */
import { join } from "node:path";
import { createEmitter } from "@shared/util/emitter";
import { openStage, type Stage } from "../browser/stage";
import type { Switch } from "../browser/switches";
import { hasDisplay } from "../display";
import { runMenuKey } from "../menu/menu-keys";
import { APP_ORIGIN } from "../renderer-origin";
import type { SchemeHandlers } from "../server/scheme-site";
import type { Router } from "../transport/router";
import type { Menu, ShellWindows, WindowOptions } from "../window-types";
import { connectX11 } from "../x11/connection";
import { AppWindow } from "./app-window";
import { toggleDevTools } from "./dev-tools";
import type { DownloadOptions } from "./downloads";
import { readOpeningBounds } from "./placement";

const PROFILE_FOLDER = "browser-profile";
const PICTURE_FILE = "window.png";

interface KeeperOptions {
  router: Router;
  switches: Switch[];
  dataDir(): string;
  downloads: DownloadOptions;
  quit(): void;
}

/** Keeps the window: a browser profile serves one process, so there is at most one at a time. */
export class WindowKeeper implements ShellWindows {
  /**
   * Has to stand above `onFailure`, because field initialisers run in order and that one reads it.
   */
  private readonly failed = createEmitter<[Error]>();
  private readonly allClosed = createEmitter();
  readonly onFailure = this.failed.on;
  readonly onAllClosed = this.allClosed.on;

  private readonly schemes: SchemeHandlers = new Map();
  private menus: Menu[] = [];
  private spareStage: Promise<Stage> | undefined;
  private window: AppWindow | undefined;
  browserVersion: string | undefined;

  constructor(private readonly options: KeeperOptions) {}

  get current(): AppWindow | undefined {
    // A destroyed window stays in the field but counts as none, which lets `create` make the next
    // one.
    return this.window?.isDestroyed() ? undefined : this.window;
  }

  /** Starts the browser ahead of its window, so that it and the host get ready side by side. */
  async warmUp(): Promise<void> {
    // Stored before anything is awaited, so a window created meanwhile takes this stage instead of
    // starting a second browser on the same profile.
    this.spareStage = this.openStage();
    // A failure belongs to the window that takes this stage.
    await this.spareStage.catch(() => {});
    void connectX11();
  }

  create(options: WindowOptions): AppWindow {
    if (this.current) throw new Error("The application already has a window");
    // Set only without a display. The path then also makes the page script report changes.
    const picturePath = hasDisplay() ? undefined : join(this.options.dataDir(), PICTURE_FILE);
    const window: AppWindow = new AppWindow(options, {
      openStage: () => this.takeStage(),
      profileDir: this.profileDir,
      picturePath,
      router: this.options.router,
      schemes: this.schemes,
      downloads: this.options.downloads,
      // `window` is still unassigned while the constructor runs, so this may be called only after
      // it has returned.
      onKey: (chord) => this.runMenuKey(window, chord),
      onFailure: this.failed.emit,
    });
    this.window = window;
    // After the listeners that the window's owner is about to add.
    window.onClosed(() => queueMicrotask(this.allClosed.emit));
    window.act(async ({ browser }) => {
      if (picturePath)
        console.log(`No display found: running without a window. Its picture is kept in ${picturePath}`);
      // Keeps what follows the last slash: "Name/1.2.3" gives "1.2.3".
      this.browserVersion = (await browser.session.send("Browser.getVersion")).product.split("/").at(-1);
    });
    return window;
  }

  getFocused(): AppWindow | null {
    return this.current?.isFocused() ? this.current : null;
  }

  setMenu(menus: Menu[]): void {
    this.menus = menus;
  }

  serveScheme(scheme: string, answer: (url: string) => Promise<Response>): void {
    this.schemes.set(scheme, answer);
  }

  /** False when the window refused. */
  async closeAll(): Promise<boolean> {
    // A spare that failed to start counts as none, so it can't keep the application from closing.
    const spare = await this.spareStage?.catch(() => undefined);
    await spare?.close();
    this.spareStage = undefined;
    // Only a missing window falls back to true; a refusal is false, which `??` lets through.
    return (await this.current?.requestClose()) ?? true;
  }

  private get profileDir(): string {
    return join(this.options.dataDir(), PROFILE_FOLDER);
  }

  private takeStage(): Promise<Stage> {
    const stage = this.spareStage ?? this.openStage();
    // Cleared as it is handed over, so no second window gets this stage and `closeAll` doesn't
    // close it under its window.
    this.spareStage = undefined;
    return stage;
  }

  private async openStage(): Promise<Stage> {
    const { profileDir } = this;
    const bounds = await readOpeningBounds(profileDir);
    return openStage({ profileDir, bounds, url: `${APP_ORIGIN}/`, switches: this.options.switches });
  }

  private runMenuKey(window: AppWindow, chord: string): void {
    // This calls the imported function, not the method itself. The menus are read at each key
    // press, so a later `setMenu` counts at once.
    runMenuKey(this.menus, chord, {
      quit: this.options.quit,
      close: () => window.close(),
      toggleDevTools: () => window.act(toggleDevTools),
      toggleFullScreen: () => window.act((_tab, frame) => frame.toggle("fullscreen")),
      zoom: () => window.act((_tab, frame) => frame.toggle("maximized")),
      minimize: () => window.act((_tab, frame) => frame.minimize()),
    });
  }
}
