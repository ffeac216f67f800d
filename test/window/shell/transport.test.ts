/*
 * Runs the desktop app and checks what passes between its page and its host. Several tests
 * register a handler in the host through inHost, call the matching command from inside the page
 * with evaluate, and compare what came back. All but the last share one app that is launched once,
 * so a handler stays registered for later tests, and the echoing one set up at the start serves
 * two of them. One test goes past the page and sends plain HTTP requests to the local proxy port.
 * The last launches an app of its own against a small development server.
 */
import { once } from "node:events";
import { createServer, request } from "node:http";
import type { AddressInfo } from "node:net";
import { setTimeout as delay } from "node:timers/promises";
import { commandLineOf, descendantsOf } from "@test/support/processes";
import { beforeAll, describe, expect, it, onTestFinished } from "vitest";
import { WebSocketServer } from "ws";
import { type BareApp, launchBareApp } from "./bare-app";

// Any channel will do; these tests send what no schema would let through.
type Loose = (...args: unknown[]) => Promise<unknown>;

let app: BareApp;
beforeAll(async () => {
  app = await launchBareApp({ ignoreNetwork: true });
  // Echoes the arguments as an array, so a call with 1 answers [1].
  await app.inHost(({ shell }) => shell.ipc.handle("oru:prompt", (_caller, args) => args));
});

