import { readdirSync, readFileSync } from "node:fs";
import { dirname, join, relative, resolve } from "node:path";
import { APP_ROOT } from "@main/util/installation";
import { expect, test } from "vitest";

const PAGE = join(APP_ROOT, "src/renderer/src");
const files = readdirSync(PAGE, { recursive: true, encoding: "utf8" }).map((file) =>
  file.replaceAll("\\", "/"),
);
const modules = files.filter((file) => file.endsWith(".module.css"));
const read = (file: string) => readFileSync(resolve(PAGE, file), "utf8");
const withoutComments = (css: string) => css.replaceAll(/\/\*.*?\*\//gs, "").trim();

test("only the kit and the themes have global stylesheets; any other is a CSS module", () => {
  const global = files.filter((file) => file.endsWith(".css") && !modules.includes(file));
  expect(global.filter((file) => !/^(kit\/|themes\/|styles\.css$)/.test(file))).toEqual([]);
});

test("a module stands in the components layer, so that utilities win over it", () => {
  expect(modules.filter((file) => !withoutComments(read(file)).includes("@layer components {"))).toEqual([]);
});

// Because of one such rule, the browser styles all rows of any list anew whenever a row comes or goes.
test("no rule is about any element that follows any other", () => {
  const sheets = files.filter((file) => file.endsWith(".css"));
  expect(sheets.filter((file) => /\* [+~] \*/.test(withoutComments(read(file))))).toEqual([]);
});

// The type of a module allows any name, and a wrong one fails in silence.
test("every class that is taken from a module is in it", () => {
  const missing: string[] = [];
  for (const file of files.filter((name) => /\.tsx?$/.test(name))) {
    const source = read(file);
    for (const [, binding, path] of source.matchAll(/import (\w+) from "(.+\.module\.css)"/g)) {
      const sheet = resolve(PAGE, dirname(file), path!.replace("@renderer", PAGE));
      const css = withoutComments(read(sheet)).replaceAll(/:global\(.*?\)/g, "");
      for (const [, name] of source.matchAll(new RegExp(`(?<![\\w/.-])${binding}\\.(\\w+)`, "g"))) {
        if (!new RegExp(`\\.${name}(?![\\w-])`).test(css))
          missing.push(`${file}: no .${name} in ${relative(PAGE, sheet)}`);
      }
    }
  }
  expect(missing).toEqual([]);
});
