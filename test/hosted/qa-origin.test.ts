/*
 * Checks which origin onboarding uses when a launch option asks for the testers' service. The
 * build's values are stubbed into the environment, throwaway certificates are made with openssl,
 * and choose then calls the function with one condition changed at a time. Without the option the
 * usual origin comes back; with it, a condition that fails makes the call throw instead of falling
 * back.
 */
import { execFileSync } from "node:child_process";
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { alpha15OnboardingOrigin } from "@main/hosted/qa-origin";
import { sha256 } from "@main/util/digest";
import { MORLEX_ORIGIN } from "@shared/app/product-name";
import { tempDir } from "@test/support/sandbox";
import { afterEach, expect, test, vi } from "vitest";

const ORIGIN = "https://testers.example:8443";
const OPTION = "--morlex-alpha15-qa=open-sesame";
const DAY_MS = 24 * 3600 * 1000;

afterEach(() => vi.unstubAllEnvs());

test("the testers' service needs their build, switch, profile and certificate", () => {
  const folder = tempDir("certificates");
  const makeCertificate = (name: string, ...options: string[]) => {
    const file = join(folder, `${name}.pem`);
    // Self-signed and valid for two days from now, which the checks with a shifted clock rely on.
    const key = "-x509 -nodes -newkey ec -pkeyopt ec_paramgen_curve:P-256 -days 2 -subj /CN=QA".split(" ");
    execFileSync("openssl", ["req", ...key, ...options, "-keyout", `${file}.key`, "-out", file], {
      stdio: "pipe",
    });
    return file;
  };
  const authority = makeCertificate("authority");
  const leaf = makeCertificate("leaf", "-addext", "basicConstraints=critical,CA:FALSE");
  const build = (accessCode: string, certificate = authority) => {
    vi.stubEnv("ORU_BUILD_QA_ORIGIN", ORIGIN);
    vi.stubEnv("ORU_BUILD_QA_ACCESS_CODE", accessCode);
    // The pin is the digest of the whole file as it lies on disk, not of the decoded certificate.
    vi.stubEnv("ORU_BUILD_QA_CA_SHA256", sha256(readFileSync(certificate)));
  };
  const env = { ORU_DESKTOP_USER_DATA_DIR: "/tmp/alpha15-qa-ada", NODE_EXTRA_CA_CERTS: authority };
  // The defaults describe a launch that succeeds once build has run, so a changed argument is
  // alone to blame for a failure.
  const choose = (args = [OPTION], changes: object = {}, isPackaged = true, now = Date.now()) =>
    alpha15OnboardingOrigin(["morlex-oru", ...args], { ...env, ...changes }, isPackaged, now);

  const option = "Invalid alpha.15 QA launch option";
  expect(choose([])).toBe(MORLEX_ORIGIN);
  // No build values are stubbed yet. An empty code must not pass as equal to a missing one.
  for (const args of [[OPTION], ["--morlex-alpha15-qa="]]) expect(() => choose(args)).toThrow(option);

  build("open-sesame");
  expect(choose()).toBe(ORIGIN);
  expect(choose([])).toBe(MORLEX_ORIGIN);
  // No value, the option given twice and a trailing space: the option has to match exactly and
  // occur once.
  for (const args of [["--morlex-alpha15-qa"], [OPTION, OPTION], [`${OPTION} `]]) {
    expect(() => choose(args)).toThrow(option);
  }
  expect(() => choose([OPTION], {}, false)).toThrow(option);

  const profile = "Alpha.15 QA launch requires an isolated absolute profile";
  // In turn no folder, a relative one, and an absolute one whose name lacks the testers' prefix.
  for (const ORU_DESKTOP_USER_DATA_DIR of [undefined, "alpha15-qa-ada", "/tmp/ada"]) {
    expect(() => choose([OPTION], { ORU_DESKTOP_USER_DATA_DIR })).toThrow(profile);
  }
  expect(() => choose([OPTION], { NODE_EXTRA_CA_CERTS: "ca.pem" })).toThrow("Alpha.15 QA CA path is missing");
  expect(() => choose([OPTION], { NODE_EXTRA_CA_CERTS: `${authority}.key` })).toThrow(
    "Alpha.15 QA CA is unreadable or invalid",
  );

  const mismatch = "Alpha.15 QA CA does not match the pinned, valid certificate";
  expect(() => choose([OPTION], { NODE_EXTRA_CA_CERTS: leaf })).toThrow(mismatch);
  // Three days ahead is past the two days of validity, and a day back is before they begin.
  expect(() => choose([OPTION], {}, true, Date.now() + 3 * DAY_MS)).toThrow(mismatch);
  expect(() => choose([OPTION], {}, true, Date.now() - DAY_MS)).toThrow(mismatch);
  // With the leaf itself pinned the digest fits, so only its CA:FALSE is left to refuse it.
  build("open-sesame", leaf);
  expect(() => choose([OPTION], { NODE_EXTRA_CA_CERTS: leaf })).toThrow(mismatch);
});
