const HOUR = 3600;
const TIMES = {
  sec: 1,
  min: 60,
  mn: 60,
  h: HOUR,
  hour: HOUR,
  hr: HOUR,
  heure: HOUR,
  std: HOUR,
  stunden: HOUR,
  秒钟: 1,
  分钟: 60,
  小时: HOUR,
};
const TOKENS = { tokens: 1, k: 1_000, thousand: 1_000, million: 1_000_000, mio: 1_000_000 };
/** What a field may count, as its `data-unit` says, and how much each word is that may stand behind a number there. */
const UNITS = new Map<string, Record<string, number>>([
  ["seconds", TIMES],
  ["minutes", TIMES],
  ["hours", TIMES],
  ["tokens", TOKENS],
]);
/** Money and the like have any word behind them, such as a currency's. One alone says how much it is. */
const THOUSAND = "k";
/** Any field takes these, also several at once and before another word: "3百万元". */
const CHINESE_SIZES = new Map([
  ["十", 10],
  ["百", 100],
  ["千", 1_000],
  ["万", 10_000],
  ["萬", 10_000],
  ["亿", 100_000_000],
  ["億", 100_000_000],
]);
/** As exact as most fields take it. */
const DECIMALS = 2;
/** So that they tell every second. */
const DECIMALS_OF_HOURS = 4;

/** "2h" is 120 where minutes are counted. Nothing when the words behind the number are none of the field's. */
export function inFieldUnit(number: string, behind: string, unit?: string): string | undefined {
  const word = /\p{L}+/u.exec(behind)?.[0].toLowerCase();
  if (!word) return number;
  const decimals = unit === "hours" ? DECIMALS_OF_HOURS : DECIMALS;
  const times = (factor: number) =>
    factor === 1 ? number : String(Number((Number(number) * factor).toFixed(decimals)));
  const chineseSize = CHINESE_SIZES.get(word.charAt(0));
  const multiplied = () => chineseSize && inFieldUnit(times(chineseSize), word.slice(1), unit);
  if (!unit) return multiplied() || times(word === THOUSAND ? 1_000 : 1);
  const known = UNITS.get(unit);
  if (!known) {
    // "2 loaves" of a "loaf", "2 kilos" of a "kg", but no "2 tbsp" of a "tsp".
    const isOwn = unit
      .toLowerCase()
      .split(" ")
      .some((name) => word.startsWith(name.slice(0, name.length > 2 ? Math.min(3, word.length) : 1)));
    return isOwn ? number : multiplied() || undefined;
  }
  const sizes = Object.entries(known);
  // Also "hrs" and "hours", and each as far as it is typed. Many words begin with the letter of an "h" or "k".
  const sizeOf = (text: string) =>
    sizes.find(([name]) => name.startsWith(text) || (name.length > 1 && text.startsWith(name)))?.[1];
  const size = sizeOf(word);
  return size === undefined ? multiplied() || undefined : times(size / (sizeOf(unit.toLowerCase()) ?? 1));
}
