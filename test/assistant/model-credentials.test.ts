/*
 * Tests where model keys are found and how they get into the environment. The Keychain and sops
 * are replaced by small programs that print a set answer and record their arguments, while home
 * folder and platform are passed in, so the machine's own keys play no part. ModelCredentials
 * keeps track of which keys it added itself, and only those may it take away again.
 */
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { printCredentialReport } from "@main/assistant/credential-report";
import { readKeychain } from "@main/assistant/credential-sources";
import { modelCredential, resolveLauncherCredentials } from "@main/assistant/launcher-credentials";
import { ModelCredentials } from "@main/assistant/model-credentials";
import { standInProgram } from "@test/support/programs";
import { tempDir } from "@test/support/sandbox";
import { expect, it } from "vitest";

const SETTINGS = { oruEngine: "quon", defaultProvider: "deepseek", defaultModel: "deepseek-flash" } as const;

/**
 * Creates the folder of the file first. Strings are written as they are, for YAML; other content
 * becomes JSON.
 */
function writeIn(home: string, path: string, content: unknown): void {
  mkdirSync(join(home, path, ".."), { recursive: true });
  writeFileSync(join(home, path), typeof content === "string" ? content : JSON.stringify(content));
}

it("keys from the Keychain come and go, and those of the user stay", async () => {
  const folder = tempDir();
  const keychain = standInProgram(folder, "security", { stdout: "from-keychain\n" });
  // ModelCredentials changes this very object, so the test can read the result from it.
  const env: NodeJS.ProcessEnv = { OPENAI_API_KEY: "own" };
  const credentials = new ModelCredentials(env, (input) =>
    resolveLauncherCredentials({
      ...input,
      homeDir: tempDir(),
      platform: "darwin",
      lookup: (name) => readKeychain(name, join(folder, "security")),
    }),
  );

  expect(await credentials.refresh(SETTINGS)).toMatchObject({ sefa: "available", ziv: "available" });
  const found = {
    DEEPSEEK_API_KEY: "from-keychain",
    TYPESAFE_API_KEY: "from-keychain",
    OPENAI_API_KEY: "own",
  };
  expect(env).toEqual(found);
  // The fifth argument is the name that is looked up. OPENAI_API_KEY isn't among them, and its own
  // value stays.
  expect(keychain.calls().map((args) => args[4])).toEqual(["TYPESAFE_API_KEY", "DEEPSEEK_API_KEY"]);

  // Found again, and not taken for inherited.
  await credentials.refresh(SETTINGS);
  expect(env).toEqual(found);
  // The value now differs from the one that was put there, so it counts as the user's. When the
  // lookup fails, this key stays and DEEPSEEK_API_KEY, still unchanged, is removed.
  env.TYPESAFE_API_KEY = "typed since";
  keychain.answerWith({ exitCode: 44 });
  expect(await credentials.refresh(SETTINGS)).toMatchObject({ sefa: "missing", ziv: "available" });
  expect(env).toEqual({ OPENAI_API_KEY: "own", TYPESAFE_API_KEY: "typed since" });
});

it("an encrypted file supplies only the keys that it is meant to, and the report names none", async () => {
  const homeDir = tempDir();
  // One value for each rule: a listed key is trimmed, a key missing from the list is ignored, and
  // so is a listed one that isn't a string.
  const decrypted = { DEEPSEEK_API_KEY: " from-sops ", OPENAI_API_KEY: "not-listed", TYPESAFE_API_KEY: 5 };
  const sops = standInProgram(homeDir, "sops", { stdout: JSON.stringify(decrypted) });
  const configure = (version: number, executable: string) =>
    writeIn(homeDir, ".config/oru-desktop/launcher-credentials.json", {
      version,
      sops: { file: "/keys.enc.json", executable, keys: ["DEEPSEEK_API_KEY", "TYPESAFE_API_KEY"] },
    });
  const resolve = () =>
    resolveLauncherCredentials({ settings: SETTINGS, env: {}, homeDir, platform: "linux" });

  configure(1, join(homeDir, "sops"));
  const { env, report } = await resolve();
  expect(env).toEqual({ DEEPSEEK_API_KEY: "from-sops" });
  // The key of the chosen provider is enough to be ready; the other two may be missing.
  expect(report).toMatchObject({
    ready: true,
    snapshot: "available",
    sources: { OPENAI_API_KEY: "missing" },
  });
  expect(sops.calls()).toEqual([["--decrypt", "--output-type", "json", "/keys.enc.json"]]);
  const lines: string[] = [];
  printCredentialReport(report, (line) => lines.push(line));
  // The lines give the name of the variable and its source, but not the value.
  expect(lines).toEqual([
    "Model credential DEEPSEEK_API_KEY: available from sops. Provider acceptance is checked when Sefa replies.",
    "TypeSafe suggestions: credential missing or unavailable; manual filing remains available.",
  ]);

  sops.answerWith({ exitCode: 1 });
  expect((await resolve()).report).toMatchObject({ ready: false, snapshot: "unavailable" });
  // A program given by its bare name instead of a full path makes the configuration invalid, and
  // so does an unknown version. A program that fails, as above, only makes the keys unavailable.
  configure(1, "sops");
  expect((await resolve()).report).toMatchObject({ ready: false, snapshot: "config-invalid" });
  configure(2, join(homeDir, "sops"));
  expect((await resolve()).report.snapshot).toBe("config-invalid");
});

// Without a models file the provider decides the variable. With one, a name counts with or without
// the dollar sign. A key written out in the file is left to the engine, and since the comparison
// is exact, the result can't carry it along. A lone brace is broken YAML.
it.each([
  [undefined, "deepseek", { status: "environment", name: "DEEPSEEK_API_KEY" }],
  [undefined, "other", { status: "engine-managed" }],
  ["$MY_KEY", "deepseek", { status: "environment", name: "MY_KEY" }],
  ["MY_KEY", "deepseek", { status: "environment", name: "MY_KEY" }],
  ["sk-written-out", "deepseek", { status: "engine-managed" }],
  ["{", "deepseek", { status: "config-unreadable" }],
])("with the key %s in the models file, %s is served", async (apiKey, defaultProvider, expected) => {
  const home = tempDir();
  if (apiKey) writeIn(home, ".quon/agent/models.yml", `providers:\n  deepseek:\n    apiKey: ${apiKey}\n`);
  expect(await modelCredential({ ...SETTINGS, defaultProvider }, home)).toEqual(expected);
});