describe("the line between page and host", () => {
  it("stands before page code and can't be replaced", async () => {
    // Reflect reports a refusal as false, where a plain assignment or delete could throw and end
    // the evaluation.
    const facts = await app.page.evaluate(() => [
      Reflect.set(window, "oruDesktop", 1),
      Reflect.deleteProperty(window, "oruDesktop"),
      Object.isFrozen(oruDesktop.commands),
      oruDesktop.system.platform,
      isSecureContext,
    ]);
    expect(facts).toEqual([false, false, true, process.platform, true]);
  });

  it("keeps what JSON would lose, both ways", async () => {
    const back = await app.page.evaluate(async () => {
      // The repeated part is three UTF-16 units, so this is 2,700,002 units long. It starts with a
      // byte order mark, which UTF-8 decoders drop by default, and ends in half a surrogate pair,
      // which UTF-8 can't encode.
      const long = `\ufeff${"é😀".repeat(900_000)}\ud83d`;
      const sent = [undefined, null, { absent: undefined }, new Uint8Array([0, 255]), "\ud83d", long];
      const got = (await (oruDesktop.commands.prompt as Loose)(...sent)) as typeof sent;
      // The strings are compared inside the page, so the result doesn't depend on how evaluate
      // carries them out. Listing the keys tells a key holding undefined from one that is gone,
      // which toEqual would not.
      return [
        got[0],
        got[1],
        Object.keys(got[2]!),
        [...(got[3] as Uint8Array)],
        got[4] === sent[4],
        got[5] === long,
      ];
    });
    expect(back).toEqual([undefined, null, ["absent"], [0, 255], true, true]);
  });

  it("carries 140 million characters, and the calls behind them in order", async () => {
    // Answering with the length alone keeps the long text to one direction.
    await app.inHost(({ shell }) => shell.ipc.handle("oru:steer", (_caller, [text]) => String(text).length));
    const lengths = await app.page.evaluate(async () => {
      const order: unknown[] = [];
      const steer = oruDesktop.commands.steer as Loose;
      // Both calls start before either is awaited, and each length is pushed when its own answer
      // arrives. The one-character call must not overtake the long one, hence [140e6, 1].
      await Promise.all(["x".repeat(140e6), "y"].map(async (text) => order.push(await steer(text))));
      return order;
    });
    expect(lengths).toEqual([140e6, 1]);
  });

  it("delivers what a handler emits before its answer, in order", async () => {
    await app.inHost(({ shell }) =>
      shell.ipc.handle("oru:abort", ({ page }) => {
        // One long event through page.send, then the numbers 1 to 19,999 through broadcast: 20,000
        // in all. A line that let short messages pass a long one, or kept the two ways of sending
        // apart, would break the order.
        page.send("event:oru", "z".repeat(5e6));
        for (let index = 1; index < 20_000; index++) shell.ipc.broadcast("event:oru", index);
      }),
    );
    const seen = await app.page.evaluate(async () => {
      const events: unknown[] = [];
      const undo = oruDesktop.onEvent((event) => events.push(event));
      await oruDesktop.commands.abort();
      // Listening stops as soon as the answer is there, so an event that came after it would be
      // missing from the count.
      undo();
      return {
        count: events.length,
        inOrder: events.every((event, index) => index === 0 || event === index),
      };
    });
    expect(seen).toEqual({ count: 20_000, inOrder: true });
  });

  it("loses and repeats nothing when the browser's network process ends", async () => {
    await app.inHost(({ shell }) => {
      // Both calls draw from this one counter. Two calls of 200 events give 0 to 399, so a lost or
      // repeated event shows up as a value that differs from its index.
      let emitted = 0;
      shell.ipc.handle("oru:follow-up", async (_caller, [text]) => {
        for (let count = 0; count < 200; count++) {
          shell.ipc.broadcast("event:oru", emitted++);
          // 200 pauses of 10 ms stretch each call over about two seconds, which leaves time for
          // the kills below to fall among the events.
          await new Promise((resolve) => setTimeout(resolve, 10));
        }
        return String(text).length;
      });
    });
    // Not awaited yet, because the processes have to be killed while these calls are running.
    const outcome = app.page.evaluate(async () => {
      const events: unknown[] = [];
      const undo = oruDesktop.onEvent((event) => events.push(event));
      const followUp = oruDesktop.commands.followUp as Loose;
      const lengths = await Promise.all([followUp("x"), followUp("y".repeat(50e6))]);
      undo();
      return { lengths, count: events.length, inOrder: events.every((event, index) => event === index) };
    });
    // Looked up anew at each use, since a restarted process has another pid.
    const networkProcess = () =>
      descendantsOf(app.process.pid!).find((pid) => commandLineOf(pid).includes("NetworkService"));
    for (let time = 0; time < 3; time++) {
      await expect.poll(networkProcess).toBeDefined();
      process.kill(networkProcess()!, "SIGKILL");
      await delay(300);
    }
    expect(await outcome).toEqual({ lengths: [1, 50e6], count: 400, inOrder: true });
    // The reload test below finds "reset" in this list. Losing the network process must not leave
    // one.
    expect(await app.events()).toEqual([]);
  });

  it("fails a call with exactly the handler's message", async () => {
    await app.inHost(({ shell }) =>
      shell.ipc.handle("oru:bash", () => Promise.reject(new Error("not a git repository"))),
    );
    const message = await app.page.evaluate(() =>
      oruDesktop.commands.bash("x").catch((error) => error.message),
    );
    expect(message).toBe("not a git repository");
  });

  it("admits no socket but the injected script's, and keeps that one", async () => {
    const outcome = await app.page.evaluate(
      () =>
        new Promise((resolve) => {
          // The second argument is the subprotocol, here a random one. A refused handshake fires
          // error and never open, so the promise settles either way.
          const socket = new WebSocket(`ws://${location.host}/.socket`, crypto.randomUUID());
          socket.onopen = socket.onerror = (event) => resolve(event.type);
        }),
    );
    expect(outcome).toBe("error");
    // The refused attempt must not have cost the page its own connection.
    expect(await app.page.evaluate(() => (oruDesktop.commands.prompt as Loose)(1))).toEqual([1]);
  });

  it.each([
    ["evil.example", "/", 403],
    ["evil.example", "http://example.com/", 403],
    ["app.oru.localhost", "/..%2fmain%2findex.js", 404],
    ["oru-html.localhost", "/guess/etc/passwd", 407],
    ["scheme.oru.localhost", "/guess/oru-voice%3A%2F%2Fmodel%2Fa", 403],
  ])("refuses another program that asks %s for %s", async (host, path, status) => {
    const commands = descendantsOf(app.process.pid!).map(commandLineOf).join(" ");
    const port = /proxy-server=http:\/\/127.0.0.1:(\d+)/.exec(commands)![1];
    // A connection kept from the last request may just be ending.
    const options = { agent: false, host: "127.0.0.1", port, path, headers: { host } };
    // Only the status counts, so resume() discards the body.
    const answer = await new Promise((resolve, reject) =>
      request(options, (response) => resolve(response.resume().statusCode))
        .on("error", reject)
        .end(),
    );
    expect(answer).toBe(status);
  });

  it("answers the custom scheme in the page and in its workers", async () => {
    const answers = await app.page.evaluate(async () => {
      // The worker posts a failed fetch back as text too, so a failure shows in the comparison
      // instead of leaving the test waiting.
      const source = `fetch("oru-voice://model/w/b%20c").then((r) => r.text()).then(postMessage, (e) => postMessage(String(e)))`;
      const worker = new Worker(URL.createObjectURL(new Blob([source], { type: "text/javascript" })), {
        type: "module",
      });
      const fromWorker = new Promise((resolve) =>
        worker.addEventListener("message", ({ data }) => resolve(data)),
      );
      const missing = await fetch(new Request("oru-voice://model/missing"));
      return [await fromWorker, missing.status, await missing.text()];
    });
    // The %20 is still escaped in the answer, so the address reached the handler undecoded.
    expect(answers).toEqual(["answer to oru-voice://model/w/b%20c", 404, "Not found"]);
  });

  it("ends the old page at a reload and begins another", async () => {
    await app.inHost(({ shell, note }) =>
      shell.ipc.handle("oru:stop", ({ page }) => {
        // The second call registers this on the new page as well, but that page is still alive at
        // the end, so one note is expected.
        page.onDestroyed(() => note(`gone ${page.id}`));
        return page.id;
      }),
    );
    const first = await app.page.evaluate(() => oruDesktop.oru.stop());
    await app.page.reload();
    expect(await app.page.evaluate(() => oruDesktop.oru.stop())).not.toBe(first);
    expect(await app.events()).toEqual(["reset", `gone ${first}`]);
  });
});

it("in development serves the page server's files and socket under the same origin", async () => {
  const server = createServer((_request, response) =>
    response.setHeader("content-type", "text/html").end("in development"),
  );
  new WebSocketServer({ server }).on("connection", (socket) => socket.send("update"));
  // Port 0 lets the system choose a free port, so the address can be built only after "listening".
  await once(server.listen(0, "127.0.0.1"), "listening");
  onTestFinished(() => void server.close());
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;

  const { page } = await launchBareApp({ env: { ORU_DESKTOP_DEV_SERVER_URL: address } });
  const seen = await page.evaluate(async () => {
    const socket = new WebSocket(`ws://${location.host}/`);
    const message = await new Promise((resolve) =>
      socket.addEventListener("message", ({ data }) => resolve(data)),
    );
    return [location.origin, document.body.textContent, message, typeof oruDesktop];
  });
  // The page keeps the app's origin although its files and socket come from the local server.
  expect(seen).toEqual(["http://app.oru.localhost", "in development", "update", "object"]);
});
