import type { AppState } from "@renderer/store/app-state";
import { useAppStore } from "@renderer/store/app-store";
import type { ChatMessage } from "@renderer/transcript/chat-types";
import { addedLines } from "@renderer/transcript/unsaid-lines";
import { splitMarkdown } from "@shared/markdown/split-markdown";
import { useEffect, useState } from "react";
import { spokenWords } from "./spoken-words";

/** The rest of a long answer is there to be read at the listener's own pace. */
const MAX_SPOKEN_CHARS = 600;
/** More than that with its marks and addresses, which are taken out. */
const MAX_READ_CHARS = 6000;

/** Only what was added at the end; a history that arrives is no news. */
function newLines({ messages }: AppState, before: AppState): ChatMessage[] {
  if (messages === before.messages) return [];
  const added = addedLines(messages, before.messages);
  const previous = before.messages.findLast(({ unsaid }) => !unsaid);
  if (previous ? !messages.includes(previous) : added.length > 1) return [];
  return added.filter(({ role }) => role === "assistant" || role === "system");
}

function spokenText({ content }: ChatMessage): string {
  const prose = splitMarkdown(content).flatMap(({ kind, text }) => (kind === "prose" ? text : []));
  const words = spokenWords(prose.join("\n\n").slice(0, MAX_READ_CHARS));
  return words.length > MAX_SPOKEN_CHARS ? `${words.slice(0, MAX_SPOKEN_CHARS)}…` : words;
}

/** For a live region: says each answer once, when it is complete, without deltas, tool work and code. */
export function AnswerAnnouncer() {
  const [news, setNews] = useState<{ id: string; text: string }>();

  useEffect(
    () =>
      useAppStore.subscribe((state, before) => {
        if (state.messages.length === 0) return setNews(undefined);
        const lines = newLines(state, before);
        const text = lines.map(spokenText).join(" ").trim();
        if (lines[0] && text) setNews({ id: lines[0].id, text });
      }),
    [],
  );

  return news && <p key={news.id}>{news.text}</p>;
}
