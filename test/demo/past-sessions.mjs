/*
 * Writes a few earlier conversations for a project, each dated back from now by its `hoursAgo`.
 * `writePastSessions` walks the list in order and keeps what `writePastSession` returned under the
 * session's name, so that a later fork can point to its parent. A fork must therefore stand after
 * its parent in the list.
 */
import { writePastSession } from "../stand-ins/engine/past-session.js";

const HOUR_MS = 3_600_000;

const SESSIONS = [
  {
    hoursAgo: 120,
    name: "Design the trip file",
    messages: [
      "Design a small file format for the expenses of a trip.",
      'One JSON file for each trip, with amounts in **whole cents**:\n\n```json\n{ "what": "Apartment", "paidBy": "Ana", "cents": 42000 }\n```',
      "What about expenses that only some people share?",
      "Add an optional `sharedBy` list. Without it, everybody shares the expense.",
    ],
  },
  {
    hoursAgo: 50,
    kind: "quon",
    name: "Review the balances",
    messages: [
      "Review src/balances.js before I merge it.",
      "It reads well. Two things to consider:\n\n1. A misspelt `paidBy` gives `NaN` instead of an error.\n2. Nothing checks that the balances add up to zero.",
    ],
  },
  {
    hoursAgo: 26,
    forkOf: "Design the trip file",
    messages: [
      "How should the command line format amounts?",
      "Use `Intl.NumberFormat` with the trip's currency. It knows every symbol and where it goes.",
    ],
  },
  {
    hoursAgo: 3,
    name: "Settle up with few payments",
    messages: [
      "Could we suggest the fewest payments that settle a trip?",
      "Yes. Let the largest debtor pay the largest creditor, and repeat. That never takes more than one payment fewer than there are people.",
    ],
  },
];

export function writePastSessions(cwd, env) {
  const files = new Map();
  for (const { hoursAgo, forkOf, ...session } of SESSIONS) {
    const time = Date.now() - hoursAgo * HOUR_MS;
    // The fork of 26 hours ago finds "Design the trip file" here, stored two rounds earlier.
    // Without `forkOf`, or with a name not written yet, the parent is undefined.
    const parentSession = forkOf && files.get(forkOf);
    files.set(session.name, writePastSession({ ...session, cwd, time, parentSession }, env));
  }
}
