import { useAppStore } from "@renderer/store/app-store";
import type { TabPlacement } from "@renderer/store/workspaces/project-tab-order";
import { type DragEvent, type KeyboardEvent, useState } from "react";

const PROJECT_TAB_DRAG_TYPE = "application/x-oru-desktop-project-tab";
const KEY_PLACEMENTS: Record<string, TabPlacement> = { ArrowLeft: "before", ArrowRight: "after" };

function placementAt({ currentTarget, clientX }: DragEvent): TabPlacement {
  const { left, width } = currentTarget.getBoundingClientRect();
  return clientX < left + width / 2 ? "before" : "after";
}

/** Gives each project tab the props that let it be dragged, or moved with Control+Shift and an arrow key. */
export function useTabReordering(order: string[]) {
  const reorderProjectTab = useAppStore((state) => state.reorderProjectTab);
  const [draggedId, setDraggedId] = useState<string | null>(null);
  const [target, setTarget] = useState<{ id: string; placement: TabPlacement } | null>(null);

  function endDrag() {
    setDraggedId(null);
    setTarget(null);
  }

  return (id: string) => ({
    draggable: true,
    "data-dragged": id === draggedId || undefined,
    "data-drop": id === target?.id && id !== draggedId ? target.placement : undefined,

    onDragStart({ dataTransfer }: DragEvent) {
      dataTransfer.setData(PROJECT_TAB_DRAG_TYPE, id);
      dataTransfer.effectAllowed = "move";
      setDraggedId(id);
    },
    onDragOver(event: DragEvent) {
      if (!draggedId || !event.dataTransfer.types.includes(PROJECT_TAB_DRAG_TYPE)) return;
      event.preventDefault();
      event.dataTransfer.dropEffect = "move";
      const placement = placementAt(event);
      if (target?.id !== id || target.placement !== placement) setTarget({ id, placement });
    },
    onDragLeave({ currentTarget, relatedTarget }: DragEvent) {
      if (!(relatedTarget instanceof Node && currentTarget.contains(relatedTarget))) setTarget(null);
    },
    onDrop(event: DragEvent) {
      if (!draggedId || event.dataTransfer.getData(PROJECT_TAB_DRAG_TYPE) !== draggedId) return;
      event.preventDefault();
      event.stopPropagation();
      reorderProjectTab(draggedId, id, placementAt(event));
      endDrag();
    },
    onDragEnd: endDrag,

    onKeyDown(event: KeyboardEvent) {
      const placement = event.ctrlKey && event.shiftKey && KEY_PLACEMENTS[event.key];
      if (!placement) return;
      event.preventDefault();
      const neighbour = order[order.indexOf(id) + (placement === "before" ? -1 : 1)];
      if (neighbour) reorderProjectTab(id, neighbour, placement);
    },
  });
}
