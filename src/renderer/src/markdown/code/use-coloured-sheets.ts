import {
  hasGrammar,
  highlightCodeToHtml,
  highlightInSteps,
  LINES_PER_SHEET,
} from "@renderer/syntax/code-highlight";
import { useStaleGuard } from "@renderer/util/use-stale-guard";
import { inBatches } from "@shared/util/batches";
import { useEffect, useMemo, useRef, useState } from "react";

/** A longer sheet, such as minified code, is coloured only in the background. */
const COLOURED_AT_ONCE_CHARS = 2500;

export interface Colours {
  text: string;
  /** The highlighter's markup for exactly this text. */
  html: string;
}

const toSheets = (code: string) =>
  inBatches(code.split("\n"), LINES_PER_SHEET).map((lines) => lines.join("\n"));

/** Without regard to the code before it. */
export function colourAtOnce(text: string, language: string): Colours | undefined {
  const html = text.length <= COLOURED_AT_ONCE_CHARS ? highlightCodeToHtml(text, language) : null;
  return html === null ? undefined : { text, html };
}

/** Code that grows while it is being coloured keeps the colours it has, and gets another pass afterwards. */
function useBackgroundColours(code: string, language: string, needed: boolean): Colours[] {
  const [sheets, setSheets] = useState<Colours[]>([]);
  const [finished, setFinished] = useState<{ code: string; language: string }>();
  const guard = useStaleGuard();
  const isRunning = useRef<() => boolean>(() => false);

  useEffect(() => {
    if (!needed || isRunning.current() || (finished?.code === code && finished.language === language)) return;

    const isOnPage = guard.begin();
    async function colour() {
      const texts = toSheets(code).entries();
      for await (const html of highlightInSteps(code, language)) {
        if (!isOnPage()) return;
        const [index, text] = texts.next().value ?? [0, ""];
        setSheets((known) =>
          known[index]?.html === html ? known : known.toSpliced(index, 1, { text, html }),
        );
      }
    }

    isRunning.current = isOnPage;
    colour()
      .catch((error) => console.warn("[highlight]", error))
      .finally(() => {
        if (!isOnPage()) return;
        guard.drop();
        setFinished({ code, language });
      });
  }, [code, language, needed, finished, guard]);

  return sheets;
}

/** The code in sheets, each with the latest colours known for its place, which may lag behind a growing text. */
export function useColouredSheets(code: string, language: string): { text: string; colours?: Colours }[] {
  const texts = useMemo(() => toSheets(code), [code]);
  const isOneSheet = texts.length === 1;
  const whole = useMemo(
    () => (isOneSheet ? colourAtOnce(code, language) : undefined),
    [isOneSheet, code, language],
  );
  const later = useBackgroundColours(code, language, !whole && hasGrammar(language));
  return texts.map((text, index) => ({ text, colours: whole ?? later[index] }));
}
