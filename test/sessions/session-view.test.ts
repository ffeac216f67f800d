/*
 * Checks the pure functions behind the session list: grouping by project, searching, and wording
 * ages and durations. They work on a fixed list or on given times, with no host involved.
 */
import { formatRelativeTime } from "@renderer/sessions/session-age";
import { groupSessions, hasMixedSessionEngines, searchGroups } from "@renderer/sessions/session-groups";
import { formatDuration } from "@renderer/timeline/event-look";
import { t } from "@shared/i18n/translate";
import type { SessionListEntry } from "@shared/sessions/types";
import { expect, test } from "vitest";

function session(
  sessionId: string,
  projectPath: string,
  lastModified: number,
  more?: Partial<SessionListEntry>,
) {
  const blank = {
    name: null,
    preview: null,
    projectName: "",
    messageCount: 1,
    contentState: "non-empty",
  } as const;
  return {
    ...blank,
    engine: "oru" as const,
    path: `/${sessionId}.jsonl`,
    sessionId,
    projectPath,
    lastModified,
    ...more,
  };
}

/**
 * "a" and "b" share a time to test ties, "b" has no project, and "d" is old but belongs to the
 * group of "a".
 */
const LIST = [
  session("a", "/shop", 5, { name: "Ferry times" }),
  session("b", "", 5, { preview: "Ferry prices" }),
  session("c", "/tools", 9),
  session("d", "/shop", 1),
];

const outline = (groups: ReturnType<typeof groupSessions>) =>
  groups.map(({ key, sessions }) => `${key}: ${sessions.map(({ sessionId }) => sessionId)}`);

// Hiding "a" leaves /shop with time 1, so it falls behind "unknown" with 5. An onlyFolder of null
// matches no project, whereas leaving it out shows them all.
test.each([
  [{}, ["/tools: c", "/shop: a,d", "unknown: b"]],
  [{ hidden: { a: 1, c: 1 } }, ["unknown: b", "/shop: d"]],
  [{ onlyFolder: "/shop/" }, ["/shop: a,d"]],
  [{ onlyFolder: null }, []],
])("projects stand by their newest session, equal ones as listed: %j", (options, expected) => {
  expect(outline(groupSessions(LIST, options))).toEqual(expected);
});

test("the search reads names and projects, and blanks alone hide nothing", () => {
  const found = (search: string) => outline(searchGroups(groupSessions(LIST), search));
  // "b" has the word only in its preview, which the search doesn't read.
  expect(found("FERRY")).toEqual(["/shop: a"]);
  expect(found("/too")).toEqual(["/tools: c"]);
  expect(found("  ")).toHaveLength(3);
});

test("engines are named only when there are two", () => {
  expect(hasMixedSessionEngines(LIST)).toBe(false);
  expect(hasMixedSessionEngines([...LIST, session("e", "", 0, { engine: "quon" })])).toBe(true);
});

test("ages and durations change their unit at the right moment", () => {
  const now = new Date(2026, 5, 20, 12).getTime();
  // A time in the future counts as "just now", and from seven days (604,800 seconds) on the date
  // is shown.
  const ages = [-5, 59, 60, 3599, 3600, 86_400, 604_799, 604_800];
  expect(ages.map((seconds) => formatRelativeTime(now - seconds * 1000, t, "en", now)).join("; ")).toBe(
    "just now; just now; 1m ago; 59m ago; 1h ago; 1d ago; 6d ago; 6/13/2026",
  );
  // 59,999 ms rounds to "60.0s", since minutes begin only at 60,000.
  expect([999, 1000, 59_999, 60_000, 125_000].map(formatDuration).join("; ")).toBe(
    "999ms; 1.0s; 60.0s; 1m 0s; 2m 5s",
  );
});
