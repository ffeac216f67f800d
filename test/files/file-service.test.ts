import { execFileSync } from "node:child_process";
import {
  appendFileSync,
  chmodSync,
  existsSync,
  linkSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  symlinkSync,
} from "node:fs";
import { join } from "node:path";
import { monitorEventLoopDelay } from "node:perf_hooks";
import { readAttachment } from "@main/files/attachment-reader";
import { FileService } from "@main/files/file-service";
import { isIgnoredHomeRootDirName } from "@main/files/ignore-rule";
import type { FileChangeEvent, FileTreeNode } from "@shared/files/types";
import { writeFiles } from "@test/support/git";
import { tempDir } from "@test/support/sandbox";
import { expect, onTestFinished, test, vi } from "vitest";

function project(content: Record<string, string>) {
  const folder = tempDir();
  writeFiles(folder, content);
  return { folder, files: new FileService(folder) };
}

function listed({ children = [] }: FileTreeNode): string[] {
  return children.flatMap((child) => [
    child.relativePath + (child.type === "directory" ? "/" : ""),
    ...listed(child),
  ]);
}

test("the tree is four levels deep, folders first, without build output and dangling links", async () => {
  const { folder, files } = project({
    "a/b/c/d/e": "",
    "Z.txt": "",
    "b.txt": "",
    "z/x": "",
    build: "",
    "z/node_modules/m": "",
  });
  symlinkSync("z", join(folder, "link"));
  symlinkSync("nowhere", join(folder, "dangling"));
  expect(listed(await files.getFileTree()).join(" ")).toBe(
    "a/ a/b/ a/b/c/ a/b/c/d/ z/ z/x b.txt link/ link/x Z.txt",
  );
  expect(listed(await files.getFileTree(1, ["a"])).join(" ")).toBe("a/ a/b/ z/ b.txt link/ Z.txt");
  await expect(new FileService(join(folder, "gone")).getFileTree()).rejects.toThrow("ENOENT");
});

test("only a home folder hides tool state, and only at its top", async () => {
  const { folder, files } = project({ ".cargo/x": "", "src/.cargo/x": "" });
  expect(listed(await new FileService(folder, folder).getFileTree(2))).toEqual(["src/", "src/.cargo/"]);
  expect(listed(await files.getFileTree(1))).toEqual([".cargo/", "src/"]);

  const hiddenOn = (platform: NodeJS.Platform) =>
    ["Library", "AppData", "NTUSER.DAT"].filter((name) => isIgnoredHomeRootDirName(name, platform));
  expect([hiddenOn("linux"), hiddenOn("darwin"), hiddenOn("win32")]).toEqual([
    [],
    ["Library"],
    ["AppData", "NTUSER.DAT"],
  ]);
});

test("names are searched at any depth, contents in text files only", async () => {
  const long = `needle ${"x".repeat(300)}`;
  const { folder, files } = project({
    "a/b/c/d/e/ReadMe.MD": `first\n  ${long}\nneedle`,
    "read/image.png": "needle",
    "dist/readme.md": "needle",
    ".bashrc": "NEEDLE",
    Makefile: "needle",
  });
  symlinkSync(folder, join(folder, "read-loop"));
  const hit = {
    name: "ReadMe.MD",
    relativePath: "a/b/c/d/e/ReadMe.MD",
    path: join(folder, "a/b/c/d/e/ReadMe.MD"),
  };

  expect(await files.searchFiles("READ")).toEqual([{ ...hit, matchType: "filename" }]);
  expect(await files.searchFiles("", 2)).toHaveLength(2);
  const found = await files.searchContent("Needle");
  expect(found.map(({ name }) => name).sort()).toEqual([".bashrc", "Makefile", "ReadMe.MD"]);
  expect(found).toContainEqual({ ...hit, matchType: "content", line: 2, snippet: long.slice(0, 200) });
});

test("an umlaut is found however the system writes it, and blanks around a name don't count", async () => {
  const { files } = project({ ["Pläne.vue".normalize("NFD")]: "<p>Größe</p>" });
  for (const query of ["pläne ", "pläne".normalize("NFD")])
    expect(await files.searchFiles(query), query).toHaveLength(1);
  expect(await files.searchContent("größe".normalize("NFD"))).toHaveLength(1);
});

test("among more names than fit, the closest are found", async () => {
  const configs = Array.from({ length: 70 }, (_, n) => [`packages/${n}/app.config.ts`, ""]);
  const { files } = project({ ...Object.fromEntries(configs), "web/app.ts": "" });
  const found = await files.searchFiles("app");
  expect(found).toHaveLength(50);
  expect(found.at(-1)).toMatchObject({ relativePath: "web/app.ts" });
});

test("a match deep in a huge file is told by its line, without holding the host up meanwhile", async () => {
  const { files } = project({ "data.json": `${'{"é": 1},\n'.repeat(1_500_000)}Ünique\n` });
  const delay = monitorEventLoopDelay({ resolution: 1 });
  delay.enable();
  const startedAt = performance.now();
  expect(await files.searchContent("üNIQUE")).toMatchObject([{ line: 1_500_001, snippet: "Ünique" }]);
  expect(await files.searchContent("absent")).toEqual([]);
  expect(delay.max / 1e6).toBeLessThan((performance.now() - startedAt) / 4);
});

