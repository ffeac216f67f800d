import { writeFileSync } from "node:fs";
import { build } from "./build.mjs";
import { BUILD_STAMP, OUT_DIR } from "./project.mjs";

await build(OUT_DIR);
writeFileSync(BUILD_STAMP, "");
