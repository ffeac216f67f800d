import { mkdtemp, rm } from "node:fs/promises";
import { join } from "node:path";
import type { TestProject } from "vitest/node";
import { build } from "../../scripts/build.mjs";
import { ROOT } from "../../scripts/project.mjs";

declare module "vitest" {
  interface ProvidedContext {
    outDir: string;
  }
}

/** Builds into a folder of this run's own, so that tests never disturb a running application. */
export async function setup(project: TestProject) {
  const outDir = await mkdtemp(join(ROOT, "out-test-"));
  const remove = () => rm(outDir, { recursive: true, force: true });
  await build(outDir).catch(async (error: unknown) => {
    await remove();
    throw error;
  });
  project.provide("outDir", outDir);
  return remove;
}
