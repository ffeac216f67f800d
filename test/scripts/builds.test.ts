/*
 * Runs the real build scripts in a fresh clone, each time in a Node process of its own, and looks
 * at the folders they leave. A build is a single file `page` holding a given word, so its content
 * tells which build one is looking at. Each run is awaited before the folders are read.
 */
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from "node:fs";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { freshClone } from "./fresh-clone";

/**
 * The text is pasted between double quotes in the module's source, so it may hold no quote,
 * backslash or line break.
 */
const build = (text: string) => `import { writeFileSync } from "node:fs";
  import { addBuild } from "./scripts/builds.mjs";
  await addBuild((folder) => writeFileSync(folder + "/page", "${text}"));`;

/** What the build below needs to find installed, with one package that the application loads as it runs. */
function installedClone() {
  const clone = freshClone();
  const put = (path: string, text: string) => {
    // The trailing ".." drops the file name, which leaves the folder to create.
    mkdirSync(join(clone.root, "node_modules", path, ".."), { recursive: true });
    writeFileSync(join(clone.root, "node_modules", path), text);
  };
  put(".installed", "");
  return { ...clone, put };
}

test("an open application keeps its build, and the newest is found at `out`", async () => {
  const { root, run, put } = installedClone();
  const native = "better-sqlite3/build/Release/better_sqlite3.node";
  for (const path of ["ws/index.js", native]) put(path, "first");
  const builds = () => readdirSync(root).filter((name) => name.startsWith("out-build-"));
  await run(build("first")).ended;
  const [first] = builds();
  const ofFirst = (path: string) => readFileSync(join(root, first!, path), "utf8");
  // Removed after the build, so the later look at `ws` can only succeed with the build's own copy.
  rmSync(join(root, "node_modules/ws"), { recursive: true });
  const open = run(`import { useBuild } from "./src/main/util/build-in-use.mjs";
    useBuild("${first}");
    setInterval(() => {}, 1000);
    console.log("open");`);
  onTestFinished(() => void open.child.kill());
  // "open" is printed after `useBuild`, so the build is marked as in use before the next ones
  // could remove it.
  await expect.poll(open.output).toBe("open\n");
  // Ready-made native code is unpacked in place.
  put(native, "for another Node");

  for (const text of ["second", "third", "fourth"]) expect(await run(build(text)).ended).toBe(0);
  expect(readFileSync(join(root, "out/page"), "utf8")).toBe("fourth");
  for (const path of ["page", "node_modules/ws/index.js", `node_modules/${native}`])
    expect(ofFirst(path)).toBe("first");
  // Of four builds, one is gone: the first is in use, the fourth is `out`, and one more is left.
  expect(builds()).toHaveLength(3);

  open.child.kill();
  // Awaited, so that the process has really ended when the fifth build looks for builds in use.
  await open.ended;
  // What a build leaves that is killed as it ends.
  symlinkSync("out-build-gone", join(root, "out-link"));
  await run(build("fifth")).ended;
  expect(readFileSync(join(root, "out/page"), "utf8")).toBe("fifth");
  expect(existsSync(join(root, first!))).toBe(false);
});

test("a file counts as new when it comes, however old an archive says it is", async () => {
  const { root, run } = installedClone();
  const isBuilt = async () => {
    const answer = run(`import { isBuilt } from "./scripts/builds.mjs"; console.log(isBuilt());`);
    await answer.ended;
    return answer.output().trim();
  };
  expect(await isBuilt()).toBe("false");
  await run(build("page")).ended;
  expect(await isBuilt()).toBe("true");
  const source = join(root, "src/main/util/build-in-use.mjs");
  writeFileSync(source, readFileSync(source));
  // The same bytes are written back and dated one second after 1970. That makes the file look
  // older than the build; only its change time, which `utimes` can't set, tells that it is new.
  utimesSync(source, 1, 1);
  expect(await isBuilt()).toBe("false");
});
