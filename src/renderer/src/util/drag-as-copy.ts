import type { Unsubscribe } from "@shared/util/emitter";

/** Neither a file, nor a block or a table's row, which the page puts where it belongs. */
const isWords = (types: string) => types.includes("text") && !/Files|blocknote/.test(types);

const isForField = ({ target, dataTransfer }: DragEvent) =>
  target instanceof Element &&
  target.matches(":is(input, textarea):read-write") &&
  isWords(String(dataTransfer?.types));

/** Words that are dragged into another field stay where they were, too. The browser would take them out of their page or file. */
export function dragAsCopy(): Unsubscribe {
  let draggedTo: EventTarget | null = null;
  function noteTarget(event: DragEvent) {
    draggedTo = event.target;
    // The text of a page would have them instead, wherever it is near the field.
    if (isForField(event)) event.stopPropagation();
  }
  function keepWords(event: InputEvent) {
    const { inputType, target: source } = event;
    const isMove = source instanceof Node && draggedTo instanceof Node && source.contains(draggedTo);
    if (inputType === "deleteByDrag" && !isMove) event.preventDefault();
  }
  window.addEventListener("dragover", noteTarget, true);
  window.addEventListener("drop", noteTarget, true);
  window.addEventListener("beforeinput", keepWords, true);
  return () => {
    window.removeEventListener("dragover", noteTarget, true);
    window.removeEventListener("drop", noteTarget, true);
    window.removeEventListener("beforeinput", keepWords, true);
  };
}
