/**
 * Points to something that is typed in part, such as a time without its "AM": a form knows it as empty, and would go on
 * without it. So it does with what its field refuses, such as the year 26. Tells whether there is any.
 */
export function pointToUnfinished(form: HTMLElement | null): boolean {
  const inputs = form?.querySelectorAll("input") ?? [];
  // What is only empty so far is no mistake.
  const unfinished = [...inputs].find(
    ({ validity, value }) => validity.badInput || (validity.customError && value !== ""),
  );
  unfinished?.reportValidity();
  return unfinished !== undefined;
}
