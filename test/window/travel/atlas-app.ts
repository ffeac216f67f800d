import { cpSync, mkdtempSync, rmSync } from "node:fs";
import { join } from "node:path";
import { build } from "vite";
import { inject, onTestFinished } from "vitest";
import { pageBundle } from "../../../scripts/bundles.mjs";
import { ROOT } from "../../../scripts/project.mjs";

/** This run's application, with journeys built into its page. It finds its resources only from within the project. */
export async function buildAtlasApp(): Promise<string> {
  const outDir = mkdtempSync(join(ROOT, "out-test-"));
  onTestFinished(() => rmSync(outDir, { recursive: true, force: true }));
  for (const part of ["main", "preload"]) {
    cpSync(join(inject("outDir"), part), join(outDir, part), { recursive: true });
  }
  const define = { "import.meta.env.VITE_JOURNEY_ATLAS": JSON.stringify("true") };
  await build({ ...pageBundle(outDir), define, mode: "production" });
  return outDir;
}
