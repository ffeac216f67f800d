/*
 * Keeps one window alive across browser processes. `live()` opens a browser, loads the page and
 * waits for the browser's end; after a crash it goes round again, until the window closes. Calls
 * from outside mostly become actions in a serial queue whose first job is the opening itself, so
 * they wait for it. The page connects through `admitPage`, and its messages meet this window's own
 * channels before the environment's router. Closing asks the listeners, lets the page leave and
 * ends the browser, upon which `live()` finishes and `onClosed` fires.
 */
import { SHELL_CHANNELS } from "@shared/shell/page-boot";
import { createEmitter } from "@shared/util/emitter";
import { errorMessage } from "@shared/util/errors";
import { createSerialQueue } from "@shared/util/serial-queue";
import type { Vetoable } from "../app-types";
import type { BrowserEnd } from "../browser/browser-process";
import { TargetGoneError } from "../browser/protocol";
import type { Stage } from "../browser/stage";
import type { Tab } from "../browser/tab";
import { isVetoed } from "../lifecycle/veto";
import { createPreviews, type Previews } from "../previews/previews";
import { connectPage, type PageConnection } from "../transport/page-connection";
import type { OnSocket } from "../transport/page-door";
import { createRouter, type Router } from "../transport/router";
import { warn } from "../warn";
import type { ShellWindow, WindowOptions } from "../window-types";
import { paintBackground, paintBeforePage } from "./background";
import { createCrashLimit } from "./crash-recovery";
import { openDevTools } from "./dev-tools";
import { readFilePaths } from "./file-paths";
import { leavePage } from "./leave-page";
import { savePicture } from "./picture";
import { findWorkArea, keepOpeningBounds } from "./placement";
import type { WindowEnvironment } from "./window-environment";
import { WindowFrame } from "./window-frame";

/** One page, in one browser process after another should they crash. */
export class AppWindow implements ShellWindow {
  private readonly closeRequested = createEmitter<[Vetoable]>();
  private readonly closed = createEmitter();
  private readonly focused = createEmitter();
  private readonly pageReset = createEmitter();
  private readonly openRequested = createEmitter<[string]>();
  readonly onCloseRequested = this.closeRequested.on;
  readonly onClosed = this.closed.on;
  readonly onFocus = this.focused.on;
  readonly onPageReset = this.pageReset.on;
  readonly onOpenRequested = this.openRequested.on;

  private readonly inTurn = createSerialQueue();
  private readonly previews: Previews;
  private readonly router: Router;
  private readonly ended: Promise<void>;
  private stage: Promise<Stage>;
  /**
   * Set as the last step of placing and cleared when the browser ends, so between two browsers
   * there is nothing to act on.
   */
  private standing: { tab: Tab; frame: WindowFrame } | undefined;
  private page: PageConnection | undefined;
  /**
   * Moves only forward. "closing" already stops the restart after a crash, while `isDestroyed`
   * waits for "closed".
   */
  private life: "open" | "closing" | "closed" = "open";
  private hasFocus = false;
  private isOnScreen = true;
  private hidden = false;

  constructor(
    private readonly options: WindowOptions,
    private readonly environment: WindowEnvironment,
  ) {
    // Must precede the next line, which reads `this.previews` while it registers the channels.
    this.previews = createPreviews(options);
    this.router = this.answerInjectedScript(createRouter(environment.router));
    this.stage = environment.openStage();
    // Runs up to its first await at once, which puts the opening into the queue before a caller
    // can add an action. It needs `stage` to be set.
    this.ended = this.live();
  }

  get nativeId(): number | undefined {
    return this.standing?.frame.nativeId;
  }

  get hasPage(): boolean {
    return this.page !== undefined;
  }

  isFocused = () => this.hasFocus;
  isVisible = () => this.isOnScreen && !this.isDestroyed();
  isHidden = () => this.hidden;
  isDestroyed = () => this.life === "closed";

  show(): void {
    this.isOnScreen = true;
    this.hidden = false;
    this.act((_tab, frame) => frame.show());
  }

  hide(): void {
    this.isOnScreen = this.hasFocus = false;
    this.hidden = true;
    this.act((_tab, frame) => frame.hide());
  }

  close(): void {
    void this.requestClose();
  }

  /** False when a listener kept the window; otherwise resolves once it has gone. */
  async requestClose(): Promise<boolean> {
    // A second request while closing asks nobody again and just waits for the same end.
    if (this.life === "open") {
      if (isVetoed(this.closeRequested.emit)) return false;
      this.life = "closing";
      if (this.standing) await leavePage(this.standing.tab.session);
      await this.endBrowser();
    }
    await this.ended;
    return true;
  }

  reload({ ignoreCache = false } = {}): void {
    this.act(({ session }) => session.post("Page.reload", { ignoreCache }));
  }

  openDevTools(): void {
    this.act(openDevTools);
  }

  setBackgroundColor(color: string): void {
    // Not waited for: a page that is showing a question of its own would hold up every later action.
    this.act((tab) => void paintBackground(tab, color).catch(() => {}));
  }

  /**
   * Dropped when no page is connected; nothing is kept for a later document.
   */
  send(channel: string, payload?: unknown): void {
    this.page?.send(channel, payload);
  }

  /** Actions are done in the order they were asked for, and not before the window stands. */
  act(action: (tab: Tab, frame: WindowFrame) => unknown): void {
    // `standing` is read when the action's turn comes, not when it is asked for, so an action left
    // over from a crashed browser is skipped or meets the new one. Failures are reported only
    // while the window is open, since closing makes them expected.
    this.inTurn(() => this.standing && action(this.standing.tab, this.standing.frame)).catch((error) => {
      if (this.life === "open") warn("The window did not do what it was asked", error);
    });
  }

