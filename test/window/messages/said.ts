import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";

export interface Said {
  text: string;
  pictures: number;
}

interface Line {
  message?: { role: string; content: { type: string; text?: string }[] };
}

function userMessagesIn(file: string): Said[] {
  // The last piece is empty, or a line still being written.
  const lines = readFileSync(file, "utf8").split("\n").slice(0, -1);
  return lines.flatMap((line) => {
    const { message }: Line = JSON.parse(line);
    if (message?.role !== "user") return [];
    const text = message.content.map((block) => block.text ?? "").join("");
    return { text, pictures: message.content.filter(({ type }) => type === "image").length };
  });
}

/** What the user has said in each conversation below a folder, by its file. */
export function saidIn(folder: string): Record<string, Said[]> {
  const names = readdirSync(folder, { recursive: true, encoding: "utf8" });
  const files = names.filter((name) => name.endsWith(".jsonl")).map((name) => join(folder, name));
  return Object.fromEntries(files.map((file) => [file, userMessagesIn(file)]));
}
