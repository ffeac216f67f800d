// npm run credentials: tells where the assistant's keys are found, and never a key.
import { join } from "node:path";
import { ROOT } from "./project.mjs";
import { ensurePackages } from "./set-up.mjs";

await ensurePackages();

const { runnerImport } = await import("vite");
const { alias } = await import("./bundles.mjs");
const { module } = await runnerImport(join(ROOT, "src/main/assistant/credential-report.ts"), {
  configFile: false,
  resolve: { alias },
});
await module.reportCredentials();
