/*
 * Builds a minimal app around the shell and lets tests run functions inside its host process. The
 * build happens once when the module is loaded, and each launch uses the same folder. A call
 * travels as one JSON line over standard input, and its answer comes back as one line on standard
 * output, matched by id.
 */
import { cpSync, mkdirSync, readFileSync, symlinkSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { createInterface } from "node:readline";
import { isObject } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";
import { type LaunchOptions, launchApp } from "@test/support/app";
import { tempDir } from "@test/support/sandbox";
import { build } from "vite";
import { inject } from "vitest";
import { hostBundle } from "../../../scripts/bundles.mjs";
import { ROOT } from "../../../scripts/project.mjs";
import type { BareHost } from "./bare-host";

/** The bare host, the real injected script, and an empty page under the real page's content policy. */
async function buildBareApp(): Promise<string> {
  const outDir = tempDir("out");
  const config = hostBundle(outDir);
  // Only the entry is swapped, so the bare host is bundled just as the real one is.
  await build({
    ...config,
    build: { ...config.build, ssr: "test/window/shell/bare-host.ts", emptyOutDir: false },
  });
  writeFileSync(join(outDir, "main/index.js"), `import "./bare-host.js";`);
  writeFileSync(join(outDir, "package.json"), `{"type":"module"}`);
  // Packages left out of the bundle are looked up from this folder upwards, and it lies outside
  // the project.
  symlinkSync(join(ROOT, "node_modules"), join(outDir, "node_modules"));
  cpSync(join(inject("outDir"), "preload"), join(outDir, "preload"), { recursive: true });

  const page = readFileSync(join(ROOT, "src/renderer/index.html"), "utf8");
  const policy = /<meta\s+http-equiv[^>]+>/.exec(page)![0];
  mkdirSync(join(outDir, "renderer"));
  writeFileSync(
    join(outDir, "renderer/index.html"),
    `<!doctype html>${policy}<body style="margin:0;height:100vh">`,
  );
  return outDir;
}

export const bareOutDir = await buildBareApp();

export type BareApp = Awaited<ReturnType<typeof launchBareApp>>;

export async function launchBareApp(options: LaunchOptions = {}) {
  const app = await launchApp({ ...options, outDir: bareOutDir });
  const waiting = new Map<unknown, (answer: Record<string, unknown>) => void>();
  createInterface(app.process.stdout!).on("line", (line) => {
    const answer = parseJson(line);
    // Other output of the host is skipped: a line counts only if it is an object with a known id.
    if (isObject(answer)) waiting.get(answer.id)?.(answer);
  });

  /** Runs a function in the host, as `page.evaluate` does in the page. */
  function inHost<Result, Argument>(
    run: (host: BareHost, argument: Argument) => Result,
    argument?: Argument,
  ) {
    return new Promise<Awaited<Result>>((resolve, reject) => {
      // Answered calls stay in the map, so its size keeps growing and gives the ids 0, 1, 2.
      // Deleting entries would hand out an id twice.
      const id = waiting.size;
      waiting.set(id, ({ value, error }) =>
        error ? reject(new Error(String(error))) : resolve(value as Awaited<Result>),
      );
      // The function is sent as source text, so it cannot use variables around it; what it needs
      // must come in as a JSON argument.
      app.process.stdin!.write(`${JSON.stringify({ id, source: String(run), argument })}\n`);
    });
  }

  return {
    ...app,
    inHost,
    events: () => inHost(({ events }) => events),
    setBody: (html: string) =>
      app.page.evaluate((body) => {
        document.body.innerHTML = body;
      }, html),
  };
}