test("nothing outside the workspace is read or written, by name or through a link", async () => {
  const outside = tempDir();
  writeFiles(outside, { secret: "s", "sub/x": "" });
  const { folder, files } = project({});
  const links = {
    file: join(outside, "secret"),
    dir: join(outside, "sub"),
    dangling: join(outside, "new"),
    sly: "dir/../new",
  };
  for (const [name, target] of Object.entries(links)) symlinkSync(target, join(folder, name));

  for (const path of ["", ".", "../x", join(outside, "secret"), "file", "dir/new", "dangling", "sly"]) {
    await expect(files.readFileContent(path), path).rejects.toThrow(
      "Refusing to read outside the active workspace",
    );
    await expect(files.writeFileContent(path, "x"), path).rejects.toThrow(
      "Refusing to write outside the active workspace",
    );
  }
  expect(existsSync(join(outside, "new"))).toBe(false);
});

test("inside the workspace, links and odd names work; folders are not made", async () => {
  const { folder, files } = project({ "..notes/a.md": "note" });
  symlinkSync("target.txt", join(folder, "link"));
  expect(await files.readFileContent(join(folder, "..notes/a.md"))).toBe("note");
  await files.writeFileContent("link", "héllo");
  expect(readFileSync(join(folder, "target.txt"), "utf8")).toBe("héllo");
  await expect(files.writeFileContent("missing/a.txt", "")).rejects.toThrow("ENOENT");
});

/** Until the test ends, no file of this process can grow beyond the size. */
function fillDiskAt(bytes: number) {
  const limit = (size: string) => void execFileSync("prlimit", [`--pid=${process.pid}`, `--fsize=${size}:`]);
  limit(String(bytes));
  onTestFinished(() => limit("unlimited"));
}

test.for(["plain", "linked"])(
  "a %s file keeps its mode and links, and on a full disk its text",
  async (kind) => {
    const { folder, files } = project({ "run.sh": "the first, longer text" });
    const path = join(folder, "run.sh");
    chmodSync(path, 0o775);
    (kind === "plain" ? symlinkSync : linkSync)(path, join(folder, "link"));
    await files.writeFileContent("link", "saved");

    fillDiskAt(1_000_000);
    await expect(files.writeFileContent("link", "x".repeat(2_000_000))).rejects.toThrow("EFBIG");
    expect(readFileSync(path, "utf8").slice(0, 10)).toBe("saved");
    expect(statSync(path).mode & 0o777).toBe(0o775);
    expect(readdirSync(folder)).toEqual(["link", "run.sh"]);
  },
);

test("a named pipe that nobody serves holds no call up", async () => {
  const { folder, files } = project({});
  execFileSync("mkfifo", [join(folder, "pipe")]);
  expect(await files.readFileContent("pipe")).toBe("");
  await expect(files.writeFileContent("pipe", "text")).rejects.toThrow("ENXIO");
  await expect(readAttachment(join(folder, "pipe"))).rejects.toThrow("not a text file");
});

async function watchedProject() {
  const { folder } = project({ "a/b/c/d/e/old": "", "a/build/old": "", "node_modules/old": "" });
  // The watcher follows no link, except the one through which the workspace was opened.
  const link = join(tempDir(), "link");
  symlinkSync(folder, link);
  const files = new FileService(link);
  const events: FileChangeEvent[] = [];
  files.startWatching((event) => events.push(event));
  onTestFinished(() => files.stopWatching());
  // Nothing tells when the watch stands, so knock until it answers.
  await vi.waitFor(
    () => {
      if (events.length === 0) writeFiles(folder, { "a/b/c/d/knock": String(Date.now()) });
      expect(events).not.toEqual([]);
    },
    { interval: 1_500, timeout: 30_000 },
  );

  const reported = () => events.filter(({ relativePath }) => !relativePath.endsWith("knock"));
  return { folder, reported };
}

test("the watcher reports a burst as one event, and nothing that is ignored or too deep", async () => {
  const { folder, reported } = await watchedProject();
  const burst = Array.from({ length: 10 }, (_, index) => `file-${index}`);
  writeFiles(
    folder,
    Object.fromEntries([...burst, "a/b/c/d/e/x", "a/build/x", "node_modules/x"].map((name) => [name, "x"])),
  );
  await expect
    .poll(reported)
    .toEqual([{ changeType: "add", relativePath: expect.stringMatching(/^file-\d$/) }]);
});

test("a log that never rests holds up no report of another file", async () => {
  const { folder, reported } = await watchedProject();
  const logging = setInterval(() => appendFileSync(join(folder, "log"), "x"), 20);
  onTestFinished(() => clearInterval(logging));
  // A host that was held up takes the log for at rest, and reports it in place of a file of the same burst.
  await vi.waitFor(
    () => {
      writeFiles(folder, { [`file-${Date.now()}`]: "x" });
      expect(reported()).toContainEqual({
        changeType: "add",
        relativePath: expect.stringMatching(/^file-/),
      });
    },
    { interval: 1_500, timeout: 30_000 },
  );
});

test("the watcher follows folders that are made, made anew and moved", async () => {
  const { folder, reported } = await watchedProject();
  async function expectReport(changeType: string, relativePath: string, change: () => void) {
    const before = reported().length;
    change();
    await expect.poll(() => reported().slice(before)).toContainEqual({ changeType, relativePath });
  }
  const write = (path: string) => () => writeFiles(folder, { [path]: "x" });

  await expectReport("addDir", "new", write("new/sub/x"));
  await expectReport("change", "new/sub/x", write("new/sub/x"));
  await expectReport("addDir", "new", () => {
    renameSync(join(folder, "new"), join(tempDir(), "old"));
    write("new/sub/x")();
  });
  await expectReport("add", "new/sub/y", write("new/sub/y"));
  await expectReport("unlink", "new/sub/y", () => rmSync(join(folder, "new/sub/y")));
  await expectReport("unlinkDir", "new", () => renameSync(join(folder, "new"), join(tempDir(), "moved")));
});
