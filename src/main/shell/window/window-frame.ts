import type { Protocol } from "devtools-protocol";
import type { Tab } from "../browser/tab";
import type { WindowPlacement } from "../window-types";
import { findXWindow, type XWindow } from "../x11/x-window";

type Bounds = Protocol.Browser.Bounds;

/** The window as the desktop sees it: place, size and state. */
export class WindowFrame {
  private placement: WindowPlacement | undefined;
  private xWindow: XWindow | undefined;
  private lastTooSmall: string | undefined;

  constructor(private readonly tab: Tab) {}

  get nativeId(): number | undefined {
    return this.xWindow?.id;
  }

  /** The window manager knows of a window only a moment after it opened. */
  async findNative(): Promise<XWindow | undefined> {
    this.xWindow ??= await findXWindow(this.tab.browser.pid);
    return this.xWindow;
  }

  async place(placement: WindowPlacement): Promise<void> {
    this.placement = placement;
    const { x: left, y: top, width, height } = placement.bounds;
    await this.change(({ windowState }) => windowState === "normal" && { left, top, width, height });
  }

  /** A browser window has no minimum size to set, so a resize below it is undone afterwards. */
  async keepMinimumSize(): Promise<void> {
    const { minWidth = 0, minHeight = 0 } = this.placement ?? {};
    await this.change(({ windowState, width = 0, height = 0 }) => {
      const size = `${width}x${height}`;
      // The same size again is a tiling window manager insisting on it.
      if (
        windowState !== "normal" ||
        (width >= minWidth && height >= minHeight) ||
        size === this.lastTooSmall
      ) {
        return false;
      }
      this.lastTooSmall = size;
      return { width: Math.max(width, minWidth), height: Math.max(height, minHeight) };
    });
  }

  async show(): Promise<void> {
    const native = await this.findNative();
    if (native) await native.show();
    else await this.change(({ windowState }) => windowState === "minimized" && { windowState: "normal" });
    await this.tab.session.send("Page.bringToFront");
  }

  /** Without X11 the nearest thing is to minimise. */
  async hide(): Promise<void> {
    const native = await this.findNative();
    await (native ? native.hide() : this.minimize());
  }

  async minimize(): Promise<void> {
    await this.change(() => ({ windowState: "minimized" }));
  }

  async toggle(state: "maximized" | "fullscreen"): Promise<void> {
    await this.change(({ windowState }) => ({ windowState: windowState === state ? "normal" : state }));
  }

  private async change(decide: (current: Bounds) => Bounds | false): Promise<void> {
    const { session } = this.tab.browser;
    const { windowId, bounds: current } = await session.send("Browser.getWindowForTarget", {
      targetId: this.tab.id,
    });
    const bounds = decide(current);
    if (bounds) await session.send("Browser.setWindowBounds", { windowId, bounds });
  }
}
