// A conversation opens with only its visible stretches drawn; the others hold their place until they are needed.
// Once drawn, a stretch stays, and with it whatever the reader opened in it.

import { nextFrame } from "@renderer/util/time-slices";
import { flushSync } from "react-dom";
import type { ChatMessage } from "../chat-types";
import { indexBelow } from "../scroll/scroll-anchor";
import { holdsMessage, type Stretch } from "./stretches";

/** Stretches a frame: while nobody waits for them, and while a search does. */
const QUIET_BATCH = 1;
const HURRIED_BATCH = 10;

type MessageTest = (message: ChatMessage) => boolean;

const undrawn = new WeakMap<Element, { stretch: Stretch; draw(): void }>();

export function registerUndrawn(element: Element, stretch: Stretch, draw: () => void): () => void {
  undrawn.set(element, { stretch, draw });
  return () => undrawn.delete(element);
}

function stretchesIn(container: Element): Element[] {
  const sections = container.querySelector(".stretches")?.children ?? [];
  return [...sections].flatMap((section) => [...section.children]);
}

/** Those in the container's view, or within `margin` pixels of it. */
function inView(container: Element, stretches: Element[], margin = 0): Element[] {
  const { top, bottom } = container.getBoundingClientRect();
  return stretches.slice(indexBelow(stretches, top - margin), indexBelow(stretches, bottom + margin) + 1);
}

/** The browser keeps the view steady when heights change above it, but not in every frame; this makes up the rest. */
function drawKeepingView(container: Element, stretches: Element[], elements: Element[]): void {
  const landmark = inView(container, stretches).find((element) => !undrawn.has(element));
  const topOfLandmark = () => landmark?.getBoundingClientRect().top ?? 0;
  const before = topOfLandmark();
  flushSync(() => {
    for (const element of elements) undrawn.get(element)?.draw();
  });
  const shift = topOfLandmark() - before;
  if (Math.abs(shift) >= 1) container.scrollTop += shift;
}

function holds(element: Element, test: MessageTest): boolean {
  const waiting = undrawn.get(element);
  return waiting !== undefined && holdsMessage(waiting.stretch, test);
}

export function drawMessage(container: Element, messageId: string): void {
  const stretches = stretchesIn(container);
  drawKeepingView(
    container,
    stretches,
    stretches.filter((element) => holds(element, ({ id }) => id === messageId)),
  );
}

/** False when there was nothing to draw. */
export function drawInView(container: Element, margin = 0): boolean {
  const stretches = stretchesIn(container);
  const missing = inView(container, stretches, margin).filter((element) => undrawn.has(element));
  if (missing.length > 0) drawKeepingView(container, stretches, missing);
  return missing.length > 0;
}

/** False when all of them were drawn already. */
async function drawInBackground(
  container: Element,
  elements: Element[],
  batch: number,
  signal: AbortSignal,
): Promise<boolean> {
  const queue = elements.filter((element) => undrawn.has(element));
  const hasWork = queue.length > 0;
  while (queue.length > 0) {
    await nextFrame();
    if (signal.aborted) break;
    drawKeepingView(container, stretchesIn(container), queue.splice(0, batch));
  }
  return hasWork;
}

export function drawNewest(container: Element, count: number, signal: AbortSignal): Promise<boolean> {
  return drawInBackground(container, stretchesIn(container).slice(-count).reverse(), QUIET_BATCH, signal);
}

/** Draws the whole conversation, beginning with the stretches that hold a wanted message. */
export function drawAll(container: Element, isWanted: MessageTest, signal: AbortSignal): Promise<boolean> {
  const all = stretchesIn(container);
  const wantedFirst = new Set([...all.filter((element) => holds(element, isWanted)), ...all]);
  return drawInBackground(container, [...wantedFirst], HURRIED_BATCH, signal);
}
