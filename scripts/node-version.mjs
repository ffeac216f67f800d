// Looked at before anything else: an older Node and its npm fail with messages that don't tell why.
import { readFileSync } from "node:fs";

const { engines } = JSON.parse(readFileSync(new URL("../package.json", import.meta.url), "utf8"));
const needed = engines.node.replace(">=", "");

export const isOlder = (version, than) => version.localeCompare(than, "en", { numeric: true }) < 0;

if (isOlder(process.versions.node, needed)) {
  const remedy =
    process.platform === "linux"
      ? // Debian's own npm can install neither our packages nor the newest npm.
        "Run this, then try again in a new terminal:\n  sudo npm install --global node@22 npm@10"
      : "Get it from https://nodejs.org, then try again in a new terminal.";
  console.error(`Morlex Oru needs Node ${needed} or later, and this is ${process.versions.node}. ${remedy}`);
  process.exit(1);
}