  private async open(): Promise<void> {
    const stage = await this.stage;
    void paintBeforePage(stage, this.options.backgroundColor);
    // It brings the whole channel table with it, which the browser's start need not wait for.
    const { loadPage } = await import("./load-page");
    await loadPage(stage, {
      options: this.options,
      environment: this.environment,
      previews: this.previews,
      onSocket: this.admitPage,
      // The same path as `close()`, so listeners can veto this request too.
      onCloseRequested: () => this.close(),
      place: (tab) => this.place(tab),
    });
  }

  private async place(tab: Tab): Promise<void> {
    const frame = new WindowFrame(tab);
    const placement = this.options.place(await findWorkArea(tab));
    await frame.place(placement);
    // `hidden` outlives the browser: a window hidden before a crash, or while it was opening,
    // comes up hidden.
    if (this.hidden) await frame.hide();
    this.standing = { tab, frame };
    keepOpeningBounds(this.environment.profileDir, placement.bounds).catch(() => {});
  }

  private async live(): Promise<void> {
    const countCrash = createCrashLimit();
    try {
      // A failure of this first start goes to the catch below and is reported. Later starts turn
      // theirs into another crash, which `countCrash` gets to see.
      let end = await this.liveInBrowser();
      while (end.isCrash && this.life === "open") {
        await countCrash(end);
        this.stage = this.environment.openStage();
        end = await this.liveInBrowser().catch(this.endFailedBrowser);
      }
    } catch (error) {
      await this.endBrowser();
      // A window that was closed while it opened has not failed.
      if (this.life === "open") {
        // On this path `onClosed` doesn't fire; the environment hears of the failure instead.
        this.life = "closed";
        return this.environment.onFailure(new Error(errorMessage(error)));
      }
    }
    this.life = "closed";
    this.closed.emit();
  }

  private async liveInBrowser(): Promise<BrowserEnd> {
    try {
      await this.inTurn(() => this.open()).catch((error) => {
        // Whether it was closed or crashed while it opened is known when it has ended.
        if (!(error instanceof TargetGoneError)) throw error;
      });
      // Awaited outside the queue, or no action could run while the browser lives.
      return await (await this.stage).ended;
    } finally {
      // Runs however the browser ended. Destroying the page also detaches the previews and fires
      // `onPageReset`.
      this.standing = undefined;
      this.page?.destroy();
    }
  }

  /** Agents may be at work by now, so after a crash a browser that doesn't start is only one more that crashed. */
  private readonly endFailedBrowser = async (error: unknown): Promise<BrowserEnd> => {
    await this.endBrowser();
    return { isCrash: true, status: "not started", detail: errorMessage(error) };
  };

  private endBrowser(): Promise<void> {
    // A stage that never opened has nothing to close, so its error is swallowed here; `open()`
    // meets the same one.
    return this.stage.then(
      (stage) => stage.close(),
      () => {},
    );
  }

  /** The reset is told by the socket's end, so it comes after all that the old page said and before the new one speaks. */
  private readonly admitPage: OnSocket = (socket, stream, { documentId, position }) => {
    // Destroying runs the listener set in `beginPage`, which clears `this.page`, so the next line
    // begins a new one. The same document coming back keeps its connection, with the queue of
    // messages not yet sent.
    if (this.page?.documentId !== documentId) this.page?.destroy();
    this.page ??= this.beginPage(documentId);
    this.page.useSocket(socket, stream, position);
  };

  private beginPage(documentId: string): PageConnection {
    const page = connectPage(documentId, this, this.router);
    page.onDestroyed(() => {
      // Cleared before the reset is told, so a listener that sends at once doesn't reach the old
      // page.
      this.page = undefined;
      this.hasFocus = false;
      this.previews.detachAll();
      this.pageReset.emit();
    });
    this.act((_tab, frame) => frame.findNative());
    return page;
  }

  private noteFocus(hasFocus: boolean, isOnScreen: boolean): void {
    // Compared before the field is overwritten: reports of true, true, false, true fire `onFocus`
    // twice, at the first and the last.
    const hasGained = hasFocus && !this.hasFocus;
    this.hasFocus = hasFocus;
    this.isOnScreen = isOnScreen;
    if (hasGained) this.focused.emit();
  }

  private answerInjectedScript(router: Router): Router {
    const { previews, environment } = this;
    const { picturePath } = environment;
    // A key press proves focus, so that is noted before the key is passed on.
    router.on(SHELL_CHANNELS.key, (_, [chord]) => {
      this.noteFocus(true, true);
      environment.onKey(String(chord));
    });
    // The arguments come unchecked from the page; whatever isn't exactly `true` counts as false.
    router.on(SHELL_CHANNELS.focus, (_, [focus, visible]) =>
      this.noteFocus(focus === true, visible === true),
    );
    router.on(SHELL_CHANNELS.resized, () => this.act((_tab, frame) => frame.keepMinimumSize()));
    // Goes around the queue and ignores failure, so saving a picture never delays an action.
    router.on(SHELL_CHANNELS.changed, () => {
      if (picturePath && this.standing) savePicture(this.standing.tab, picturePath).catch(() => {});
    });
    router.on(SHELL_CHANNELS.openWindow, (_, [url]) => this.openRequested.emit(String(url)));
    router.handle(SHELL_CHANNELS.filePaths, (_, [handle]) =>
      this.standing ? readFilePaths(this.standing.tab.session, String(handle)) : [],
    );
    router.handle(SHELL_CHANNELS.attachPreview, (_, [partition, src]) =>
      previews.attach(String(partition), String(src)),
    );
    router.on(SHELL_CHANNELS.detachPreview, (_, [token]) => previews.detach(String(token)));
    return router;
  }
}
