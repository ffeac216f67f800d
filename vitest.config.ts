import { join } from "node:path";
import { defineConfig } from "vitest/config";
import { alias } from "./scripts/bundles.mjs";
import { ROOT } from "./scripts/project.mjs";

export default defineConfig({
  resolve: { alias: { ...alias, "@test": join(ROOT, "test") } },
  test: {
    // Tests start real programs, often on a busy machine; they wait for conditions, so patience costs nothing.
    testTimeout: 120_000,
    // On a busy machine one stray timing must not fail the whole run. `npm test` names who needed it.
    retry: 1,
    hookTimeout: 60_000,
    expect: { poll: { timeout: 15_000, interval: 25 } },
    // The host tells its console of every engine start; only a failed test needs that.
    silent: "passed-only",
    setupFiles: ["test/support/sandbox.ts", "test/support/page-patience.ts"],
    projects: [
      {
        extends: true,
        test: {
          name: "unit",
          include: ["test/**/*.test.{ts,tsx}"],
          exclude: ["test/window/**"],
          globalSetup: "test/support/build-resources.ts",
        },
      },
      {
        extends: true,
        test: {
          name: "window",
          include: ["test/window/**/*.test.ts"],
          globalSetup: "test/support/build-app.ts",
          // Every window is half a dozen processes.
          maxWorkers: 4,
          testTimeout: 300_000,
          expect: { poll: { timeout: 30_000, interval: 25 } },
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
