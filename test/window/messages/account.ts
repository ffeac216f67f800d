// Where every message has to be in the end. Each carries a «mark»; some share one.
import type { Said } from "./said";

export interface Sent {
  /** As typed. What had come back into the composer before stands in front of it. */
  text: string;
  picture?: boolean;
  /** The file of the conversation on view, unless it had none yet. */
  conversation?: string;
}

export interface Found {
  /** What the user has said in each conversation, by its file. */
  conversations: Record<string, Said[]>;
  /** The commands that ran without a turn. */
  ran: string[];
  /** The composers of all projects. */
  unsent: string[];
}

export const marksOf = (text: string): string[] =>
  text.replaceAll("/review", "«review»").match(/«[^»]*»/g) ?? [];

function tally(texts: string[]): Map<string, number> {
  const counts = new Map<string, number>();
  for (const mark of texts.flatMap(marksOf)) counts.set(mark, (counts.get(mark) ?? 0) + 1);
  return counts;
}

export function faults(sent: Sent[], { conversations, ran, unsent }: Found): string[] {
  const said = Object.values(conversations).flat();
  const wanted = tally(sent.map(({ text }) => text));
  const found = tally([...said.map(({ text }) => text), ...ran, ...unsent]);
  const miscounted = [...new Set([...wanted.keys(), ...found.keys()])].flatMap((mark) => {
    const [want, have] = [wanted.get(mark) ?? 0, found.get(mark) ?? 0];
    if (want === have) return [];
    return `${mark} was sent ${want} times, and is there ${have} times`;
  });
  return [
    ...miscounted,
    ...Object.entries(conversations).flatMap(([file, messages]) => misplaced(sent, file, messages)),
  ];
}

/** Each message of a conversation is looked for behind the one before it. */
function misplaced(sent: Sent[], file: string, said: Said[]): string[] {
  let rest = sent.filter(({ conversation = file }) => conversation === file);
  return said.flatMap(({ text, pictures }) => {
    const mark = marksOf(text).at(-1);
    if (!mark) return [];
    const place = rest.findIndex((message) => marksOf(message.text).at(-1) === mark);
    if (place < 0) return `${mark} is in the wrong conversation, or behind a later message`;
    const { picture } = rest[place]!;
    rest = rest.slice(place + 1);
    return picture && pictures === 0 ? `${mark} has lost its picture` : [];
  });
}
