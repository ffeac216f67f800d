import { useAppStore } from "@renderer/store/app-store";
import { isFileDrag } from "@renderer/workspaces/folder-drop";
import { type RefObject, useEffect, useState } from "react";
import { isComposerDisabled } from "../composer-state";
import { attachDropped } from "./attach-files";

const isDisabled = () => isComposerDisabled(useAppStore.getState());

/** Only what is known to be a file: folders are left to the window, which opens them as workspaces. */
function droppedAttachmentFiles(transfer: DataTransfer): File[] {
  return Array.from(transfer.items).flatMap(
    (item) => (item.kind === "file" && item.webkitGetAsEntry()?.isFile && item.getAsFile()) || [],
  );
}

/** Attaches the files dropped on the zone. True while files are dragged over it. */
export function useFileDrop(dropZoneRef: RefObject<HTMLElement | null>): boolean {
  const [dragging, setDragging] = useState(false);

  useEffect(() => {
    const zone = dropZoneRef.current;
    if (!zone) return;
    const listening = new AbortController();
    const options = { signal: listening.signal };

    function onEnter(event: DragEvent) {
      if (!isFileDrag(event.dataTransfer)) return;
      event.preventDefault();
      setDragging(true);
    }

    function onOver(event: DragEvent) {
      if (!isFileDrag(event.dataTransfer)) return;
      event.preventDefault();
      event.dataTransfer.dropEffect = isDisabled() ? "none" : "copy";
    }

    // Enters and leaves can't be counted: text that a running answer replaces never reports its leave.
    const onLeave = ({ relatedTarget }: DragEvent) => {
      if (!(relatedTarget instanceof Node && zone.contains(relatedTarget))) setDragging(false);
    };

    function handleDrop(event: DragEvent) {
      setDragging(false);
      const files = isFileDrag(event.dataTransfer) ? droppedAttachmentFiles(event.dataTransfer) : [];
      if (files.length === 0) return;
      event.preventDefault();
      if (!isDisabled()) void attachDropped(files);
    }

    zone.addEventListener("dragenter", onEnter, options);
    zone.addEventListener("dragover", onOver, options);
    zone.addEventListener("dragleave", onLeave, options);
    zone.addEventListener("drop", handleDrop, options);
    return () => listening.abort();
  }, [dropZoneRef]);

  return dragging;
}
