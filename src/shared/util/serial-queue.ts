export type SerialQueue = <Result>(task: () => Result | Promise<Result>) => Promise<Result>;

/** Runs tasks one after another in the order given; a failed task fails only its own caller. */
export function createSerialQueue(): SerialQueue {
  let tail: Promise<unknown> = Promise.resolve();
  return (task) => {
    const result = tail.then(task);
    tail = result.catch(() => {});
    return result;
  };
}

/** A serial queue for each key, kept only while it has work. */
export function createKeyedQueue() {
  const tails = new Map<string, Promise<unknown>>();
  return <Result>(key: string, task: () => Result | Promise<Result>): Promise<Result> => {
    const result = (tails.get(key) ?? Promise.resolve()).then(task);
    const forget = () => tails.get(key) === tail && tails.delete(key);
    const tail: Promise<unknown> = result.then(forget, forget);
    tails.set(key, tail);
    return result;
  };
}
