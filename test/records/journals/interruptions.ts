import type { Around } from "./practice";

/** The host dies before or after one of its calls, counted from 0: neither that call nor anything behind it goes on. */
export function dieAt(moment: number) {
  let die = (_outcome: "dead") => {};
  const death = new Promise<"dead">((resolve) => {
    die = resolve;
  });
  let passed = 0;
  const live = () => {
    if (passed++ !== moment) return;
    die("dead");
    return new Promise<never>(() => {});
  };
  const around: Around = async (call) => {
    await live();
    const result = await call();
    await live();
    return result;
  };
  return { around, death };
}

/** Something happens while the host waits for one of its calls, counted from 0. */
export function during(wait: number, happen: () => Promise<unknown>) {
  let passed = 0;
  const around: Around = async (call) => {
    const result = Promise.resolve(call());
    result.catch(() => {});
    if (passed++ === wait) await happen();
    return result;
  };
  return { around, hasHappened: () => passed > wait };
}
