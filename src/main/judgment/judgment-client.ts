// Asks the outside judgment service TypeSafe: it answers questions about a state, each with how sure it is.
import { fetchDirect } from "@main/util/direct-fetch";
import { outsideAddress } from "@main/util/outside-addresses";
import { readBounded } from "@main/util/read-bounded";
import { withTimeLimit } from "@main/util/time-limit";
import { parseJson } from "@shared/util/json";
import { z } from "zod";

const MODEL = "ziv-1.13.0";
const MAX_REPLY_BYTES = 1_000_000;

interface ChoiceQuestion {
  type: "choice";
  prompt: string;
  /** The options' labels, by key. */
  options: Record<string, string>;
}

interface NoulQuestion {
  type: "noul";
  prompt: string;
}

type Question = ChoiceQuestion | NoulQuestion;

export const choice = (prompt: string, options: Record<string, string>): ChoiceQuestion => ({
  type: "choice",
  prompt,
  options,
});

/** A yes-or-no question; its answer is the probability of yes. */
export const noul = (prompt: string): NoulQuestion => ({ type: "noul", prompt });

const ANSWERS = {
  choice: z.object({
    choice: z.string(),
    confidence: z.number(),
    probabilities: z.record(z.string(), z.number()),
  }),
  noul: z.object({ noul: z.number() }),
};

type Answers<Questions> = {
  [Name in keyof Questions]: Questions[Name] extends { type: infer Type extends keyof typeof ANSWERS }
    ? z.infer<(typeof ANSWERS)[Type]>
    : never;
};

interface Judgment<Questions> {
  model: string;
  usage: { input_tokens: number };
  answers: Answers<Questions>;
}

export class JudgmentError extends Error {
  constructor(
    /** The HTTP status; 401 for a refused key. */
    readonly status: number,
  ) {
    super(`The judgment service answered ${status}.`);
  }
}

/** What no header can carry; the error of `fetch` would repeat the key. */
const UNSENDABLE = /[^\t -~]/;

/** One question round is one request, which is never repeated. */
export function createJudgmentClient(apiKey: string, timeoutMs: number) {
  const systemOne = <const Questions extends Record<string, Question>>(
    state: object,
    questions: Questions,
    signal: AbortSignal,
  ) => withTimeLimit(timeoutMs, signal, (limited) => ask(state, questions, limited));

  async function ask<Questions extends Record<string, Question>>(
    state: object,
    questions: Questions,
    signal: AbortSignal,
  ): Promise<Judgment<Questions>> {
    if (UNSENDABLE.test(apiKey.trim())) throw new JudgmentError(401);
    // Another address must not get the key.
    const response = await fetchDirect(`${outsideAddress("typeSafeService")}/system-one`, {
      method: "POST",
      headers: { authorization: `Bearer ${apiKey}`, "content-type": "application/json" },
      body: JSON.stringify({ model: MODEL, state, questions }),
      signal,
    });
    if (!response.ok) {
      await response.body?.cancel();
      throw new JudgmentError(response.status);
    }
    const reply = z.object({
      model: z.string(),
      usage: z.object({ input_tokens: z.number() }),
      answers: z.object(
        Object.fromEntries(Object.entries(questions).map(([name, { type }]) => [name, ANSWERS[type]])),
      ),
    });
    const body = await readBounded(response, MAX_REPLY_BYTES);
    // The error of a plain parser would quote the reply, which may hold what was sent.
    return reply.parse(parseJson(String(body))) as unknown as Judgment<Questions>;
  }

  return { systemOne };
}
