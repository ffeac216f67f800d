/*
 * Measures the bridge between page and host in three ways: the time of a small call, the rate of
 * events, and how long a large answer holds up the call behind it. Each is run in turn with a
 * yardstick inside the same page, such as an empty request or a message channel. The limits apply
 * to the absolute figures; the ratios are printed to show whether a change lies in the bridge or
 * in the machine.
 */
import { launchApp } from "@test/support/app";
import { launchBareApp } from "@test/window/shell/bare-app";
import { expect, it } from "vitest";
import { median } from "./timing";

const ROUNDS = 9;
const CALLS = 500;
const EVENTS = 20_000;

/** The medians of two measurements that take turns. */
async function inTurns(measure: () => Promise<number>, measureYardstick: () => Promise<number>) {
  const rounds: { ms: number; ratio: number }[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    const ms = await measure();
    // Each ratio pairs two neighbouring measurements, so the median ratio need not equal the ratio
    // of the medians.
    rounds.push({ ms, ratio: ms / (await measureYardstick()) });
  }
  return { ms: median(rounds.map(({ ms }) => ms)), ratio: median(rounds.map(({ ratio }) => ratio)) };
}

it("answers a call", async () => {
  const { page } = await launchApp({ ignoreNetwork: true });
  const timeEach = (kind: "call" | "request", count: number) =>
    page.evaluate(
      async ([kind, count]) => {
        const start = performance.now();
        // One call starts only when the last has been answered, so the result is the time of a
        // round trip and not of many at once.
        for (let done = 0; done < count; done++) {
          await (kind === "call" ? oruDesktop.system.getVersion() : fetch("/nothing"));
        }
        return (performance.now() - start) / count;
      },
      [kind, count] as const,
    );
  const { ms, ratio } = await inTurns(
    () => timeEach("call", CALLS),
    () => timeEach("request", CALLS / 10),
  );
  console.info(`a call and its reply: ${ms.toFixed(2)} ms, ${ratio.toFixed(2)} times an empty HTTP request`);
  expect(ms).toBeLessThan(0.4);
});

it("delivers events in order", async () => {
  const { page, inHost } = await launchBareApp({ ignoreNetwork: true });
  await inHost(({ shell }, count) => {
    // The call that starts the events is also their end: all are sent before the handler returns,
    // so its reply should arrive behind the last one.
    shell.ipc.handle("system:get-version", () => {
      for (let index = 0; index < count; index++) shell.ipc.broadcast("event:oru", { type: "delta", index });
    });
  }, EVENTS);

  const fromHost = () =>
    page.evaluate(async (count) => {
      let next = 0;
      const undo = oruDesktop.onEvent((event) => {
        // Only the expected number moves the count on. If event 5 is lost or comes after event 6,
        // the count cannot reach 20,000 and the round fails.
        if (Reflect.get(event, "index") === next) next++;
      });
      const start = performance.now();
      await oruDesktop.system.getVersion();
      // Comes before the check, so that a failed round leaves no listener behind either.
      undo();
      if (next !== count) throw new Error(`Only ${next} events came in order`);
      return performance.now() - start;
    }, EVENTS);
  const withinPage = () =>
    page.evaluate(async (count) => {
      const { port1, port2 } = new MessageChannel();
      const start = performance.now();
      for (let index = 1; index <= count; index++) port1.postMessage({ type: "delta", index });
      await new Promise<void>((resolve) => {
        // Setting onmessage also starts the port; until then the messages wait in its queue.
        port2.onmessage = ({ data }) => data.index === count && resolve();
      });
      return performance.now() - start;
    }, EVENTS);

  const { ms, ratio } = await inTurns(fromHost, withinPage);
  // 20,000 events in 400 ms are 50,000 a second. The limit of 35,000 allows about 571 ms.
  const perSecond = Math.round((EVENTS / ms) * 1000);
  console.info(`${perSecond} events a second, in ${ratio.toFixed(2)} times the time of a message channel`);
  expect(perSecond).toBeGreaterThan(35_000);
});

it.each(["text", "small records"])("lets a call follow 10 MB of %s", async (kind) => {
  const { page, inHost } = await launchBareApp({ ignoreNetwork: true });
  await inHost(({ shell }, kind) => {
    const record = (id: number) => ({
      id,
      name: `file-${id}.ts`,
      path: `src/area/file-${id}.ts`,
      size: id * 7,
      kind: "file",
      open: false,
    });
    // Made once, outside the handlers, so that building it is not timed. The text is 24 characters
    // 420,000 times, or 10.08 million.
    const large =
      kind === "text"
        ? "a line of text, no more\n".repeat(420_000)
        : Array.from({ length: 92_000 }, (_, id) => record(id));
    shell.ipc.handle("settings:get-all", () => large);
    shell.ipc.handle("system:get-version", () => "1");
  }, kind);

  const delayOfNextCall = () =>
    page.evaluate(async () => {
      const start = performance.now();
      // Both calls leave in the same turn, the large one first, and the time ends when both
      // answers are in.
      const [large] = await Promise.all([oruDesktop.settings.getAll(), oruDesktop.system.getVersion()]);
      // Kept for throughJson, which therefore has to run second, as it does in inTurns.
      Reflect.set(window, "large", large);
      return performance.now() - start;
    });
  const throughJson = () =>
    page.evaluate(() => {
      const start = performance.now();
      JSON.parse(JSON.stringify(Reflect.get(window, "large")));
      return performance.now() - start;
    });

  const { ms, ratio } = await inTurns(delayOfNextCall, throughJson);
  console.info(
    `10 MB of ${kind} delay a call by ${ms.toFixed(0)} ms, ${ratio.toFixed(1)} times JSON and back`,
  );
  expect(ms).toBeLessThan(100);
});
