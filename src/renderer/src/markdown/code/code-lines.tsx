import { cx } from "@renderer/kit/class-names";
import { LINES_PER_SHEET } from "@renderer/syntax/code-highlight";
import { t } from "@shared/i18n/translate";
import { memo } from "react";
import { Gradual } from "../gradual";
import { type Colours, colourAtOnce, useColouredSheets } from "./use-coloured-sheets";

interface CodeLinesProps {
  code: string;
  language: string;
  /** Stands before each line in place of its number. */
  sign?: string;
  onFirstLineClick?(): void;
}

/** Coloured lines beside a gutter, for inside a `pre`. */
export function CodeLines({ code, language, sign, onFirstLineClick }: CodeLinesProps) {
  return useColouredSheets(code, language).map((sheet, index) => (
    <Sheet
      key={index}
      {...sheet}
      language={language}
      sign={sign}
      firstNumber={index * LINES_PER_SHEET + 1}
      onFirstLineClick={index === 0 ? onFirstLineClick : undefined}
    />
  ));
}

interface ColouredTextProps {
  text: string;
  language: string;
  colours?: Colours;
}

type SheetProps = ColouredTextProps & Omit<CodeLinesProps, "code"> & { firstNumber: number };

const Sheet = memo(function Sheet({ sign, firstNumber, onFirstLineClick, ...sheet }: SheetProps) {
  const gutter = sheet.text.split("\n").map((_, line) => sign ?? firstNumber + line);
  return (
    <Gradual
      className="relative flex w-max min-w-full"
      heldHeight={firstNumber > 1 ? `${gutter.length}lh` : undefined}
    >
      <span
        className={cx("select-none", sign === undefined && "mr-4 w-(--gutter) text-right text-quiet")}
        data-gutter
      >
        {gutter.join("\n")}
      </span>
      <ColouredText {...sheet} />
      {onFirstLineClick && (
        <span
          className="absolute inset-x-0 top-0 h-[1lh] cursor-pointer hover:bg-wash"
          aria-hidden
          data-tooltip={t("common.collapse")}
          onClick={onFirstLineClick}
        />
      )}
    </Gradual>
  );
});

const wholeLines = (text: string) => text.slice(0, text.lastIndexOf("\n") + 1);

/** The markup for as much of the text as the colours cover, and the rest as it is. */
function applyColours(text: string, colours: Colours | undefined): { markup: string; plain: string } {
  if (colours?.text === text) return { markup: `${colours.html}\n`, plain: "" };
  if (!colours || !text.startsWith(wholeLines(colours.text))) return { markup: "", plain: `${text}\n` };
  return { markup: wholeLines(colours.html), plain: `${text.slice(wholeLines(colours.text).length)}\n` };
}

/** Until the background pass reaches it, a sheet is coloured by itself, so that code never flashes up plain. */
function ColouredText({ text, language, colours = colourAtOnce(text, language) }: ColouredTextProps) {
  const { markup, plain } = applyColours(text, colours);
  return (
    <span>
      <Markup html={markup} />
      {plain}
    </span>
  );
}

/** The highlighter's, which escapes all of the code. */
const Markup = memo(({ html }: { html: string }) => <span dangerouslySetInnerHTML={{ __html: html }} />);
