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
