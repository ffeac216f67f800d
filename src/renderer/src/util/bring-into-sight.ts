/** As the `ref` of what appears where the user may not be looking, such as the reason why a long form was refused. */
export function bringIntoSight(element: HTMLElement | null): void {
  element?.scrollIntoView({ block: "nearest" });
}
