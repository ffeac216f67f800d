import { userWords } from "@shared/sessions/session-preview";
import { MAX_TAG_LENGTH } from "./limits";
import { readFirstUserMessage } from "./session-metadata";

const MIN_TOKEN_LENGTH = 3;
const INTENT_WEIGHT = 2;

const wordSet = (words: string) => new Set(words.trim().split(/\s+/));

const STOPWORDS = wordSet(`
  the and for are but not you your with this that have has had from they them then than will would should
  could can all any our out use using used into over some such only also how what when where which who why
  its his her their about there here just like make made need needs want please help let lets get got see
  now one two new set way via per each more most very much many few these those been being was were does
  did doing done task code file files project app application user expert senior follow following current
  currently must
`);

const INTENT_WORDS = wordSet(`
  fix bug refactor implement feature test tests debug docs documentation design review deploy build setup
  config migrate migration optimize performance security add create remove delete update upgrade rename
  integrate integration rewrite cleanup
`);

/** The words of a text without its code, addresses and paths. */
function proseWords(text: string): string[] {
  return text
    .toLowerCase()
    .replace(/```[\s\S]*?```/g, " ")
    .replace(/`[^`]*`/g, " ")
    .replace(/https?:\/\/\S*/g, " ")
    .split(/\s+/)
    .filter((run) => !run.includes("/"))
    .flatMap((run) => run.split(/[^a-z0-9]+/));
}

function isCandidate(word: string): boolean {
  const fits = word.length >= MIN_TOKEN_LENGTH && word.length <= MAX_TAG_LENGTH;
  return fits && !/^\d+$/.test(word) && !STOPWORDS.has(word);
}

/** The word that scores highest; among equals the longest, then the first. */
export function extractKeyword(text: string): string | null {
  const scores = new Map<string, number>();
  for (const word of proseWords(text).filter(isCandidate)) {
    scores.set(word, (scores.get(word) ?? 0) + (INTENT_WORDS.has(word) ? INTENT_WEIGHT : 1));
  }
  const [best] = [...scores].sort(([a, scoreA], [b, scoreB]) => scoreB - scoreA || b.length - a.length);
  return best?.[0] ?? null;
}

/** A topic word for a session, taken from its first user message; undefined while it has none. */
export async function deriveAutoTag(sessionFilePath: string): Promise<string | null | undefined> {
  const message = await readFirstUserMessage(sessionFilePath);
  return message ? extractKeyword(userWords(message)) : undefined;
}
