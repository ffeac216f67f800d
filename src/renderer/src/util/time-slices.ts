/** Leaves most of a frame to the user. */
const SLICE_MS = 6;

/** Lets the page paint and answer input. */
export function nextTask(): Promise<void> {
  // Not a timer: those wait 4 ms each once they follow one another.
  const { port1, port2 } = new MessageChannel();
  return new Promise((resolve) => {
    port1.onmessage = () => resolve(port1.close());
    port2.postMessage(null);
  });
}

/** Repeats a small step until it has a result; null when the time is up first. */
export function workForASlice<Result>(step: () => Result | null, sliceMs = SLICE_MS): Result | null {
  const deadline = performance.now() + sliceMs;
  let result = step();
  while (result === null && performance.now() < deadline) result = step();
  return result;
}

/** Just after the next paint. */
export async function nextFrame(): Promise<void> {
  await new Promise(requestAnimationFrame);
  await nextTask();
}
