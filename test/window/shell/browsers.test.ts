/*
 * Starts the host with small scripts in the place of a browser and checks which one it settles on,
 * what it carries over from one to the next and what it prints when it can't go on. The scripts
 * refuse to be controlled, answer with an old version, or run the real browser, in some cases
 * under changed policies. Tests that expect a page go through launchBareApp; those that expect a
 * failed start go through spawnHost and read its exit code and output.
 */
import { spawnSync } from "node:child_process";
import { mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { HTML_PREVIEW_PARTITION } from "@shared/shell/preview-element";
import { debuggableBrowser, spawnHost } from "@test/support/app";
import { canShowWindows } from "@test/support/display";
import { tempDir } from "@test/support/sandbox";
import { describe, expect, it, vi } from "vitest";
import { bareOutDir, launchBareApp } from "./bare-app";

/**
 * Returns the path it was given, so a program can be created and named in one expression. The mode
 * counts only when the file is created; an existing script that is written again keeps the bits it
 * has.
 */
function writeScript(path: string, ...lines: string[]): string {
  writeFileSync(path, ["#!/bin/sh", ...lines].join("\n"), { mode: 0o755 });
  return path;
}

it("tries the next browser, keeps to it, and takes the page's storage along", async () => {
  const home = tempDir("home");
  const dataDir = join(home, ".config/morlex-oru");
  const [bin, snaps] = [join(home, "bin"), join(home, "snap/bin")];
  for (const folder of [dataDir, bin, snaps]) mkdirSync(folder, { recursive: true });
  const chromeStarts = join(home, "chrome-starts");
  // The refusal goes to stderr and the process then stays alive, so an exit can't be the sign to
  // move on. sleep needs its full path, as the PATH set below holds only the two script folders.
  const chrome = writeScript(
    join(bin, "google-chrome"),
    `echo started >> ${chromeStarts}`,
    `echo "DevTools remote debugging is disallowed by the system admin." >&2`,
    "exec /bin/sleep 300",
  );
  // Like a snap, it may not write into a hidden folder of the home.
  const snap = writeScript(
    join(snaps, "chromium"),
    `case "$*" in *=${home}/.*) exit 21;; esac`,
    `exec ${debuggableBrowser()} "$@"`,
  );

  // The refusing script comes first on the PATH, so getting a page at all means that the second
  // was tried. That one exits with 21 when an argument contains "=", the home and "/.", so the
  // profile has to lie outside .config although dataDir is in there.
  const first = await launchBareApp({
    home,
    dataDir,
    env: { PATH: `${bin}:${snaps}`, ORU_DESKTOP_BROWSER: "" },
  });
  await first.page.evaluate(() => localStorage.setItem("draft", "kept"));
  const readDraft = () => localStorage.getItem("draft");
  const second = await first.restart();
  expect(await second.page.evaluate(readDraft)).toBe("kept");
  // One line after two launches: the restart went straight to the browser that had worked.
  expect(readFileSync(chromeStarts, "utf8")).toBe("started\n");

  // The browser in use disappears and the first one, at its old path, now works. The draft was
  // stored through the other, so reading it again shows that the storage moved along.
  rmSync(snap);
  writeScript(chrome, `exec ${debuggableBrowser()} "$@"`);
  const third = await second.restart({ env: { PATH: bin, ORU_DESKTOP_BROWSER: "" } });
  expect(await third.page.evaluate(readDraft)).toBe("kept");
});

it("names a browser that is too old to tell a reload from a close", async () => {
  const old = join(tempDir("bin"), "chromium");
  // Commands come in on descriptor 3 and replies go out on 4, each ended by a NUL. The piece after
  // the last NUL is empty, which the && passes over. Whatever the command, the reply carries its
  // id, without which the host couldn't match it, and the same version.
  const answers = `#!${process.execPath}
    const { createReadStream, writeSync } = require("node:fs");
    createReadStream("", { fd: 3, encoding: "utf8" }).on("data", (text) => {
      if (text.includes("Browser.close")) process.exit();
      const [{ id }] = text.split("\0").map((line) => line && JSON.parse(line));
      writeSync(4, JSON.stringify({ id, result: { product: "Chrome/120.0.6099.224" } }) + "\0");
    });`;
  writeFileSync(old, answers, { mode: 0o755 });
  const host = await spawnHost({ outDir: bareOutDir, env: { ORU_DESKTOP_BROWSER: old } });
  expect(await host.exited).toBe(1);
  expect(host.output()).toContain(`${old}: Version 120.0.6099.224 is too old.`);
});

/** Chromium reads its policies here, where a mount of its own can give it others. */
const POLICY_FOLDER = "/etc/chromium";
/** Root in a container often may not. */
const canMount =
  spawnSync("unshare", ["--mount", "mount", "--bind", POLICY_FOLDER, POLICY_FOLDER]).status === 0;

describe.skipIf(!canMount)("under a policy", () => {
  // Binds the policy's folder over the system's inside a new mount namespace, so that the policy
  // holds for this one browser and its children only.
  function browserUnder(policy: object): NodeJS.ProcessEnv {
    const folder = tempDir("policy");
    mkdirSync(join(folder, "policies/managed"), { recursive: true });
    writeFileSync(join(folder, "policies/managed/policy.json"), JSON.stringify(policy));
    const start = `mount --bind ${folder} ${POLICY_FOLDER} && exec ${debuggableBrowser()} "$@"`;
    // The script sets its own PATH because a test may start the host with an empty one, where
    // unshare and mount wouldn't be found. The lone sh after the command becomes $0, which leaves
    // the browser's arguments whole in "$@".
    const program = writeScript(
      join(tempDir("bin"), "browser"),
      `PATH="${process.env.PATH}" exec unshare --mount sh -c '${start}' sh "$@"`,
    );
    return { ORU_DESKTOP_BROWSER: program };
  }

  it.each([
    [{ RemoteDebuggingAllowed: false }, "keeps other programs from controlling it"],
    [{ DeveloperToolsAvailability: 2 }, "keeps other programs from controlling it"],
    [{ URLBlocklist: ["*"] }, "from opening the window's own page"],
  ])("of %o tells what holds the browser back", async (policy, reason) => {
    const host = await spawnHost({ outDir: bareOutDir, env: browserUnder(policy) });
    expect(await host.exited).toBe(1);
    expect(host.output()).toContain(reason);
  });

  it.skipIf(!canShowWindows)("that blocks our own dialogs leaves nobody waiting for an answer", async () => {
    // The window's own page is allowed and the dialog's address isn't, so the app starts and only
    // the dialog fails. The PATH is an empty folder to rule out an installed dialog program.
    const policy = { URLBlocklist: ["*"], URLAllowlist: ["app.oru.localhost"] };
    const env = { ...browserUnder(policy), PATH: tempDir("bin") };
    const app = await launchBareApp({ display: true, env });
    await expect(app.inHost(({ shell }) => shell.dialogs.open({ kind: "folder" }))).rejects.toThrow(
      "http://oru-dialog.localhost",
    );
  });

  it("that sets a proxy opens the page and shows previews of local files", async () => {
    // No proxy answers at this reserved name, so whatever went through it would fail to load.
    const policy = { ProxyMode: "fixed_servers", ProxyServer: "proxy.example:3128" };
    const app = await launchBareApp({ env: browserUnder(policy) });
    const folder = tempDir();
    writeFileSync(join(folder, "page.html"), "<p>moored</p>");
    await app.inHost((host, previewRoot) => void Object.assign(host, { previewRoot }), folder);
    await app.setBody(`<oru-preview partition="${HTML_PREVIEW_PARTITION}" src="file://${folder}/page.html">`);
    const preview = await vi.waitUntil(
      () => app.page.frames().find((frame) => frame.url().includes("page.html")),
      { timeout: 15_000 },
    );
    await preview.getByText("moored").waitFor();
  });
});
