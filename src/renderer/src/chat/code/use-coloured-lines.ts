/*
 * Splits code into lines that carry highlighter markup where there is some and plain text
 * elsewhere. The head is coloured during the render; if that is not the whole code, an effect
 * colours all of it in batches and stores them as they come. Each render then picks, line by line,
 * whichever result still fits the current text.
 */
import { useEffect, useMemo, useRef, useState } from "react";
import { hasGrammar, highlightCodeToHtml, highlightInSteps } from "./chat-code-highlight";

/** So much is coloured before the first paint; the rest follows in the background. */
const COLOURED_AT_ONCE_CHARS = 1500;

interface CodeLine {
  text: string;
  /** The highlighter's markup for exactly this text. */
  html?: string;
}

function pair(code: string, markup: string[]): CodeLine[] {
  // The limit leaves out lines without markup: two entries for five lines give two pairs, and none
  // give an empty list.
  return code.split("\n", markup.length).map((text, index) => ({ text, html: markup[index] }));
}

/** Code that grows while it is being coloured keeps the colours it has, and gets another pass afterwards. */
function useBackgroundColours(code: string, language: string, needed: boolean): CodeLine[] {
  const [lines, setLines] = useState<CodeLine[]>([]);
  const [finished, setFinished] = useState<{ code: string; language: string }>();
  const running = useRef(false);

  useEffect(() => {
    // Code that changes during a pass starts no second one. `setFinished` runs this effect again,
    // which then sees that the code has moved on.
    if (!needed || running.current || (finished?.code === code && finished.language === language)) return;

    async function colour() {
      const markup: string[] = [];
      for await (const batch of highlightInSteps(code, language)) {
        markup.push(...batch);
        const fresh = pair(code, markup);
        setLines((earlier) => [...fresh, ...earlier.slice(fresh.length)]);
      }
    }

    running.current = true;
    colour()
      .catch((error) => console.warn("[highlight]", error))
      .finally(() => {
        // Must come before `setFinished`, or the effect that follows would still find a pass
        // running and return. Both also happen after a failure, so the same code is not tried over
        // and over.
        running.current = false;
        setFinished({ code, language });
      });
  }, [code, language, needed, finished]);

  return lines;
}

export function useColouredLines(code: string, language: string): CodeLine[] {
  const head = code.slice(0, COLOURED_AT_ONCE_CHARS);
  const headLines = useMemo(
    () => pair(head, highlightCodeToHtml(head, language)?.split("\n") ?? []),
    [head, language],
  );
  const isComplete = head === code && headLines.length > 0;
  const laterLines = useBackgroundColours(code, language, !isComplete && hasGrammar(language));

  if (isComplete) return headLines;
  // The head may end within a line: its "const a" does not equal the full "const ab = 1", so that
  // line stays plain until the background pass reaches it.
  return code
    .split("\n")
    .map(
      (text, index) => [laterLines[index], headLines[index]].find((line) => line?.text === text) ?? { text },
    );
}
