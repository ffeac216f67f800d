// npm run dev: the page updates in place while you type; the host starts again when it or the bridge changes.
import { spawn } from "node:child_process";
import { once } from "node:events";
import { join } from "node:path";
import { hostEntry, ROOT } from "./project.mjs";
import { ensurePackages, ensurePrograms } from "./set-up.mjs";

const OUT_DIR = join(ROOT, "out-dev");
/** A change in shared code rebuilds two bundles; one restart serves both. */
const RESTART_DELAY_MS = 150;

await ensurePrograms();
await ensurePackages();

const { build, createServer } = await import("vite");
const { hostBundle, pageBundle, preloadBundle } = await import("./bundles.mjs");
const { buildResources } = await import("./build.mjs");

const pageServer = await createServer({ ...pageBundle(OUT_DIR), server: { host: "127.0.0.1" } });
// restartHost reads resolvedUrls, which Vite fills in only once the server listens.
await Promise.all([pageServer.listen(), buildResources()]);

let host;
/**
 * Restarts queue here, so that two never overlap and leave a second host running.
 */
let restarts = Promise.resolve();
let restartTimer;

async function restartHost() {
  if (host) {
    // With its listener still on, the old host's exit would end this process too.
    host.removeAllListeners("exit").kill();
    await once(host, "exit");
  }
  host = spawn(process.execPath, ["--enable-source-maps", hostEntry(OUT_DIR)], {
    stdio: "inherit",
    env: { ...process.env, ORU_DESKTOP_DEV_SERVER_URL: pageServer.resolvedUrls.local[0] },
  });
  // A host that ends by itself takes this process along with its code; ended by a signal it has
  // none, which gives 0.
  host.on("exit", (code) => process.exit(code ?? 0));
}

/**
 * Bundles still without a first build. The host starts once both have one; from then on the set is
 * empty and each rebuild schedules a restart.
 */
const unbuilt = new Set([hostBundle, preloadBundle]);
for (const bundle of [...unbuilt]) {
  const config = bundle(OUT_DIR);
  const watcher = await build({ ...config, build: { ...config.build, watch: {} } });
  watcher.on("event", ({ code }) => {
    if (code !== "BUNDLE_END") return;
    unbuilt.delete(bundle);
    if (unbuilt.size > 0) return;
    clearTimeout(restartTimer);
    restartTimer = setTimeout(() => {
      restarts = restarts.then(restartHost);
    }, RESTART_DELAY_MS);
  });
}

for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"]) {
  // With a host running, its exit listener ends this process afterwards.
  process.on(signal, () => (host ? host.kill(signal) : process.exit()));
}
