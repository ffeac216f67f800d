// Three projects, so that the host can't see the DOM and the page can't see Node.
import { spawnSync } from "node:child_process";
import { packageCommand, ROOT } from "./project.mjs";

const PROJECTS = ["src/main", "src/renderer", "."];

const reports = PROJECTS.map((project) =>
  spawnSync(process.execPath, [packageCommand("typescript", "tsc"), "--project", project], {
    cwd: ROOT,
    encoding: "utf8",
  }),
);
// A fault in shared code is found by every project; say it once.
const faults = new Set(reports.flatMap(({ stdout, stderr }) => `${stdout}${stderr}`.split(/\n(?=\S)|\n$/)));
for (const fault of faults) if (fault) console.log(fault);
process.exitCode = reports.every(({ status }) => status === 0) ? 0 : 1;
