// What the stand-in engine answers in the demo. Its tool calls show and change the real sample project.
import { readFileSync } from "node:fs";
import { assistantTurns } from "./assistant-turns.mjs";
import { SUBAGENT_PROMPT, subagentTurn, WORKFLOW_PROMPT, workflows } from "./workflows-and-subagents.mjs";

/**
 * The words "cent" and "fix" lead this prompt to the rounding turn below.
 */
export const SUGGESTED_PROMPT = "Splitting €100 between three people loses a cent. Can you fix it?";

/**
 * Files are read when the module loads and relative to it, so the working folder doesn't matter
 * and a missing file fails at once.
 */
const source = (path) => readFileSync(new URL(`sample-project/${path}`, import.meta.url), "utf8");

const think = (text) => ({ think: text, chunk: 6, everyMs: 20 });
const say = (text) => ({ say: text, chunk: 8, everyMs: 16 });
/**
 * The result is the text of the sample file as it was at loading, whatever has changed in the
 * project since.
 */
const read = (path) => ({ name: "read", args: { path }, result: source(path), delayMs: 200 });

/**
 * Besides the arguments to show, this holds the complete new content to write. It is worked out
 * from the sample file, so edits that someone made to the project's copy would be overwritten.
 */
function edit(path, oldText, newText) {
  const write = { path, content: source(path).replace(oldText, newText) };
  return { name: "edit", args: { path, oldText, newText }, write, result: `Edited ${path}`, delayMs: 200 };
}

/**
 * This must equal the line in src/split.js to the letter, including its indentation. Otherwise the
 * replacement finds nothing and the file stays as it was.
 */
const LOSSY = "  return Array.from({ length: people }, () => share);";
/**
 * For 10000 cents and 3 people the share is 3333 and 1 cent is left over, so index 0 gets 3334 and
 * the others 3333.
 */
const EXACT = `  const leftOver = cents - share * people;
  return Array.from({ length: people }, (_, index) => share + (index < leftOver ? 1 : 0));`;

const TEST_OUTPUT = ["✔ splits evenly", "✔ loses no cent", "ℹ pass 2\nℹ fail 0"];
/**
 * Each update repeats the output so far: first one line, then two, then everything, which equals
 * the result.
 */
const testRun = {
  name: "bash",
  args: { command: "npm test" },
  updates: TEST_OUTPUT.map((_, index) => TEST_OUTPUT.slice(0, index + 1).join("\n")),
  everyMs: 300,
  result: TEST_OUTPUT.join("\n"),
};

/**
 * The edit and the test run each have their own words for a refusal. The closing message shows the
 * mended function without the first line of its file, built from the same replacement as the edit,
 * so the two agree.
 */
const fixRounding = [
  think("A lost cent smells of rounding. I should see how a share is worked out and who relies on it."),
  say("Let me look at how the shares are worked out."),
  { tool: [read("src/split.js"), read("src/balances.js")] },
  say("`split` rounds every share down and drops the remainder. I'll hand those cents out instead."),
  {
    tool: edit("src/split.js", LOSSY, EXACT),
    ifDenied: [say(`I left the file alone. This would replace its last line:\n\n\`\`\`js\n${EXACT}\n\`\`\``)],
  },
  {
    tool: testRun,
    ifDenied: [say("The fix is in `src/split.js`. Run `npm test` when you want to check it.")],
  },
  say(`The shares now always add up to the bill. The left-over cents go to the first people, one each:

\`\`\`js
${source("src/split.js").replace(LOSSY, EXACT).split("\n").slice(1).join("\n")}\`\`\`

| Bill | People | Before | After |
|---|---:|---|---|
| €100.00 | 3 | 33.33, 33.33, 33.33 | **33.34**, 33.33, 33.33 |
| €0.05 | 2 | 0.02, 0.02 | **0.03**, 0.02 |
| €90.00 | 3 | 30.00 each | 30.00 each |

Both tests pass, and \`balances\` needed no change.`),
];

/**
 * Planning only reads; no step here edits a file or runs a command.
 */
const plan = [
  think("Read-only for now: find the cause and lay out the steps."),
  { tool: read("src/split.js") },
  say(`## Plan

\`split\` in \`src/split.js\` rounds every share down, so up to one cent for each person goes missing.

1. Work out the remainder after the even shares.
2. Give one extra cent to each of the first people until it is used up.
3. Run \`npm test\`; "loses no cent" should turn green.

**Risk:** whoever is listed first always pays the extra cent.`),
];

/**
 * The option that the user picks in the dialog fills the placeholder in the last step.
 */
const chooseCurrency = [
  say("Trips without a currency need a default."),
  {
    dialog: {
      method: "select",
      title: "Which currency should be the default?",
      options: ["EUR", "USD", "CNY"],
    },
  },
  say(' To use it, write `trip.currency ?? "{{answer}}"` in `src/cli.js`.'),
];

const overview = [
  think("I'll start from the README and the core module, then suggest where to go next."),
  { tool: [read("README.md"), read("src/balances.js")] },
  say(`**Fairshare** works out who owes what after a trip.

| File | What it does |
|---|---|
| \`src/split.js\` | Divides one expense into shares |
| \`src/balances.js\` | Adds up what each person paid and owes |
| \`src/cli.js\` | Prints the result for a trip file |

My answers in this demo are scripted. Try one of these:

- ${SUGGESTED_PROMPT}
- Add a default currency.
- ${SUBAGENT_PROMPT}
- \`${WORKFLOW_PROMPT}\``),
];

/**
 * Turns go from narrow to general, and their order matters. A planning prompt that also mentions a
 * fix meets the plan first, and one about a currency and tests meets the currency question. The
 * last turn has no pattern and takes what is left; the one-shot answers follow the same order.
 */
export const demoScript = {
  turns: [
    ...assistantTurns,
    { match: "^/help", steps: [{ local: `Try: ${SUGGESTED_PROMPT}` }] },
    { match: "^You are in read-only planning mode", steps: plan },
    subagentTurn,
    { match: "currency", flags: "i", steps: chooseCurrency },
    { match: "\\b(fix|bug|cents?|round\\w*|tests?)\\b", flags: "i", steps: fixRounding },
    { steps: overview },
  ],
  workflows,
  oneShots: [
    { match: "commit subject", text: "fix: hand out left-over cents when splitting", delayMs: 600 },
    { text: "1. Hand out the remainder in `split`, one cent each.\n2. Run `npm test`.", delayMs: 600 },
  ],
};
