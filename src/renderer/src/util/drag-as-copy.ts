import type { Unsubscribe } from "@shared/util/emitter";

/** Words that are dragged into another field stay where they were, too. The browser would take them out of their page or file. */
export function dragAsCopy(): Unsubscribe {
  let droppedOn: EventTarget | null = null;
  function noteDrop({ target }: DragEvent) {
    droppedOn = target;
  }
  function keepWords(event: InputEvent) {
    const { inputType, target: source } = event;
    const isMove = source instanceof Node && droppedOn instanceof Node && source.contains(droppedOn);
    if (inputType === "deleteByDrag" && !isMove) event.preventDefault();
  }
  window.addEventListener("drop", noteDrop, true);
  window.addEventListener("beforeinput", keepWords, true);
  return () => {
    window.removeEventListener("drop", noteDrop, true);
    window.removeEventListener("beforeinput", keepWords, true);
  };
}
