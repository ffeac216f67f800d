import { join } from "node:path";
import { oruScope } from "../stand-ins/engine/packages/oru.js";
import { quonStore } from "../stand-ins/engine/packages/quon.js";
import { readJson, skillText, writeFile } from "../stand-ins/engine/packages/store.js";

/** What the demo's catalogue and registry offer. */
export const PUBLISHED_PACKAGES = [
  {
    name: "phased-runs",
    tags: { latest: "2.4.0" },
    type: "extension",
    description:
      "Splits a long job into phases and gives each step an agent of its own. Runs can be paused and picked up again later.",
    author: "tamsin-vale",
    downloads: 48_200,
  },
  {
    name: "exchange-rates",
    tags: { latest: "1.3.2" },
    type: "extension",
    description: "Looks up the exchange rate of any day and hands back the conversion as a table.",
    author: "jonas-brekke",
    downloads: 12_900,
  },
  {
    name: "@harbour/ledger-checks",
    tags: { latest: "0.7.0" },
    type: "skill",
    description: "Teaches the agent to check that every ledger adds up before it calls a change done.",
    author: "mireille-o",
    downloads: 7400,
    skills: { "balance-ledger": "Check that debits and credits add up, to the cent." },
  },
  {
    name: "workbook-tools",
    tags: { latest: "1.1.4" },
    description: "Reads and writes workbooks without losing their formulas.",
    author: "kenji-arai",
    downloads: 5100,
  },
  {
    name: "review-questions",
    tags: { latest: "1.0.3" },
    type: "prompt",
    description: "Twelve questions to ask before a change is merged.",
    author: "adaeze",
    downloads: 1800,
  },
];

const ADD_A_TRIP = `# Add a trip

1. Copy \`trips/lisbon.json\` and name the copy after the place.
2. Enter every amount in **cents**, never as a fraction.
3. Check that the balances add up to zero:

\`\`\`sh
node src/cli.js trips/porto.json
\`\`\``;

const release = (name, version) => ({
  name,
  version,
  skills: PUBLISHED_PACKAGES.find((published) => published.name === name)?.skills,
});

/**
 * `root` may be the project or the home folder, as both keep their skills under `.agents/skills`.
 */
function writeSkill(root, name, description, body) {
  writeFile(join(root, ".agents", "skills", name, "SKILL.md"), skillText(name, description, body));
}

/** Packages for both engines, some of them outdated, and skills and MCP servers. */
export function writePackagesAndSkills(project, home) {
  const oruFolder = join(home, ".oru", "agent");
  const oru = oruScope(oruFolder);
  // 2.3.1 is behind the catalogue's 2.4.0, and 0.6.2 below is behind 0.7.0. `workbook-tools` names
  // its version in the source and is level with the catalogue. The git source has no catalogue
  // entry to go with it.
  oru.add("npm:phased-runs", release("phased-runs", "2.3.1"));
  oru.add("npm:@harbour/ledger-checks", release("@harbour/ledger-checks", "0.6.2"));
  oru.add("npm:workbook-tools@1.1.4", release("workbook-tools", "1.1.4"));
  oru.add("git:code.example/harbour/letters");
  quonStore(home).add(release("@harbour/ledger-checks", "0.6.2"), "^0.6.2");

  writeSkill(project, "add-a-trip", "Add a trip with its people and expenses.", ADD_A_TRIP);
  writeSkill(home, "release-notes", "Write release notes from the commits since the last tag.", "Be brief.");

  const settingsPath = join(oruFolder, "settings.json");
  const mcpServers = { receipts: { command: "receipts-mcp", args: ["--folder", join(home, "receipts")] } };
  // Spreads the present settings first, so that only `mcpServers` is replaced and the other keys
  // stay.
  writeFile(settingsPath, { ...readJson(settingsPath), mcpServers });
  writeFile(join(home, ".quon", "agent", "mcp.json"), {
    mcpServers: { calendar: { command: "calendar-mcp" } },
  });
}
