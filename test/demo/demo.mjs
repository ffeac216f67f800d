// npm run demo: the application on sample workspaces, talking to stand-ins. Nothing of the user's is touched.
import { spawn } from "node:child_process";
import { homedir } from "node:os";
import { join } from "node:path";
import { hostEntry, OUT_DIR } from "../../scripts/project.mjs";
import { runStep } from "../../scripts/run-step.mjs";
import { ensureBuild, ensurePackages, ensurePrograms } from "../../scripts/set-up.mjs";
import { startPackageSite } from "../stand-ins/package-site.js";
import { SUGGESTED_QUESTION } from "./assistant-turns.mjs";
import { SUGGESTED_PROMPT } from "./demo-script.mjs";
import { missingPrograms, startHostedServices } from "./hosted-services.mjs";
import { startJudgmentService } from "./judgment-service.mjs";
import { PUBLISHED_PACKAGES } from "./packages-and-skills.mjs";
import { prepareDemo } from "./prepare-demo.mjs";

await ensurePrograms();
await ensurePackages();
await ensureBuild();

// The key to the user's display stays in the real home folder.
if (process.platform === "linux") process.env.XAUTHORITY ??= join(homedir(), ".Xauthority");

const { root, home, env } = prepareDemo();
Object.assign(
  process.env,
  env,
  await startJudgmentService(),
  (await startPackageSite(PUBLISHED_PACKAGES)).env,
);
if (missingPrograms.length === 0) Object.assign(process.env, (await startHostedServices(env)).env);
else console.log(`There is no hosted workspace: that takes Linux with ${missingPrograms.join(" and ")}.`);
await runStep(process.execPath, [join(import.meta.dirname, "fill-workspaces.mjs")]);

console.log(`The demo keeps its files in ${root}
Documents to drop on a page are in ${join(home, "Documents to drop")}
A household, whose groceries rest on the folder ${join(home, "Household")}, is in Example Family
Messages, people and topics are in the workspace Ada Example, conversations to share in Morlex Enterprise
Try asking: ${SUGGESTED_PROMPT}
Ask Sefa, in the travel agency's workspace: ${SUGGESTED_QUESTION}`);

// A process of its own, since Node reads only at its start which certificates to trust.
const host = spawn(process.execPath, [hostEntry(OUT_DIR)], { stdio: "inherit" });
for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"]) process.on(signal, () => host.kill(signal));
host.on("exit", (code) => process.exit(code ?? 1));
