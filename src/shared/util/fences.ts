// What somebody else wrote stands in a message between two lines of backticks, as in Markdown, and is drawn as code.
// So it can't pass for the message's own words.

/** The fence is longer than any that the text itself holds. */
export function fence(text: string): string {
  let longest = 2;
  for (const [run] of text.matchAll(/`+/g)) longest = Math.max(longest, run.length);
  const line = "`".repeat(longest + 1);
  return `${line}\n${text}\n${line}`;
}

const FENCED = /^(`{3,})\n([\s\S]*?)\n\1$/gm;

/** The message by turns: its own words, then what was fenced. */
export function splitAtFences(message: string): string[] {
  const pieces: string[] = [];
  let end = 0;
  for (const { index, 0: whole, 2: text = "" } of message.matchAll(FENCED)) {
    pieces.push(message.slice(end, index), text);
    end = index + whole.length;
  }
  return [...pieces, message.slice(end)];
}
