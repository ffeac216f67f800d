/** In the order in which a list shows them. */
export const GROUPS = ["protein", "vegetables", "fruit", "staples", "treats", "household", "other"] as const;

export type GroceryGroup = (typeof GROUPS)[number];

/** The first match decides: "sour cream" is household, "potato chips" are treats. */
const WORDS: [GroceryGroup, RegExp][] = [
  ["treats", /candy|ice cream|chocolate|cookie|gumm|crisps|chips|cake|mochi|dessert|pudding|wafer/],
  ["household", /cream(?! cheese)|steamer|composter|soap|detergent|tissue|shampoo|cleaner|diaper/],
  ["protein", /chicken|beef|pork|salmon|tilapia|cod\b|shrimp|fish|tofu|lamb|turkey|duck/],
  [
    "vegetables",
    /bok choy|broccoli|spinach|carrot|cabbage|lettuce|tomato|mushroom|onion|potato|cucumber|zucchini|eggplant|choy|vegetable/,
  ],
  ["fruit", /apple|banana|orange|grape|berries|berry|mango|peach|pear|melon|kiwi/],
  ["staples", /milk|eggs?\b|rice\b|bread|noodle|pasta|oats?\b|flour|oil\b/],
];

export function classify(name: string): GroceryGroup {
  const lower = name.toLowerCase();
  return WORDS.find(([, words]) => words.test(lower))?.[0] ?? "other";
}
