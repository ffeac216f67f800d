// A conversation opens with only its visible stretches drawn; the others hold their place until they are needed.
// Once drawn, a stretch stays, and with it whatever the reader opened in it.

import { nextTask, workForASlice } from "@renderer/util/time-slices";
import { flushSync } from "react-dom";
import type { ChatMessage } from "../chat-types";
import { firstBelow } from "../scroll/scroll-anchor";
import { holdsMessage, type Stretch } from "./stretches";

type MessageTest = (message: ChatMessage) => boolean;

const undrawn = new WeakMap<Element, { stretch: Stretch; draw(): void }>();

export function registerUndrawn(element: Element, stretch: Stretch, draw: () => void): () => void {
  undrawn.set(element, { stretch, draw });
  return () => undrawn.delete(element);
}

const stretchesIn = (container: Element) => container.querySelector(".stretches")?.children ?? [];

function draw(element: Element | undefined): void {
  const waiting = element && undrawn.get(element);
  if (waiting) flushSync(waiting.draw);
}

/** The browser keeps the view steady when heights change above it, but not in every frame; this makes up the rest. */
function keepingView(container: Element, change: () => void): void {
  const { top, bottom } = container.getBoundingClientRect();
  let landmark = firstBelow(stretchesIn(container), top);
  while (landmark && undrawn.has(landmark)) landmark = landmark.nextElementSibling;
  const before = landmark?.getBoundingClientRect().top ?? bottom;
  change();
  const shift = landmark && before < bottom ? landmark.getBoundingClientRect().top - before : 0;
  if (Math.abs(shift) >= 1) container.scrollTop += shift;
}

function holds(element: Element, test: MessageTest): boolean {
  const waiting = undrawn.get(element);
  return waiting !== undefined && holdsMessage(waiting.stretch, test);
}

export function drawMessage(container: Element, messageId: string): void {
  draw([...stretchesIn(container)].find((element) => holds(element, ({ id }) => id === messageId)));
}

/** Draws what lies in the container's view or within `margin` pixels of it; false when there was nothing to draw. */
export function drawInView(container: Element, margin = 0): boolean {
  const { top, bottom } = container.getBoundingClientRect();
  const inView: Element[] = [];
  let element = firstBelow(stretchesIn(container), top - margin);
  for (
    ;
    element && element.getBoundingClientRect().top < bottom + margin;
    element = element.nextElementSibling
  ) {
    if (undrawn.has(element)) inView.push(element);
  }
  if (inView.length > 0) keepingView(container, () => inView.forEach(draw));
  return inView.length > 0;
}

/** False when all of them were drawn already. */
async function drawInBackground(
  container: Element,
  elements: Element[],
  signal: AbortSignal,
): Promise<boolean> {
  const queue = elements.filter((element) => undrawn.has(element)).reverse();
  const hasWork = queue.length > 0;
  while (queue.length > 0) {
    // A frame between slices, or their layout would pile up into one long one.
    await new Promise(requestAnimationFrame);
    await nextTask();
    if (signal.aborted) break;
    keepingView(container, () =>
      workForASlice(() => {
        draw(queue.pop());
        return queue.length === 0 || null;
      }),
    );
  }
  return hasWork;
}

export function drawNewest(container: Element, count: number, signal: AbortSignal): Promise<boolean> {
  return drawInBackground(container, [...stretchesIn(container)].slice(-count).reverse(), signal);
}

/** Draws the whole conversation, beginning with the stretches that hold a wanted message. */
export function drawAll(container: Element, isWanted: MessageTest, signal: AbortSignal): Promise<boolean> {
  const all = [...stretchesIn(container)];
  return drawInBackground(
    container,
    [...new Set([...all.filter((element) => holds(element, isWanted)), ...all])],
    signal,
  );
}
