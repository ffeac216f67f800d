// The least that a host in Node must do before its window paints: start the browser, and serve it a page.
// Usage: node empty-host.mjs BROWSER SWITCHES...
import { spawn } from "node:child_process";
import { createServer } from "node:http";

const [browser = "", ...switches] = process.argv.slice(2);

const server = createServer((_request, response) => {
  response.setHeader("content-type", "text/html").end("<!doctype html>.");
}).listen(0, "127.0.0.1", () => {
  const { port } = /** @type {import("node:net").AddressInfo} */ (server.address());
  // The switches name the server, which had no port before. The pipes are the protocol's, over which nothing is said.
  const args = switches.map((text) => text.replaceAll("127.0.0.1:0", `127.0.0.1:${port}`));
  const child = spawn(browser, args, {
    stdio: ["ignore", "ignore", "ignore", "pipe", "pipe"],
  });
  child.on("exit", () => process.exit());
  process.on("SIGTERM", () => child.kill());
});
