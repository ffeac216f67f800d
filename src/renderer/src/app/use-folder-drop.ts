import { isFormOpen } from "@renderer/util/open-forms";
import {
  droppedFolderCandidates,
  mayBeFolderDrag,
  openFirstDroppedFolder,
} from "@renderer/workspaces/folder-drop";
import { useEffect, useState } from "react";

/** A folder dropped anywhere on the window opens as a workspace, unless a drop zone took the drag first. */
export function useFolderDrop(): { isDraggingFolder: boolean } {
  const [isDraggingFolder, setDraggingFolder] = useState(false);

  useEffect(() => {
    // Every nested element raises its own enter and leave.
    let depth = 0;
    let opening = false;
    const listening = new AbortController();

    function onFolderDrag(
      name: "dragenter" | "dragover" | "drop",
      handle: (transfer: DataTransfer, claimed: boolean) => void,
    ) {
      const listener = (event: DragEvent) => {
        if (!mayBeFolderDrag(event.dataTransfer)) return;
        // The workspace would take the place of an open form, and of what the user has typed there.
        const claimed = event.defaultPrevented || isFormOpen();
        event.preventDefault();
        handle(event.dataTransfer, claimed);
      };
      window.addEventListener(name, listener, { signal: listening.signal });
    }

    function leave() {
      depth = Math.max(0, depth - 1);
      if (depth === 0) setDraggingFolder(false);
    }

    function end() {
      depth = 0;
      setDraggingFolder(false);
    }

    onFolderDrag("dragenter", (_transfer, claimed) => {
      depth += 1;
      setDraggingFolder(!claimed);
    });
    onFolderDrag("dragover", (transfer, claimed) => {
      setDraggingFolder(!claimed);
      if (!claimed) transfer.dropEffect = "copy";
    });
    onFolderDrag("drop", (transfer, claimed) => {
      if (claimed || opening) return;
      opening = true;
      void openFirstDroppedFolder(
        droppedFolderCandidates(transfer, oruDesktop.system.getPathForFile),
      ).finally(() => {
        opening = false;
      });
    });
    window.addEventListener("dragleave", leave, { signal: listening.signal });
    // On every drop: the browser tells a file from a folder only then, and a drop zone may stop the event.
    window.addEventListener("drop", end, { signal: listening.signal, capture: true });

    return () => listening.abort();
  }, []);

  return { isDraggingFolder };
}
