/** The window also sends mouse moves when rows shift under a resting pointer; those have no movement. */
export function isPointerMovement(event: Pick<MouseEvent, "movementX" | "movementY">): boolean {
  return event.movementX !== 0 || event.movementY !== 0;
}
