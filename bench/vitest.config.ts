import { defineConfig } from "vitest/config";
import { ROOT } from "../scripts/project.mjs";
import tests from "../vitest.config.ts";

export default defineConfig({
  root: ROOT,
  resolve: tests.resolve,
  test: {
    ...tests.test,
    projects: undefined,
    include: ["bench/**/*.bench.ts"],
    globalSetup: "test/support/build-app.ts",
    setupFiles: ["test/support/sandbox.ts", "bench/quiet.ts"],
    // A measurement needs the machine to itself.
    fileParallelism: false,
    testTimeout: 300_000,
    // A frame that the machine itself delayed isn't late again; what our code delays is late each time.
    retry: 2,
    disableConsoleIntercept: true,
  },
});
