/*
 * Pairs each mood's name with the script that an engine follows in it. The moods vary the willing
 * script, except for one that has only its own turn.
 */
import type { EngineScript, Step } from "@test/support/engine-script";

const READ: Step = { tool: { name: "read", args: { path: "a.md" }, delayMs: 500 } };

const COMMAND = { match: "^/note", steps: [{ local: "Noted: {{message}}" }] };

const WILLING: EngineScript = {
  turns: [
    COMMAND,
    { match: "slowly", steps: Array.from({ length: 12 }, () => READ) },
    { steps: [{ say: "Yes." }] },
  ],
  templates: {
    plan: "Make a plan for {{args}}, step by step.",
    review: "Look at every change. «review» {{args}}",
  },
};

const toMessages = (reply: NonNullable<EngineScript["replies"]>[string]): EngineScript => ({
  ...WILLING,
  replies: { prompt: reply, steer: reply, follow_up: reply },
});

/**
 * `satisfies` checks the scripts yet keeps the literal keys, of which `EngineMood` is made; a type
 * annotation would widen them to string.
 */
const MOODS = {
  willing: WILLING,
  "slow to start": { ...WILLING, start: { delayMs: 1500 } },
  "slow to answer": toMessages({ delayMs: 1200 }),
  "taking messages without a word": {
    ...WILLING,
    turns: [COMMAND, { steps: [{ unanswered: true }, { say: "Yes." }] }],
  },
  refusing: toMessages({ delayMs: 400, error: "No key" }),
  "refusing late": { turns: [{ steps: [{ refuse: "No key", afterAccepting: true }] }] },
  "dying of messages": toMessages({ delayMs: 400, exit: 1 }),
  "dying in turns": { ...WILLING, turns: [COMMAND, { steps: [{ say: "Let me" }, { exit: 1 }] }] },
} satisfies Record<string, EngineScript>;

export type EngineMood = keyof typeof MOODS;
/**
 * `randomActions` picks from this list by index, so adding, removing or reordering moods changes
 * what a given seed plays.
 */
export const ENGINE_MOODS = Object.keys(MOODS) as EngineMood[];

export const scriptFor = (mood: EngineMood): EngineScript => MOODS[mood];
