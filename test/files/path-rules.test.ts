import { posix, win32 } from "node:path";
import { pathGroupKey, pathsEqual } from "@shared/files/path-compare";
import { isPathWithin } from "@shared/files/path-within";
import { expect, onTestFinished, test, vi } from "vitest";

test.each([
  ["/work/app/", "/work/app", false, true],
  ["/", "//", false, true],
  ["C:\\Work\\App", "c:\\work\\app\\", true, true],
  ["/Work", "/work", false, false],
  ["/work/app", "/work/./app", false, false],
  ["C:/work", "C:\\work", true, false],
])("%s and %s, ignoring case %s, are equal: %s", (a, b, ignoreCase, equal) => {
  expect(pathsEqual(a, b, ignoreCase)).toBe(equal);
});

test("the page takes the platform from its bridge", () => {
  onTestFinished(() => void vi.unstubAllGlobals());
  vi.stubGlobal("oruDesktop", { system: { platform: "win32" } });
  expect(pathGroupKey("C:\\Work\\")).toBe("c:\\work");
});

const POSIX = [
  "/",
  "/a/project",
  "/a/project/",
  "/a/project-secrets",
  "/a/./project/src",
  "/a/project/../x",
].concat([
  "/a/project/..cache",
  "/a/project/src/..cache",
  "/A/project",
  "/../a",
  "src",
  "src/../..",
  "/a\\project",
]);
const WINDOWS = [
  "C:\\",
  "C:\\Work",
  "c:/work/App",
  "C:\\Work2",
  "D:\\Work\\App",
  "C:\\Work\\..\\Other",
].concat(["\\\\nas\\share\\a", "\\\\NAS\\share\\a\\b", "\\\\nas\\other\\a"]);

test.each([
  ["linux", posix, POSIX],
  ["win32", win32, WINDOWS],
])("containment on %s follows the platform's own path rules", (platform, rules, paths) => {
  for (const root of paths) {
    for (const candidate of paths) {
      const relative = rules.relative(root, candidate);
      const within = !relative.startsWith("..") && !rules.isAbsolute(relative);
      expect(isPathWithin(root, candidate, platform), `${candidate} in ${root}`).toBe(within);
    }
  }
});
