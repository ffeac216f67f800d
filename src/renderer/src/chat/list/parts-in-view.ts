// Everything here measures as few elements as it can: one that is out of sight would have to be laid out for it.

/** Of elements that stand below each other, those that reach below `edge`. */
export function reachingBelow(elements: ArrayLike<Element>, edge: number): Element[] {
  let low = 0;
  let high = elements.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if ((elements[middle]?.getBoundingClientRect().bottom ?? edge) > edge) high = middle;
    else low = middle + 1;
  }
  return Array.from(elements).slice(low);
}

/** The conversation from `edge` down, stretch by stretch; an undrawn section comes as a whole. */
export function* partsFrom(container: Element, edge: number): Generator<Element> {
  for (const section of reachingBelow(container.querySelector("[data-stretches]")?.children ?? [], edge)) {
    if (section.matches("[data-part=undrawn]")) yield section;
    else yield* reachingBelow(section.children, edge);
  }
}

/** The topmost part of a kind in the container's view, or within `margin` pixels of it. */
export function firstInView(container: Element, selector: string, margin = 0): Element | undefined {
  const { top, bottom } = container.getBoundingClientRect();
  for (const part of partsFrom(container, top - margin)) {
    if (part.getBoundingClientRect().top >= bottom + margin) break;
    if (part.matches(selector)) return part;
  }
  return undefined;
}

/** The part of a kind that is nearest to the container's view, if it is within `margin` pixels of it. */
export function nearestToView(container: Element, selector: string, margin: number): Element | undefined {
  const { top, bottom } = container.getBoundingClientRect();
  let nearest: Element | undefined;
  let distance = margin;
  for (const part of partsFrom(container, top - margin)) {
    const box = part.getBoundingClientRect();
    if (box.top - bottom >= distance) break;
    if (!part.matches(selector)) continue;
    nearest = part;
    distance = Math.max(top - box.bottom, box.top - bottom);
  }
  return nearest;
}
