// A conversation opens with only what is in view drawn; the rest holds its place until it is needed.
// Once drawn, a part stays, and with it whatever the reader opened in it.

import { nextFrame, workForASlice } from "@renderer/util/time-slices";
import { flushSync } from "react-dom";
import { firstInView, nearestToView } from "./parts-in-view";
import type { Row, Stretch } from "./stretches";

/** A search is waited for, so it may take more of a frame than other background work. */
const SEARCH_SLICE_MS = 25;
const IDLE_PATIENCE_MS = 100;

/** "filled": its text is in the page for a search to find, but costs no styling or layout yet. */
export type Stage = "empty" | "filled" | "drawn";

interface Undrawn {
  stretches: Stretch[];
  advance(stage: Stage): void;
}

const undrawn = new WeakMap<Element, Undrawn>();

export function registerUndrawn(element: Element, part: Undrawn): () => void {
  undrawn.set(element, part);
  return () => undrawn.delete(element);
}

const undrawnIn = (parent: Element) => [...parent.querySelectorAll("[data-part=undrawn]")];

function holds(element: Element, test: (row: Row) => boolean): boolean {
  return undrawn.get(element)?.stretches.some(({ rows }) => rows.some(test)) ?? false;
}

function advance(element: Element, stage: Stage): void {
  flushSync(() => undrawn.get(element)?.advance(stage));
}

/** The browser keeps the view steady when heights change above it, but not in every frame; this makes up the rest. */
function drawKeepingView(container: Element, element: Element): void {
  const landmark = firstInView(container, "[data-part=stretch]");
  const topOfLandmark = () => landmark?.getBoundingClientRect().top ?? 0;
  const before = topOfLandmark();
  advance(element, "drawn");
  const shift = topOfLandmark() - before;
  if (Math.abs(shift) >= 1) container.scrollTop += shift;
}

/** Asks again after each, since a section that is drawn brings its undrawn stretches. False when there was none. */
function drawEach(container: Element, next: () => Element | null | undefined): boolean {
  let last: Element | undefined;
  for (let element = next(); element && element !== last; element = next()) {
    drawKeepingView(container, element);
    last = element;
  }
  return last !== undefined;
}

export function drawMessage(container: Element, messageId: string): void {
  drawEach(container, () =>
    undrawnIn(container).find((element) => holds(element, ({ key }) => key === messageId)),
  );
}

export function drawAround(container: Element, node: Node): void {
  drawEach(container, () => node.parentElement?.closest("[data-part=undrawn]"));
}

/** What is in the container's view, or within `margin` pixels of it. False when there was nothing to draw. */
export function drawInView(container: Element, margin = 0): boolean {
  return drawEach(container, () => firstInView(container, "[data-part=undrawn]", margin));
}

/**
 * What the reader comes to next: the undrawn parts within `margin` pixels of the view, nearest first. After each
 * paint only as many as the frame can spare, or scrolling would stutter.
 */
export async function drawAhead(container: Element, margin: number): Promise<void> {
  function drawNext(): true | null {
    // While the chat is hidden, no part has a place, and every one would seem near.
    const next = container.clientHeight > 0 && nearestToView(container, "[data-part=undrawn]", margin);
    if (!next) return true;
    drawKeepingView(container, next);
    return null;
  }
  do await nextFrame();
  while (!workForASlice(drawNext));
}

/** From the end, one part whenever the page is idle, until so many stretches are drawn. */
export async function drawNewest(container: Element, count: number, signal: AbortSignal): Promise<void> {
  while (container.querySelectorAll("[data-part=stretch]").length < count) {
    await new Promise((resolve) => requestIdleCallback(resolve, { timeout: IDLE_PATIENCE_MS }));
    const newest = undrawnIn(container).at(-1);
    if (!newest || signal.aborted) return;
    drawKeepingView(container, newest);
  }
}

function* fillSteps(parent: Element, isWanted: (row: Row) => boolean): Generator<void> {
  for (const element of undrawnIn(parent)) {
    if (!holds(element, isWanted)) continue;
    advance(element, "filled");
    yield;
    yield* fillSteps(element, isWanted);
  }
}

/** Puts the text of all wanted rows into the page, from the top. No height changes by it. */
export async function fillRows(
  container: Element,
  isWanted: (row: Row) => boolean,
  signal: AbortSignal,
): Promise<void> {
  const steps = fillSteps(container, isWanted);
  do await nextFrame();
  while (!signal.aborted && !workForASlice(() => steps.next().done || null, SEARCH_SLICE_MS));
}
