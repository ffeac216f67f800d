// npm run build
import { addBuild } from "./builds.mjs";
import { ensurePackages } from "./set-up.mjs";

await ensurePackages();
const { build } = await import("./build.mjs");
await addBuild(build);
