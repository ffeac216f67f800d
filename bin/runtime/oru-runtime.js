#!/usr/bin/env node
// oru-runtime APPLICATION [switches]. This process becomes the host. The switches are not passed on:
// the host has no sandbox to turn off, and the browser's always stays on.
import { resolve } from "node:path";
import { pathToFileURL } from "node:url";

const [application] = process.argv.slice(2);
if (!application) {
  console.error("Usage: oru-runtime <application folder>");
  process.exit(1);
}

// A launcher that was killed forwards no signal, but its channel closes.
process.once("disconnect", () => process.kill(process.pid, "SIGTERM"));
process.channel?.unref();

await import(pathToFileURL(resolve(application, "out/main/index.js")).href);
