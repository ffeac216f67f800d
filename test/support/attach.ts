import { once } from "node:events";
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { type ConnectOverCDPTransport, chromium, type Page } from "playwright-core";
import { vi } from "vitest";
import { WebSocket } from "ws";

export const START_TIMEOUT_MS = 45_000;
/** For an element. A machine that runs several whole test runs still shows it by then. */
const ELEMENT_TIMEOUT_MS = 60_000;

/** Where a browser that was given a debugging port notes it. */
export const portFile = (profileDir: string) => join(profileDir, "DevToolsActivePort");

function debuggingAddress(profileDir: string): string | undefined {
  if (!existsSync(portFile(profileDir))) return undefined;
  const [port, path] = readFileSync(portFile(profileDir), "utf8").split("\n");
  return path && `ws://127.0.0.1:${port}${path}`;
}

export interface AttachOptions {
  /** Playwright makes every page believe that it is focused and seen; this keeps it from that. */
  realFocus?: boolean;
  /** Playwright is sent a copy of all traffic, which makes huge calls crawl; with this it sees no requests. */
  ignoreNetwork?: boolean;
}

function adjusted(message: { method?: string }, { realFocus, ignoreNetwork }: AttachOptions): object {
  if (realFocus && message.method === "Emulation.setFocusEmulationEnabled")
    return { ...message, params: { enabled: false } };
  if (ignoreNetwork && message.method === "Network.enable") return { ...message, method: "Network.disable" };
  return message;
}

async function connect(address: string, options: AttachOptions): Promise<ConnectOverCDPTransport> {
  const socket = new WebSocket(address, { perMessageDeflate: false, maxPayload: 0 });
  const transport: ConnectOverCDPTransport = {
    send: (message) => socket.send(JSON.stringify(adjusted(message, options))),
    close: () => socket.close(),
  };
  // Each in a turn of its own, as Playwright's own transport delivers them.
  socket.on("message", (data) => setImmediate(() => transport.onmessage?.(JSON.parse(String(data)))));
  socket.on("close", () => setImmediate(() => transport.onclose?.()));
  socket.on("error", () => {});
  await once(socket, "open");
  return transport;
}

/** Attaches Playwright to the page of the browser that runs, or is about to run, on a profile. */
export async function attachToPage(profileDir: string, options: AttachOptions = {}): Promise<Page> {
  const transport = await vi.waitUntil(
    () => {
      const address = debuggingAddress(profileDir);
      // A browser that was killed may have left its address, which is given up for that of the next.
      return address ? connect(address, options).catch(() => undefined) : undefined;
    },
    { timeout: START_TIMEOUT_MS, interval: 20 },
  );
  // Without Playwright's defaults, downloads and media stay as the host made them.
  const browser = await chromium.connectOverCDP(transport, {
    noDefaults: true,
    isLocal: true,
  });
  const context = browser.contexts()[0]!;
  context.setDefaultTimeout(ELEMENT_TIMEOUT_MS);
  // With a listener, Playwright answers no dialog by itself: those about leaving are the host's,
  // and a test that causes a `confirm` answers it with `page.once("dialog", …)`.
  context.on("dialog", () => {});
  return context.pages()[0] ?? context.waitForEvent("page");
}
