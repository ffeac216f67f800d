import { FAMILY_WORKSPACE_ID } from "@renderer/content/family-workspace";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import type { ContentNavigationTarget, ContentSection } from "@renderer/navigation/navigation-target";
import { useAppStore } from "@renderer/store/app-store";
import { isHubVisible } from "@renderer/store/interface/visibility";
import { useEffect, useEffectEvent, useState } from "react";
import { useFileIntake } from "./file-intake";

const SECTIONS: ContentSection[] = ["files", "pages", "record"];

/** Before the drop, the browser doesn't tell a file from a folder; those get the benefit of the doubt. */
const carriesFiles = (transfer: DataTransfer | null) =>
  Array.from(transfer?.items ?? []).some(
    (item) => item.kind === "file" && !item.webkitGetAsEntry()?.isDirectory,
  );

/** Nothing can be filed on the records of a household. */
const takesDocuments = ({ section, record }: ContentNavigationTarget): boolean =>
  SECTIONS.includes(section) && record?.workspaceId !== FAMILY_WORKSPACE_ID;

/** The workspace that takes what is dragged over the window now, if any does. */
function takerOf({ dataTransfer }: DragEvent): string | undefined {
  const { target } = useContentNavigation.getState();
  if (!target || !takesDocuments(target) || !isHubVisible(useAppStore.getState())) return undefined;
  return !useFileIntake.getState().request && carriesFiles(dataTransfer) ? target.workspaceId : undefined;
}

/**
 * Takes the files that are dropped anywhere on the window while the user is among pages, files or records, before any
 * element sees them. True while they are dragged over it.
 */
export function useFileDrag(onFiles: (workspaceId: string, files: File[]) => void): boolean {
  const [dragging, setDragging] = useState(false);
  const handOn = useEffectEvent(onFiles);

  useEffect(() => {
    // Every nested element raises its own enter and leave.
    let depth = 0;
    const listening = new AbortController();

    function setDepth(next: number) {
      depth = Math.max(0, next);
      setDragging(depth > 0);
    }

    function onClaimed(
      name: "dragenter" | "dragover" | "drop",
      handle: (workspaceId: string, transfer: DataTransfer | null) => void,
    ) {
      const listener = (event: DragEvent) => {
        const workspaceId = takerOf(event);
        if (name === "drop") setDepth(0);
        if (workspaceId === undefined) return;
        event.preventDefault();
        event.stopImmediatePropagation();
        handle(workspaceId, event.dataTransfer);
      };
      window.addEventListener(name, listener, { signal: listening.signal, capture: true });
    }

    onClaimed("dragenter", () => setDepth(depth + 1));
    onClaimed("dragover", (_workspaceId, transfer) => {
      if (transfer) transfer.dropEffect = "copy";
    });
    onClaimed("drop", (workspaceId, transfer) => handOn(workspaceId, Array.from(transfer?.files ?? [])));
    window.addEventListener("dragleave", () => setDepth(depth - 1), {
      signal: listening.signal,
      capture: true,
    });
    // What goes while it is dragged over never reports its leave. The pointer moves again only after the drag.
    window.addEventListener("pointermove", () => depth > 0 && setDepth(0), { signal: listening.signal });
    return () => listening.abort();
  }, []);

  return dragging;
}
