import { useContextMenu } from "@renderer/kit/context-menu";
import { buildDefaultContextMenu } from "@renderer/kit/text-context-menus";
import { getSelectedText } from "@renderer/util/clipboard";
import { useEffect } from "react";

function isEditable(target: EventTarget | null): boolean {
  return target instanceof Element && target.matches(":read-write");
}

/** For every right-click that no component answered. A text field without a selection keeps the platform's menu. */
export function FallbackContextMenu() {
  const { show, ContextMenuComponent } = useContextMenu();

  useEffect(() => {
    function onContextMenu(event: MouseEvent) {
      if (isEditable(event.target) && !getSelectedText()) return;
      show(event, buildDefaultContextMenu());
    }
    document.addEventListener("contextmenu", onContextMenu);
    return () => document.removeEventListener("contextmenu", onContextMenu);
  }, [show]);

  return ContextMenuComponent;
}
