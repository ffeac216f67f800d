// npm run build
import { addBuild } from "./builds.mjs";
import { showWork } from "./run-step.mjs";
import { ensurePackages, nameRefusedWrites } from "./set-up.mjs";

await ensurePackages();
/**
 * Imported only now: build.mjs loads vite at once, which needs the packages to be there.
 */
const { build } = await import("./build.mjs");
await nameRefusedWrites(() => showWork("Building the application", () => addBuild(build)));
