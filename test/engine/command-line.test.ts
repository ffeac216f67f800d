/*
 * Checks the functions that turn start options into engine arguments, and those that fit
 * arguments, program paths, environment and write errors to Windows. They work on plain values and
 * are told the platform where it matters, so the Windows cases run on any system.
 */
import { escapeCmdArg, quoteCmdProgram } from "@main/engine/process/cmd-escape";
import { buildOruArgs } from "@main/engine/process/oru-launch";
import { childProcessEnv, disableCwdExecutableSearch } from "@main/engine/process/windows-exe-search";
import { describeWriteError } from "@main/util/fs-errors";
import type { OruStartOptions } from "@shared/engine/start-options";
import { describe, expect, it } from "vitest";

// The default thinking level is added only for a new conversation, without a model or a
// `--thinking` argument of its own. A provider without a model is dropped, `noSession` wins over
// `continueSession`, and a fork wins over a session path.
it.each<[OruStartOptions, string]>([
  [{ provider: "P", model: "M", sessionPath: "S" }, "--provider P --model M --session S"],
  [{ provider: "P" }, "--thinking high"],
  [{ continueSession: true }, "--continue"],
  [{ continueSession: true, noSession: true }, "--no-session --thinking high"],
  [{ forkSessionPath: "F", sessionPath: "S" }, "--fork F"],
  [{ args: ["--thinking=low"] }, "--thinking=low"],
])("starts %j with %s", (options, args) => {
  expect(buildOruArgs({ defaultThinkingLevel: "high", ...options }).join(" ")).toBe(`--mode rpc ${args}`);
});

describe("on Windows", () => {
  // A caret escapes nothing inside quotes, so `%` and `!` are moved outside: 50% closes the
  // quotes, writes ^% and opens them again. Backslashes are doubled only before a quote, so the
  // two at the end of the last row become four while the inner one stays single.
  it.each([
    ["C:\\a-b/c=1", "C:\\a-b/c=1"],
    ["", '""'],
    ["a&b", '"a&b"'],
    ["50%", '"50"^%""'],
    ["a\\!", '"a\\\\"^!""'],
    ['a\\"b', '"a\\\\""b"'],
    ["a\\b c\\\\", '"a\\b c\\\\\\\\"'],
  ])("the argument %s is written %s", (arg, encoded) => expect(escapeCmdArg(arg)).toBe(encoded));

  it("quotes programs, and refuses what cmd.exe can't carry", () => {
    expect(quoteCmdProgram("C:\\5%\\a.cmd")).toBe('"C:\\5"^%"\\a.cmd"');
    // An .exe path, in whatever case, is merely quoted and keeps its percent sign.
    expect(quoteCmdProgram("C:\\5%\\a.EXE")).toBe('"C:\\5%\\a.EXE"');
    expect(() => quoteCmdProgram('a"b')).toThrow("program contains a quote");
    expect(() => escapeCmdArg("a\nb")).toThrow(
      'argument contains characters that cannot be passed through cmd.exe: "a\\nb"',
    );
  });

  it("takes the search switch from direct children only when start-up added it", () => {
    const env = {};
    disableCwdExecutableSearch(env, "win32");
    expect(childProcessEnv(false, env)).toEqual({});
    expect(childProcessEnv(true, env)).toEqual({ NoDefaultCurrentDirectoryInExePath: "1" });
    // Windows ignores case in variable names, so this spelling is the same switch. As the user set
    // it, it stays for direct children too.
    const own = { NODEFAULTCURRENTDIRECTORYINEXEPATH: "yes" };
    disableCwdExecutableSearch(own, "win32");
    expect(childProcessEnv(false, own)).toEqual({ NODEFAULTCURRENTDIRECTORYINEXEPATH: "yes" });
  });

  it("explains a blocked write", () => {
    const refused = Object.assign(new Error("no"), { code: "EPERM" });
    expect(describeWriteError(refused, "a.md", "win32").message).toMatch(
      /^Could not write "a.md" \(EPERM\).*C:\\dev/,
    );
    // Elsewhere the very same error object comes back, without the Windows advice.
    expect(describeWriteError(refused, "a.md", "linux")).toBe(refused);
  });
});
