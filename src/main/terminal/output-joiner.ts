const JOIN_WINDOW_MS = 8;

/**
 * A pseudo-terminal gives 4 KB at a time, and in a flood a message for each costs more than drawing it.
 * The first chunk after a pause, a key's echo for one, goes out at once; those on its heels go out together.
 */
export function createOutputJoiner(send: (data: string) => void) {
  let held = "";
  let timer: NodeJS.Timeout | undefined;

  function cancel() {
    clearTimeout(timer);
    timer = undefined;
    held = "";
  }

  function flush() {
    const data = held;
    cancel();
    if (!data) return;
    timer = setTimeout(flush, JOIN_WINDOW_MS);
    send(data);
  }

  function add(data: string) {
    held += data;
    if (!timer) flush();
  }

  return { add, flush, dispose: cancel };
}
