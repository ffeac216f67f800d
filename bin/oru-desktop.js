#!/usr/bin/env node
// The `morlex-oru` command: starts the application and stays until it ends. It needs no build and no package.
import { spawn, spawnSync } from "node:child_process";
import { accessSync, constants, existsSync, readFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { fileURLToPath } from "node:url";

const RUNTIME = "oru-runtime";
const LOCATOR_TIMEOUT_MS = 5000;

/**
 * The first `..` drops the file's name and the second `bin`, which leaves the folder that holds
 * package.json.
 */
const root = resolve(fileURLToPath(import.meta.url), "../..");
const { version } = JSON.parse(readFileSync(join(root, "package.json"), "utf8"));

const HELP = `
  morlex-oru v${version} — Your Morlex workspace, with Sefa.

  Usage:
    morlex-oru                Launch the app
    morlex-oru <path>         Launch with workspace directory
    morlex-oru --help         Show this help
    morlex-oru --version      Show version

  Examples:
    morlex-oru                # Launch with default workspace
    morlex-oru ~/my-project   # Launch with specific project
    morlex-oru .              # Launch with current directory

  Install:
    See https://morlex.example/oru/releases for releases
    and build-from-source instructions (private repository access required).

  Compatibility:
    oru-desktop remains an alias for morlex-oru.

  The app requires Oru to be installed:
    curl -fsSL https://oru.example/install.sh | sh
    # or
    npm install -g @vendrel/oru-coding-agent
`;

/**
 * Ends the process, so callers need no return after it.
 */
function fail(...lines) {
  console.error(lines.join("\n"));
  process.exit(1);
}

function findRuntime() {
  const installed = [
    join(root, "node_modules", RUNTIME, `${RUNTIME}.js`),
    join(root, "node_modules/.bin", RUNTIME),
  ];
  // Asked only when neither installed path exists. `stdout` is null if `which` can't be started
  // and empty if it finds nothing; both fail the check below.
  const onPath = () =>
    spawnSync("which", [RUNTIME], { encoding: "utf8", timeout: LOCATOR_TIMEOUT_MS }).stdout?.trim();
  const runtime = installed.find(existsSync) ?? onPath();
  if (runtime && existsSync(runtime)) return runtime;
  fail(
    "Error: The desktop runtime was not found. Please install the application's dependencies:",
    `  cd "${root}" && npm install`,
  );
}

/**
 * A packaged application wins over a build in the root, so a new build isn't started while an
 * `app` folder lies beside it.
 */
function findApplication() {
  const packaged = [join(root, "app"), join(root, "resources/app")].find(existsSync);
  if (packaged) return packaged;
  if (existsSync(join(root, "out/main/index.js"))) return root;
  fail("Error: The application is not built. Run: npm run build");
}

/**
 * With no argument or an option it adds nothing, and a workspace already set in the environment
 * stays in force. A path is made absolute against the current folder and replaces that setting.
 */
function workspaceEnvironment(argument) {
  if (argument === undefined || argument.startsWith("-")) return {};
  const path = resolve(argument);
  if (!existsSync(path)) fail(`Error: Path does not exist: ${path}`);
  return { ORU_DESKTOP_WORKSPACE: path };
}

function launch(firstArgument) {
  // The order matters: Node takes the first entry as the script, and the script takes the next as
  // its application folder.
  const command = [findRuntime(), findApplication(), "--no-sandbox"];
  const env = { ...process.env, ...workspaceEnvironment(firstArgument) };
  const refuse = (error) => fail(`Failed to start Morlex Oru: ${error.message}`);
  try {
    // Node is the program being spawned, so a runtime file without execute permission wouldn't
    // make the spawn fail; this check refuses it first.
    accessSync(command[0], constants.X_OK);
  } catch (error) {
    refuse(error);
  }
  // By this very Node: the PATH may lead to another one, or, at a login, to none.
  const runtime = spawn(process.execPath, command, { env, stdio: ["inherit", "inherit", "inherit", "ipc"] });
  runtime.on("error", refuse);
  // `code` is null when a signal ended the runtime, and the command then exits with 0.
  runtime.on("exit", (code) => process.exit(code ?? 0));
  // Handling these signals turns off Node's default of ending at once, so the command lives on
  // until the runtime's own exit ends it.
  for (const signal of ["SIGINT", "SIGTERM"]) process.on(signal, () => runtime.kill(signal));
}

/**
 * Help and version are found at any position, but only the first argument can name a workspace.
 */
const args = process.argv.slice(2);
if (args.includes("--help") || args.includes("-h")) console.log(HELP);
else if (args.includes("--version") || args.includes("-v")) console.log(version);
else launch(args[0]);
