// Something to review in the demo, and somewhere to send it: a bare repository and the stand-in `gh` play GitHub.
import { appendFileSync, mkdirSync, readFileSync, symlinkSync, writeFileSync } from "node:fs";
import { delimiter, join } from "node:path";
import { fileURLToPath } from "node:url";

const NEXT_TRIP = {
  currency: "EUR",
  people: ["Ana", "Ben"],
  expenses: [{ what: "Ferry to Pico", paidBy: "Ben", cents: 760 }],
};

/** Pushes the main branch, and adds to `env` what leads git and `gh` to the stand-ins. */
export function publishProject(git, env) {
  const hosting = join(env.HOME, "git-hosting");
  const bin = join(hosting, "bin");
  mkdirSync(bin, { recursive: true });
  writeFileSync(join(hosting, "state.json"), JSON.stringify({ pullRequests: [], failures: [] }));
  // Windows would not run the script; there the demo ends with the push.
  if (process.platform !== "win32")
    symlinkSync(fileURLToPath(new URL("../stand-ins/gh/gh.mjs", import.meta.url)), join(bin, "gh"));
  Object.assign(env, { STANDIN_GH: hosting, PATH: bin + delimiter + (env.PATH ?? process.env.PATH) });
  publishRepository(git, env, "fairshare");
}

/** Once the project is published, further repositories can be. */
export function publishRepository(git, { STANDIN_GH: hosting }, name) {
  const repository = `fairshare-demo/${name}.git`;
  git("init", "--quiet", "--bare", "--initial-branch=main", join(hosting, repository));
  git("config", `url.${hosting}/.insteadOf`, "https://github.com/");
  git("remote", "add", "origin", `https://github.com/${repository}`);
  git("push", "--quiet", "--set-upstream", "origin", "main");
}

/** A branch with two edited files and a new one. */
export function startNextChange(git, project) {
  git("switch", "--quiet", "--create", "before-the-next-trip");
  const cli = join(project, "src", "cli.js");
  const withUsage = readFileSync(cli, "utf8").replace(
    'const trip = JSON.parse(readFileSync(process.argv[2], "utf8"));',
    `const [file] = process.argv.slice(2);
if (!file) {
  console.error("Usage: node src/cli.js <trip.json>");
  process.exit(1);
}

const trip = JSON.parse(readFileSync(file, "utf8"));`,
  );
  writeFileSync(cli, withUsage);
  appendFileSync(join(project, "README.md"), "\nEach trip is one file in `trips/`.\n");
  writeFileSync(join(project, "trips", "azores.json"), `${JSON.stringify(NEXT_TRIP, null, 2)}\n`);
}
