/**
 * Points to something that is typed in part, such as a time without its "AM": a form knows it as empty, and would go on
 * without it. Tells whether there is any.
 */
export function pointToUnfinished(form: HTMLElement | null): boolean {
  const inputs = form?.querySelectorAll("input") ?? [];
  const unfinished = [...inputs].find(({ validity }) => validity.badInput);
  unfinished?.reportValidity();
  return unfinished !== undefined;
}
