/** Half a frame. */
const SLICE_MS = 8;

/** Lets the page paint and answer input. */
export function nextTask(): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve));
}

/** Repeats a small step until it has a result; null when the time is up first. */
export function workForASlice<Result>(step: () => Result | null): Result | null {
  const deadline = performance.now() + SLICE_MS;
  let result = step();
  while (result === null && performance.now() < deadline) result = step();
  return result;
}
