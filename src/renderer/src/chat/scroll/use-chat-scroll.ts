import { useAppStore } from "@renderer/store/app-store";
import { effectiveSetting } from "@renderer/store/settings/settings-slice";
import { type UIEvent, useEffect, useLayoutEffect, useRef, useState } from "react";
import { drawNewest } from "../list/lazy-drawing";
import { ScrollKeeper } from "./scroll-keeper";

const NO_SESSION = "__none__";
/** Only the older parts of a very long conversation wait until they are needed. */
const STRETCHES_DRAWN_AHEAD = 100;
const UPWARD_KEYS = ["ArrowUp", "PageUp", "Home"];

/** The browser's own glide would fall short, as the turns it passes take their true height. */
function jumpToEdge(container: HTMLElement, keeper: ScrollKeeper, event: KeyboardEvent): void {
  if (!["Home", "End"].includes(event.key) || event.shiftKey || event.target instanceof HTMLTextAreaElement)
    return;
  event.preventDefault();
  if (event.key === "End") keeper.moveTo(container, { kind: "bottom" });
  else container.scrollTop = 0;
}

function watch(container: HTMLElement, keeper: ScrollKeeper): () => void {
  // Streamed text, pictures and the composer's height all show in the size of the content.
  const content = new ResizeObserver(() => keeper.onContentResize(container));
  const view = new ResizeObserver(() => keeper.onViewResize(container));
  for (const child of container.children) content.observe(child, { box: "border-box" });
  view.observe(container);

  const listening = new AbortController();
  const options = { passive: true, signal: listening.signal };
  const yieldIf = (readerMoves: unknown) => readerMoves && keeper.yieldToReader();
  container.addEventListener("wheel", ({ deltaY }) => yieldIf(deltaY < 0), options);
  container.addEventListener("keydown", ({ key }) => yieldIf(UPWARD_KEYS.includes(key)), options);
  container.addEventListener(
    "click",
    ({ target }) => yieldIf(target instanceof Element && target.closest("[aria-expanded]")),
    options,
  );
  container.addEventListener("keydown", (event) => jumpToEdge(container, keeper, event), {
    signal: listening.signal,
  });

  return () => {
    content.disconnect();
    view.disconnect();
    listening.abort();
  };
}

/** `active`: the container is there and on screen. It must hold one element, which stays. */
export function useChatScroll(active: boolean) {
  const scrollRef = useRef<HTMLDivElement>(null);
  const [atBottom, setAtBottom] = useState(true);
  const [keeper] = useState(() => new ScrollKeeper(setAtBottom));
  const sessionKey = useAppStore((state) => state.sessionState?.sessionId ?? NO_SESSION);
  const messages = useAppStore((state) => state.messages);
  const autoScroll = useAppStore((state) => effectiveSetting(state, "autoScroll"));

  useLayoutEffect(() => {
    // Still before the paint, but outside React's commit, where stretches could not be drawn on the spot.
    queueMicrotask(() => keeper.update(scrollRef.current, { active, sessionKey, messages, autoScroll }));
  }, [keeper, active, sessionKey, messages, autoScroll]);

  useEffect(() => {
    if (active && scrollRef.current) return watch(scrollRef.current, keeper);
  }, [keeper, active]);

  useEffect(() => {
    if (!active || !scrollRef.current || messages.length === 0) return;
    const drawing = new AbortController();
    void drawNewest(scrollRef.current, STRETCHES_DRAWN_AHEAD, drawing.signal);
    return () => drawing.abort();
  }, [active, messages]);

  return {
    scrollRef,
    atBottom,
    onScroll: ({ currentTarget }: UIEvent) => keeper.onScroll(currentTarget),
    scrollToBottom: () => scrollRef.current && keeper.moveTo(scrollRef.current, { kind: "bottom" }),
  };
}
