// @vitest-environment happy-dom
// Looks for texts that hold the window. By hand, for as long as you like: HOSTILE_TEXTS_MINUTES=10 npm test -- test/chat/hostile
import { MarkdownRenderer } from "@renderer/markdown/markdown-renderer";
import { renderToStaticMarkup } from "react-dom/server";
import { expect, test } from "vitest";

const minutes = Number(process.env.HOSTILE_TEXTS_MINUTES ?? 0);
/** Of the longest that are parsed as one. */
const TEXT_CHARS = 59_000;
/** Of the processor's time. A text may be a second late, and its slowest piece takes some more. */
const MOST_SECONDS = 10;

const PARTS = [
  ...["<?", "<!--", "<![CDATA[", "<!A ", "<a ", "</a", "<a@b", "<https:", ">", "/>", "-->", "?>", "]]>"],
  ...["*", "**", "_", "~", "~~", "`", "``", "[", "![", "]", "](", "](<", "][", "[^", "]:", "(", ")", "\\"],
  ...["- ", "1. ", "+ ", "> ", "#", "    ", "\t", "  \n", "\n", "\n\n", "|", "|-", ":-", "===", "---", "~~~"],
  ...["&", "&amp;", "&#", "www.", "http://", "@", ".", ":", "=", '"', "'", " ", "a", "é", "x ", "a.b", "9"],
];

/** The same numbers for the same seed. */
function createRandom(seed: number) {
  let state = seed;
  return (below: number) => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return Math.floor((state / 2 ** 32) * below);
  };
}

/** A beginning, and what is repeated after it. */
type Recipe = [start: string[], unit: string[]];

const textOf = ([start, unit]: Recipe) => {
  const repeated = unit.join("");
  return start.join("") + repeated.repeat(Math.ceil(TEXT_CHARS / repeated.length)).slice(0, TEXT_CHARS);
};

function secondsFor(text: string): number {
  const before = process.cpuUsage();
  renderToStaticMarkup(<MarkdownRenderer content={text} />);
  return process.cpuUsage(before).user / 1e6;
}

test("no text that was made to be slow holds the window for long", {
  timeout: (minutes + 5) * 60_000,
}, () => {
  const random = createRandom(minutes ? Date.now() : 1);
  const pick = () => PARTS[random(PARTS.length)]!;
  const fresh = (): Recipe => [
    Array.from({ length: random(3) }, pick),
    Array.from({ length: 1 + random(4) }, pick),
  ];
  const changed = ([start, unit]: Recipe): Recipe => {
    const at = random(unit.length);
    const next = unit.with(at, pick());
    return [random(4) ? start : [pick()], random(3) ? next : [...next, pick()]];
  };

  const slowest: { recipe: Recipe; seconds: number }[] = [];
  const measure = (recipe: Recipe) => {
    slowest.push({ recipe, seconds: secondsFor(textOf(recipe)) });
    slowest.sort((a, b) => b.seconds - a.seconds).splice(10);
  };
  measure([["x"], ["<?"]]);
  // Its definition keeps it in one piece.
  measure([["[a]: b\n\n"], ["- a\n\nb\n\n"]]);
  for (let count = 0; count < 20; count++) measure(fresh());
  const end = Date.now() + minutes * 60_000;
  while (Date.now() < end) measure(random(2) ? changed(slowest[random(slowest.length)]!.recipe) : fresh());

  if (minutes)
    console.log(slowest.map(({ recipe, seconds }) => `${seconds.toFixed(1)} s ${JSON.stringify(recipe)}`));
  expect(slowest[0]?.seconds).toBeLessThan(MOST_SECONDS);
});
