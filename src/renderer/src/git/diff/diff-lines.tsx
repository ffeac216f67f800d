import { cx } from "@renderer/kit/class-names";
import { getLanguage, highlightCodeToHtml } from "@renderer/syntax/code-highlight";
import { inBatches } from "@shared/util/batches";
import {
  type CSSProperties,
  Fragment,
  memo,
  type RefObject,
  useDeferredValue,
  useEffect,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from "react";
import { flushSync } from "react-dom";
import { useTranslation } from "react-i18next";
import styles from "./diff.module.css";
import type { DiffFile, DiffLine } from "./diff-model";

/** Lines are drawn and coloured a sheet at a time, and only near the screen. */
const LINES_PER_SHEET = 25;
const DRAWN_BEYOND_SCREEN_PX = 400;
/** Some thousands of marked lines, which the browser takes a moment to copy. */
const COPIED_BEYOND_SCREEN_PX = 100_000;
/** The browser needs seconds to lay out one minified line of megabytes. */
const MAX_LINE_CHARS = 5000;
const MAX_COLOURED_SHEET_CHARS = 4000;

const MARKERS = { add: "+", remove: "-", context: " ", hunk: "@" };

/** The sheets in which the selection begins and ends, which may be in another file. */
function markedSheets(table: HTMLTableElement): [number, number] {
  const selection = getSelection();
  const range = selection?.rangeCount ? selection.getRangeAt(0) : null;
  const placeOf = (node: Node, outside: number) => {
    const sheet = node.parentElement?.closest("tbody");
    return sheet && table.contains(sheet) ? Number(sheet.dataset.place) : outside;
  };
  if (!range?.intersectsNode(table)) return [Number.NaN, Number.NaN];
  return [placeOf(range.startContainer, -1), placeOf(range.endContainer, Number.POSITIVE_INFINITY)];
}

/** The places of the sheets to draw. All lines are equally high. */
function useDrawnSheets(ref: RefObject<HTMLTableElement | null>, lineCount: number): number[] {
  const [drawn, setDrawn] = useState<number[]>([]);

  useLayoutEffect(() => {
    const table = ref.current;
    if (!table) return;
    const places = Array.from({ length: Math.ceil(lineCount / LINES_PER_SHEET) }, (_, place) => place);
    const draw = (beyondIfMarked: number) => {
      const { top, height } = table.getBoundingClientRect();
      if (height === 0) return;
      const sheetHeight = (height / lineCount) * LINES_PER_SHEET;
      const [first, last] = markedSheets(table);
      const next = places.filter((place) => {
        const beyond = place >= first && place <= last ? beyondIfMarked : DRAWN_BEYOND_SCREEN_PX;
        const sheetTop = top + place * sheetHeight;
        const isNear = sheetTop + sheetHeight > -beyond && sheetTop < innerHeight + beyond;
        // Without its ends, the selection would be another.
        return isNear || place === first || place === last;
      });
      setDrawn((known) => (String(known) === String(next) ? known : next));
    };
    const measure = () => draw(DRAWN_BEYOND_SCREEN_PX);
    // The browser copies only what is there.
    const drawMarked = () => {
      flushSync(() => draw(COPIED_BEYOND_SCREEN_PX));
      setTimeout(measure);
    };
    measure();
    document.addEventListener("selectionchange", measure);
    document.addEventListener("copy", drawMarked, true);
    // The list grows or shrinks whenever a file above moves this one without any scrolling.
    const resizes = new ResizeObserver(measure);
    const list = table.closest("[data-diff-list]");
    if (list) for (const box of [list, ...list.children]) resizes.observe(box);
    list?.addEventListener("scroll", measure, { passive: true });
    return () => {
      resizes.disconnect();
      document.removeEventListener("selectionchange", measure);
      document.removeEventListener("copy", drawMarked, true);
      list?.removeEventListener("scroll", measure);
    };
  }, [ref, lineCount]);

  return drawn;
}

/** The name of the file's grammar, once that has been fetched. */
function useGrammar(label: string): string | null {
  const [grammar, setGrammar] = useState<string | null>(null);
  useEffect(() => {
    const name = label.split(/[./]/).at(-1) ?? "";
    void getLanguage(name).then((language) => setGrammar(language && name));
  }, [label]);
  return grammar;
}

/** The markup of each line. The old and the new text are coloured apart, since mixed they are no valid code. */
function colourLines(lines: DiffLine[], grammar: string | null): (string | undefined)[] {
  if (!grammar || lines.reduce((sum, { content }) => sum + content.length, 0) > MAX_COLOURED_SHEET_CHARS)
    return [];
  const colourSide = (side: "oldLine" | "newLine") => {
    const code = lines.map((line) => (line[side] === undefined ? "" : line.content)).join("\n");
    return highlightCodeToHtml(code, grammar)?.split("\n") ?? [];
  };
  const before = lines.some(({ type }) => type === "remove") ? colourSide("oldLine") : [];
  const after = colourSide("newLine");
  return lines.map(({ type }, index) => (type === "remove" ? before : after)[index]);
}

/** A carriage return inside a line may end a comment; drawn as a line break, it would hide the code after it. */
function withVisibleReturns(line: DiffLine): DiffLine {
  return { ...line, content: line.content.replace(/\r$/, "").replaceAll("\r", "␍") };
}

interface SheetProps {
  lines: DiffLine[];
  /** Its number in the file. */
  place: number;
  grammar: string | null;
}

const Sheet = memo(function Sheet({ lines, place, grammar }: SheetProps) {
  const { t } = useTranslation();
  const shown = lines.map(withVisibleReturns);
  // The frame that brings a sheet into sight draws it plain.
  const markup = colourLines(shown, useDeferredValue(grammar, null));
  const rows = shown.map(({ type, content, oldLine, newLine }, index) => (
    <tr key={`${oldLine} ${newLine} ${type === "hunk" && content}`} data-type={type}>
      <td>{oldLine}</td>
      <td>{newLine}</td>
      <td>{MARKERS[type]}</td>
      {markup[index] ? (
        <td dangerouslySetInnerHTML={{ __html: markup[index] }} />
      ) : (
        <td>
          {content.slice(0, MAX_LINE_CHARS) || <br />}
          {content.length > MAX_LINE_CHARS && (
            <span className="warn"> {t("diff.lineCut", { count: content.length - MAX_LINE_CHARS })}</span>
          )}
        </td>
      )}
    </tr>
  ));
  return (
    <tbody data-place={place} style={{ top: `calc(${place * LINES_PER_SHEET} * var(--line))` }}>
      {rows}
    </tbody>
  );
});

/** In a copy, it stands for lines that were too many to draw. Otherwise it is out of sight. */
function Gap({ place }: { place: number }) {
  return (
    <tbody style={{ top: `calc(${place * LINES_PER_SHEET} * var(--line))` }}>
      <tr>
        <td />
        <td />
        <td />
        <td>…</td>
      </tr>
    </tbody>
  );
}

function layOut({ hunks }: DiffFile) {
  const lines = hunks.flat();
  const largest = (measure: (line: DiffLine) => number) =>
    lines.reduce((most, line) => Math.max(most, measure(line)), 0);
  return {
    sheets: inBatches(lines, LINES_PER_SHEET),
    lineCount: lines.length,
    columns: Math.min(
      MAX_LINE_CHARS,
      largest(({ content }) => content.length),
    ),
    digits: String(largest(({ oldLine = 0, newLine = 0 }) => Math.max(oldLine, newLine))).length,
  };
}

/** The table of a file's hunks. It has its full size, whichever of its lines are drawn. */
export function DiffLines({ file }: { file: DiffFile }) {
  const { sheets, lineCount, columns, digits } = useMemo(() => layOut(file), [file]);
  const ref = useRef<HTMLTableElement>(null);
  const drawn = useDrawnSheets(ref, lineCount);
  const grammar = useGrammar(file.label);
  const size = { "--lines": lineCount, "--columns": columns, "--digits": digits };

  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls sideways, also by keyboard
    <div className={cx("code", styles.hunks)} tabIndex={0}>
      <table ref={ref} aria-label={file.label} style={size as CSSProperties}>
        {drawn.map((place, index) => (
          <Fragment key={place}>
            {index > 0 && drawn[index - 1] !== place - 1 && <Gap place={place - 1} />}
            <Sheet place={place} lines={sheets[place] ?? []} grammar={grammar} />
          </Fragment>
        ))}
      </table>
    </div>
  );
}
