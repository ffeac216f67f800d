/*
 * Runs the real launcher as a process of its own, in a temporary checkout whose application is a
 * single script. That script reports what reached it, or exits, or waits for a signal. The tests
 * then compare output, exit status and files left behind with what a user at the terminal should
 * get.
 */
import { spawn, spawnSync } from "node:child_process";
import { once } from "node:events";
import { chmodSync, cpSync, existsSync, mkdirSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { tempDir } from "@test/support/sandbox";
import { describe, expect, it } from "vitest";
import { ROOT } from "../../scripts/project.mjs";

/**
 * JSON.stringify leaves out an undefined workspace, so a run without one prints the args alone.
 */
const REPORT = `console.log(JSON.stringify({ args: process.argv.slice(2), workspace: process.env.ORU_DESKTOP_WORKSPACE }))`;

/** A checkout with the real launcher and runtime around a host of one line. */
function checkout(host = REPORT) {
  const root = tempDir("checkout");
  cpSync(join(ROOT, "bin"), join(root, "bin"), { recursive: true });
  cpSync(join(ROOT, "bin/runtime"), join(root, "node_modules/oru-runtime"), { recursive: true });
  mkdirSync(join(root, "out/main"), { recursive: true });
  writeFileSync(join(root, "out/main/index.js"), host);
  writeFileSync(join(root, "package.json"), `{"version":"1.2.3","type":"module"}`);
  const launcher = join(root, "bin/oru-desktop.js");
  // Under npm, the PATH leads to this project's own runtime.
  const PATH = process.env.PATH?.split(":").filter((folder) => !folder.includes("node_modules"));
  const env = { ...process.env, PATH: PATH?.join(":") };
  const run = (...args: string[]) => spawnSync(launcher, args, { cwd: root, env, encoding: "utf8" });
  return { root, launcher, run };
}

describe("the launcher", () => {
  it("prints help before version, wherever they stand", () => {
    const { run } = checkout();
    expect(run("x", "-v").stdout).toBe("1.2.3\n");
    expect(run("-v", "--help").stdout).toMatch(
      /^\n {2}morlex-oru v1\.2\.3 — Your Morlex .*coding-agent\n\n$/s,
    );
  });

  it("passes the first argument on as the workspace, unless it is a switch", () => {
    const { root, run } = checkout();
    const args = [root, "--no-sandbox"];
    // Only the first argument counts: "out" exists in the checkout and becomes an absolute path,
    // and "ignored" reaches the application in no form.
    expect(JSON.parse(run("out", "ignored").stdout)).toEqual({ args, workspace: join(root, "out") });
    // The switch stands first, so the folder after it isn't taken as a workspace either.
    expect(JSON.parse(run("--other", "out").stdout)).toEqual({ args });
  });

  it("reports a missing runtime before a missing build before a missing path", () => {
    const { root, run } = checkout();
    // The checkout is broken step by step, from the last check to the first. Passing "nope" again
    // later leaves two or more faults at once, which shows which of them is reported.
    expect(run("nope")).toMatchObject({
      status: 1,
      stdout: "",
      stderr: `Error: Path does not exist: ${root}/nope\n`,
    });
    chmodSync(join(root, "node_modules/oru-runtime/oru-runtime.js"), 0o644);
    expect(run()).toMatchObject({
      status: 1,
      stderr: expect.stringContaining("Failed to start Morlex Oru:"),
    });
    rmSync(join(root, "out"), { recursive: true });
    expect(run("nope")).toMatchObject({ status: 1, stderr: expect.stringContaining("not built") });
    rmSync(join(root, "node_modules"), { recursive: true });
    expect(run("nope")).toMatchObject({
      status: 1,
      stderr: expect.stringContaining("runtime was not found"),
    });
  });

  it("runs the application with its own Node, whatever the PATH leads to", () => {
    const { launcher } = checkout("console.log(process.execPath)");
    // With an empty PATH no node could be looked up, so the launcher is handed to Node by its full
    // path.
    const { stdout } = spawnSync(process.execPath, [launcher], { env: { PATH: "" }, encoding: "utf8" });
    expect(stdout.trim()).toBe(process.execPath);
  });

  it("ends with the application's code, or 0 when a signal ended it", () => {
    expect(checkout("process.exit(3)").run().status).toBe(3);
    expect(checkout(`process.kill(process.pid, "SIGKILL")`).run().status).toBe(0);
  });

  // SIGKILL ends the launcher before it can pass anything on, yet the application must still hear
  // a SIGTERM.
  it.each([
    ["SIGINT", "SIGINT"],
    ["SIGKILL", "SIGTERM"],
  ] as const)("on %s has the application quit by %s", async (sent, heard) => {
    const { root, launcher } = checkout(`import { writeFileSync } from "node:fs";
      process.on("${heard}", () => process.exit(writeFileSync("heard", "")));
      setInterval(() => {}, 1000);
      console.log("running");`);
    const child = spawn(launcher, { cwd: root });
    // "running" is printed after the handler is set, so a signal sent now can't come too early.
    await once(child.stdout, "data");
    child.kill(sent);
    // The launcher may be gone before the application has written its file, hence the polling.
    await expect.poll(() => existsSync(join(root, "heard"))).toBe(true);
  });
});
