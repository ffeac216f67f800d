import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { type RefObject, useEffect, useEffectEvent, useState } from "react";
import type { PageEditor } from "./editor-schema";

const HIGHLIGHT_MS = 4_000;

export const blockSelector = (id: string) => `[data-node-type="blockOuter"][data-id="${CSS.escape(id)}"]`;

/** Scrolls to the block that the user was sent to, and gives its id while it is to be marked. */
export function useJumpToBlock(
  { editor, container, workspaceId, pageId }: JumpContext,
  onResult: (found: boolean) => void,
): string | null {
  const [highlighted, setHighlighted] = useState<string | null>(null);
  const target = useContentNavigation((state) => state.target);
  const announce = useEffectEvent(onResult);

  useEffect(() => {
    if (!target?.blockId || target.workspaceId !== workspaceId || target.pageId !== pageId) return;
    const { nonce, blockId } = target;
    const navigation = useContentNavigation.getState;
    // By then the user may read on elsewhere, and a colleague's save or a way back would take them away.
    if (navigation().visits[nonce]?.isLineShown) return;
    const found = editor.getBlock(blockId) !== undefined;
    announce(found);
    if (!found) return;

    setHighlighted(blockId);
    const selector = blockSelector(blockId);
    function scroll() {
      const element = container.current?.querySelector(selector);
      element?.scrollIntoView({ behavior: "smooth", block: "center" });
      if (element) drawing.disconnect();
    }
    // The editor may still be drawing its blocks.
    const drawing = new MutationObserver(scroll);
    if (container.current) drawing.observe(container.current, { childList: true, subtree: true });
    const frame = requestAnimationFrame(scroll);
    const stop = () => {
      cancelAnimationFrame(frame);
      clearTimeout(timer);
      drawing.disconnect();
      setHighlighted(null);
    };
    const remember = () => navigation().remember(nonce, { isLineShown: true });
    const timer = setTimeout(() => {
      stop();
      remember();
    }, HIGHLIGHT_MS);
    return () => {
      stop();
      if (navigation().target !== target) remember();
    };
  }, [target, workspaceId, pageId, editor, container]);

  return highlighted;
}

interface JumpContext {
  editor: PageEditor;
  container: RefObject<HTMLElement | null>;
  workspaceId: string;
  pageId: string;
}
