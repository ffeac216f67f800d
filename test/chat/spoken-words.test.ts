import { spokenWords } from "@renderer/chat/list/spoken-words";
import { expect, test } from "vitest";

test.each([
  [
    "the cells of a table",
    "Ferries:\n\n| Day | *From* |\n|:------|------:|\n| Mon | `9:00` |\n| Tue | |",
    "Ferries:\nDay, From\nMon, 9:00\nTue",
  ],
  ["cells without room around them", "Day|From\n---|---\nMon|9:00", "Day, From\nMon, 9:00"],
  ["titles, quotes and lines", "# Now\n\n> **All** is _well_.\n\n---\n\nBye", "Now\nAll is well.\nBye"],
  ["the numbers of a list", "3. Pay\n4. Sail\n   - with ~~one~~ ticket", "3. Pay\n4. Sail\nwith one ticket"],
  ["the words of links and pictures", "[Pay](https://a.test/x) ![the pier](pier.png)", "Pay the pier"],
  [
    "signs that mean something",
    "C#, 3*4, a|b, snake_case and Array<string>",
    "C#, 3*4, a|b, snake_case and Array<string>",
  ],
  ["no code in a list", "- Run\n\n  ```\n  rm -r out\n  ```", "Run"],
])("%s", (_, markdown, words) => expect(spokenWords(markdown)).toBe(words));
