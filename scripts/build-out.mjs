import { build } from "./build.mjs";
import { OUT_DIR } from "./project.mjs";

await build(OUT_DIR);
