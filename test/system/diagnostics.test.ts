/*
 * Asks the running host for its diagnostics report over the bridge and checks both what it tells
 * and what it holds back. Each test starts from a fresh home folder, puts settings, key files or
 * workspaces in place, and only then requests the report, since that call reads the state under
 * test. The first test covers the healthy case, the second the classes of API keys, the third a
 * missing engine with broken files. Two of them also search the whole serialised report for a
 * secret.
 */
import { existsSync, mkdirSync, rmdirSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { appLog } from "@main/log/app-log";
import { workspaceTrustStore } from "@main/trust/workspace-trust";
import { i18n } from "@shared/i18n/translate";
import { installEngine } from "@test/support/engine";
import { startHost } from "@test/support/host";
import { freshHome, tempDir } from "@test/support/sandbox";
import { afterEach, beforeEach, expect, test, vi } from "vitest";

let home: string;
let dataDir: string;

/**
 * The parent folders are made first because writeFileSync doesn't create them; with recursive set,
 * a folder that already exists is no error.
 */
function put(path: string, content: string): void {
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, content);
}

async function startWithEngine() {
  const host = await startHost();
  await host.bridge.settings.save(installEngine().settings());
  return host;
}

beforeEach(() => {
  ({ home, dataDir } = freshHome());
});

// Stubbed variables and the i18n language belong to the process, so without this reset they would
// reach the next test.
afterEach(async () => {
  vi.unstubAllEnvs();
  await i18n.changeLanguage("en");
});

test("reports the engine, the workspaces and recent trouble", async () => {
  const { bridge, workspaceManager } = await startWithEngine();
  const kept = await workspaceManager.createWorkspace("kept", tempDir());
  const gone = await workspaceManager.createWorkspace("gone", tempDir());
  await workspaceManager.setActiveWorkspace(gone.id);
  await workspaceTrustStore.trust(kept.path);
  // The folder goes only after the workspace was created and made active, so the entry stays in
  // the list while its path no longer exists.
  rmdirSync(gone.path);
  // The routine line is logged after the warning. If it counted as trouble, it would be the last
  // of recentErrors and the check at the end would fail.
  appLog.warn("app", "worth a look");
  appLog.info("app", "routine");

  const report = await bridge.diagnostics.get();
  expect(report).toMatchObject({
    oruBinary: { found: true, source: "override", failureReason: null, rejectedOverride: null },
    oruVersion: expect.stringMatching(/\d+\.\d+/),
    providers: [],
    providersError: null,
    permissions: { mode: "ask-edits", globalRuleCount: 0, globalRulesError: null },
    storage: { guiDataDir: dataDir, sessionsRoot: join(home, ".oru", "agent", "sessions") },
  });
  // Sorting by name keeps the test independent of the order in which the report lists workspaces.
  expect(report.workspaces.toSorted((a, b) => a.name.localeCompare(b.name))).toMatchObject([
    { name: "gone", pathExists: false, trusted: false, oruStatus: "stopped" },
    { name: "kept", pathExists: true, trusted: true },
  ]);
  expect(report.recentErrors.at(-1)?.message).toBe("worth a look");
});

test("tells the kind of each key without copying it or running its command", async () => {
  const { bridge } = await startWithEngine();
  const marker = join(home, "ran");
  // The literal key starts with a space, so its dollar sign doesn't come first and it isn't taken
  // for the name of a variable. A provider that is null still gets a row, with no models and no
  // key.
  const providers = {
    literal: { apiKey: " $sk-secret", models: [{ id: "a" }, { id: "b" }] },
    shell: { apiKey: `!touch ${marker}` },
    set: { apiKey: "$FROM_FILE" },
    empty: { apiKey: "$EMPTIED" },
    none: null,
  };
  put(join(home, ".oru", "agent", "models.json"), JSON.stringify({ providers }));
  put(join(home, ".oru", ".env"), "FROM_FILE=sk-secret\nEMPTIED=sk-secret\n");
  // The process value wins over the .env file even when it is empty: EMPTIED has a value in the
  // file, yet the report must call it missing.
  vi.stubEnv("EMPTIED", "");

  const report = await bridge.diagnostics.get();
  expect(report.providers).toEqual([
    { name: "literal", modelCount: 2, keyState: "literal" },
    { name: "shell", modelCount: 0, keyState: "shell" },
    { name: "set", modelCount: 0, keyState: "env-set", envVar: "FROM_FILE" },
    { name: "empty", modelCount: 0, keyState: "env-missing", envVar: "EMPTIED" },
    { name: "none", modelCount: 0, keyState: "none" },
  ]);
  expect(JSON.stringify(report)).not.toContain("sk-secret");
  // The shell key would create this file if its command were run, so its absence shows that the
  // key was only classified.
  expect(existsSync(marker)).toBe(false);
});

test("reports a missing engine and broken files in English, without quoting the models file", async () => {
  const { bridge } = await startHost();
  const missing = join(home, "no-engine");
  // Chinese is saved as the language, while the messages expected below are English.
  await bridge.settings.save({ oruExecutablePath: missing, oruEngine: "oru", language: "zh-CN" });
  // The missing quotes make this invalid JSON. A parser's message may quote the text near the
  // error, so the expected message is a fixed one and the secret must not show up in the report.
  put(join(home, ".oru", "agent", "models.json"), '{"apiKey": sk-secret}');
  // Rules of an unknown version give a count of null and an error, not a count of 0, which would
  // read as "no rules".
  put(join(dataDir, "permission-rules.json"), '{"version": 2}');

  const report = await bridge.diagnostics.get();
  expect(report).toMatchObject({
    oruBinary: {
      found: false,
      rejectedOverride: missing,
      failureReason: expect.stringContaining("does not exist"),
    },
    oruVersion: null,
    providers: null,
    providersError: "models.json is not valid JSON",
    permissions: { globalRuleCount: null, globalRulesError: expect.stringContaining("version") },
  });
  expect(JSON.stringify(report)).not.toContain("sk-secret");
});
