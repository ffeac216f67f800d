/*
 * Times the host's listing of 3,000 past sessions against a plain pass over the same files. The
 * sessions exist before the host starts, and one list call is then measured in two states: cold,
 * after every file has been given a new time, and warm, with nothing changed. The plain pass turns
 * the cold time into a ratio, which depends less on the machine than milliseconds do.
 */
import { readdirSync, readFileSync, statSync, utimesSync } from "node:fs";
import { join } from "node:path";
import { MAX_SESSION_LIST } from "@main/sessions/limits";
import { getSessionRoots } from "@main/sessions/oru-paths";
import { installEngine } from "@test/support/engine";
import { startHost } from "@test/support/host";
import { expect, it } from "vitest";
import { bestOf, millisecondsOf } from "./timing";

const SESSIONS = 3_000;
const PROJECTS = 30;

const inside = (folder: string) => readdirSync(folder).map((name) => join(folder, name));

/** The least any listing has to do: the time of every file, and the bytes of those it shows. */
function readPlainly() {
  // Each flatMap goes down one level, so the paths are those exactly two levels below a root.
  const paths = getSessionRoots().flatMap(inside).flatMap(inside);
  const files = paths.map((path) => ({ path, time: statSync(path).mtimeMs })).sort((a, b) => b.time - a.time);
  for (const { path } of files.slice(0, MAX_SESSION_LIST)) readFileSync(path, "utf8");
}

it("lists the sessions of both engines", async () => {
  const { pastSession } = installEngine();
  const messages = Array(20).fill("word ".repeat(100));
  const paths = Array.from({ length: SESSIONS }, (_, index) =>
    pastSession({
      kind: index < SESSIONS / 2 ? "oru" : "quon",
      cwd: `/srv/app-${index % PROJECTS}`,
      messages,
    }),
  );
  const { session } = (await startHost()).bridge;

  const coldTimes: number[] = [];
  // As 7 and 3,000 share no factor, the files get 3,000 different times, out of step with the
  // order they were made in. The round moves each by a second: file 1 has 7 in round 0 and 8 in
  // round 1.
  for (let round = 0; round < 5; round++) {
    // New times make the host forget all it has read.
    for (const [index, path] of paths.entries()) utimesSync(path, 0, round + ((index * 7) % SESSIONS));
    coldTimes.push(await millisecondsOf(session.list));
  }
  const coldMs = Math.min(...coldTimes);
  const warmMs = await bestOf(session.list);
  const ratio = coldMs / (await bestOf(readPlainly));

  console.info(
    `${SESSIONS} sessions: cold ${coldMs.toFixed(0)} ms, ${ratio.toFixed(1)} times reading them plainly;`,
    `warm ${warmMs.toFixed(0)} ms`,
  );
  expect(await session.list()).toHaveLength(MAX_SESSION_LIST);
  expect(ratio).toBeLessThan(2.5);
  expect(warmMs).toBeLessThan(40);
});
