import type { ChatMessage } from "@renderer/transcript/chat-types";
import { addedLines } from "@renderer/transcript/unsaid-lines";
import { nextFrame } from "@renderer/util/time-slices";
import { drawAhead, drawInView, drawMessage } from "../list/lazy-drawing";
import { ReadingPositions } from "./reading-positions";
import {
  AT_BOTTOM_THRESHOLD,
  captureAnchor,
  isAtBottom,
  offsetIn,
  restoreAnchor,
  type ScrollAnchor,
} from "./scroll-anchor";

const DRAW_AHEAD_PX = 1200;
/** The browser scrolls before the page hears of it, so this much must be there already. */
const DRAW_AT_ONCE_PX = 200;
/** For so long after the reader's own move, the view doesn't follow growing content. */
const YIELD_TO_READER_MS = 250;

const BOTTOM: ScrollAnchor = { kind: "bottom" };

interface ScrollInputs {
  active: boolean;
  sessionKey: string;
  messages: ChatMessage[];
  autoScroll: boolean;
}

const sizeOf = ({ clientWidth, clientHeight }: Element) => `${clientWidth}x${clientHeight}`;

/** Decides where the conversation is scrolled. It measures nothing while the chat is hidden. */
export class ScrollKeeper {
  private readonly positions = new ReadingPositions();
  private inputs: ScrollInputs | undefined;
  private restorePending = true;
  private atBottom = true;
  private newest: Element | null | undefined;
  private newestTop = 0;
  private lastSize = "";
  private anchor = BOTTOM;
  private yieldsUntil = 0;
  private drawingAhead: Promise<void> | undefined;

  constructor(private readonly onAtBottom: (atBottom: boolean) => void) {}

  update(container: Element | null, inputs: ScrollInputs): void {
    const before = this.inputs ?? inputs;
    const { active, sessionKey, messages, autoScroll } = inputs;
    this.inputs = inputs;
    this.restorePending ||=
      !active || !container || sessionKey !== before.sessionKey || messages.length === 0;
    if (!active || !container) return;

    const added = addedLines(messages, before.messages);
    const { anchor } = this;
    // The answer in view was finished just now, and what stands above its text has changed its height.
    const readsAdded = anchor.kind === "body" && added.some(({ id }) => id === anchor.id);
    if (this.restorePending) this.moveTo(container, this.positions.recall(sessionKey, messages));
    else if (autoScroll && added.at(-1)?.role === "user") this.moveTo(container, BOTTOM);
    else if (readsAdded) this.moveTo(container, anchor);
    else this.onContentResize(container);

    // An empty list has no position yet; it is placed when its history arrives.
    if (messages.length > 0) this.restorePending = false;
  }

  onContentResize(container: Element): void {
    if (!this.isShown(container)) return;
    const follows = this.inputs?.autoScroll && this.atBottom && performance.now() >= this.yieldsUntil;
    if (follows) this.moveTo(container, BOTTOM);
    else this.notePosition(container);
  }

  onViewResize(container: Element): void {
    if (this.isShown(container) && this.atBottom) this.moveTo(container, BOTTOM);
    else {
      this.onContentResize(container);
      void this.holdByLine(container);
    }
  }

  /**
   * When the chat is shown again, the browser keeps something larger than a line in its place, and chooses anew only when it is
   * scrolled. Else the reader would lose their line as soon as the window gets another width.
   */
  private async holdByLine(container: Element): Promise<void> {
    await nextFrame();
    const { scrollTop } = container;
    container.scrollTop = scrollTop - 1;
    container.scrollTop = scrollTop;
  }

  onScroll(container: Element): void {
    if (!this.isShown(container) || this.restorePending) return;
    // At the end, only the reader moves the newest text down. All else that scrolls makes up for heights above it.
    const isInPlace = this.newest?.isConnected && offsetIn(container, this.newest) < this.newestTop + 1;
    if (this.atBottom && isInPlace) return;
    // A new size makes the browser scroll before it is reported; that is not the reader leaving the end.
    if (this.atBottom && sizeOf(container) !== this.lastSize) return;
    const reachedBottom = isAtBottom(container);
    if (drawInView(container, DRAW_AT_ONCE_PX) && reachedBottom) restoreAnchor(container, BOTTOM);
    this.notePosition(container);
    this.drawingAhead ??= drawAhead(container, DRAW_AHEAD_PX).finally(() => {
      this.drawingAhead = undefined;
    });
  }

  /** The reader is scrolling up or opening a row, and must not be pulled to the end meanwhile. */
  yieldToReader(): void {
    this.yieldsUntil = performance.now() + YIELD_TO_READER_MS;
  }

  moveTo(container: Element, anchor: ScrollAnchor): void {
    if (anchor.kind === "body") drawMessage(container, anchor.id);
    do restoreAnchor(container, anchor);
    while (drawInView(container));
    this.yieldsUntil = 0;
    this.notePosition(container);
  }

  private isShown(container: Element): boolean {
    return this.inputs?.active === true && container.clientHeight > 0;
  }

  private notePosition(container: Element): void {
    const scrolls = container.scrollHeight - container.clientHeight > AT_BOTTOM_THRESHOLD;
    const anchor = captureAnchor(container);
    if (this.inputs?.messages.length && scrolls) {
      this.positions.remember(this.inputs.sessionKey, anchor, this.inputs.messages);
    }
    this.anchor = anchor;
    // What waits below a growing answer is moved down by it.
    this.newest =
      container.querySelector("[data-live-answer]") ??
      container.querySelector("[data-stretches]")?.lastElementChild?.lastElementChild;
    this.newestTop = this.newest ? offsetIn(container, this.newest) : 0;
    this.lastSize = sizeOf(container);
    this.atBottom = isAtBottom(container);
    this.onAtBottom(this.atBottom);
  }
}
