/*
 * Plays the hosted sign-in end to end against a service started for each test. A connection goes
 * through start, approval and poll; what it learns is sealed into a file below the directory, so
 * opening new connections on that directory acts as a restart. The service's request log shows
 * which questions were asked and how often, while injected faults decide how it answers. Time is
 * moved by letPass instead of being waited for, and the later groups cover token refresh, sign-out
 * and a keyring that is absent or replaced.
 */
import { mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { SecureStrings } from "@main/shell/desktop-types";
import { sha256 } from "@main/util/digest";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import { createFakeShell } from "@test/support/fake-shell";
import { letPass, openConnections, signIn } from "@test/support/hosted-connection";
import { startHostedService } from "@test/support/hosted-service";
import { describe, expect, test, vi } from "vitest";

const DEVICE = "/api/v1/auth/device";
const CONNECTION = "/api/v1/oru/connection";

/**
 * Brings a test past the sign-in. The fields of the opened connections are spread into the result,
 * so service, connection, hosted, changed and directory can be picked from one object.
 */
async function connected(options?: Parameters<typeof startHostedService>[0]) {
  const service = await startHostedService(options);
  const host = openConnections();
  const connection = await signIn(host.hosted, service);
  return { service, connection, ...host };
}

const grantFile = (directory: string) => {
  const folder = join(directory, "hosted-connections");
  const names = readdirSync(folder);
  // Having exactly one file is itself a check: a leftover temporary file or a second grant would
  // fail here. It also makes names[0] certain to exist.
  expect(names).toHaveLength(1);
  return join(folder, names[0]!);
};

test("a sign-in waits for the user, survives a restart, and leaves nothing readable", async () => {
  const service = await startHostedService();
  const { hosted, changed, directory } = openConnections();
  const authorization = await hosted.start("office", service.origin);
  expect(authorization).toMatchObject({ verificationUri: `${service.origin}/dsh/authorize`, interval: 1 });
  expect(JSON.stringify(authorization)).not.toMatch(/[A-Za-z0-9]{64}[^a-f0-9"]/);

  // This poll reaches the service and learns that approval is pending, which is null and not an
  // error. It also starts the one-second interval that holds back the next poll.
  expect(await hosted.poll("office")).toBeNull();
  await service.approve(authorization.userCode);
  // Asked again too early, the host doesn't even ask the service.
  expect(await hosted.poll("office")).toBeNull();
  // Two polls, one token request: the second returned null although the approval was already
  // there.
  expect((await service.log()).filter(({ path }) => path === `${DEVICE}/token`)).toHaveLength(1);
  letPass(1_000);
  const connection = await hosted.poll("office");
  expect(connection).toMatchObject({ availability: "connected", workspaceName: "Example Travel" });
  expect(changed).toHaveBeenLastCalledWith("office", { connection: true });

  // From here the test looks at what is on disk: the mask drops the file type bits from the mode,
  // leaving read and write for the owner alone.
  const file = grantFile(directory);
  expect(statSync(file).mode & 0o777).toBe(0o600);
  // With latin1 each byte becomes one character, so sealed binary content can be searched for
  // plain text without decoding errors.
  expect(readFileSync(file, "latin1")).not.toMatch(/_test_|workspace/);

  // New connections on the same directory know just what the file holds. The descriptor therefore
  // gives the binding but claims neither a check nor a connection until status has asked the
  // service.
  const restarted = openConnections(directory);
  expect(await restarted.hosted.descriptor("office")).toMatchObject({
    binding: connection?.binding,
    availability: "offline",
    storageAvailable: false,
    checkedAt: null,
  });
  expect(await restarted.hosted.status("office")).toMatchObject({ availability: "connected" });
  // Only the network came: what was on screen from before may stay.
  expect(restarted.changed.mock.calls).toEqual([["office", { connection: false }]]);
  // A second status finds nothing new, so listeners aren't called again.
  await restarted.hosted.status("office");
  expect(restarted.changed).toHaveBeenCalledTimes(1);
});

test("a personal sign-in has the same workspace id each time, and no refresh", async () => {
  const service = await startHostedService();
  const { hosted } = openConnections();
  const first = await signIn(hosted, service, PERSONAL_CONTENT_WORKSPACE_ID);
  const second = await signIn(hosted, service, PERSONAL_CONTENT_WORKSPACE_ID);
  expect(first.binding.visibility).toBe("personal");
  expect(second.binding).toEqual(first.binding);

  // The log length is the baseline: the refusal below has to come without any request, since a
  // personal sign-in isn't refreshed.
  const asked = (await service.log()).length;
  // That is 59 minutes and 35 seconds. The same step makes a workspace token due for refresh in
  // the tests further down.
  letPass(3_575_000);
  await expect(hosted.authorized(PERSONAL_CONTENT_WORKSPACE_ID)).rejects.toThrow("sign-in-again");
  expect(await service.log()).toHaveLength(asked);
});

test("a sign-in that is denied, expired, cancelled or superseded stores nothing", async () => {
  const service = await startHostedService();
  const { hosted, directory } = openConnections();
  // Polling with nothing started is answered like an authorization that has run out.
  await expect(hosted.poll("office")).rejects.toThrow("authorization-expired");

  await service.deny((await hosted.start("office", service.origin)).userCode);
  await expect(hosted.poll("office")).rejects.toThrow("access-denied");

  const { userCode, expiresAt } = await hosted.start("office", service.origin);
  await service.approve(userCode);
  // Moves the clock to expiresAt itself and not past it, so the moment of expiry already counts as
  // expired, even for a code that was approved.
  letPass(expiresAt - Date.now());
  await expect(hosted.poll("office")).rejects.toThrow("authorization-expired");
  vi.useRealTimers();

  // A poll makes two requests, first for the token and then for the connection. Cancelling has to
  // work during either one.
  for (const step of [`${DEVICE}/token`, CONNECTION]) {
    await service.approve((await hosted.start("office", service.origin)).userCode);
    await service.fault({ mode: "delay", path: step, ms: 400 });
    // The expectation is attached before the cancel, so the rejection has a handler by the time it
    // happens.
    const poll = expect(hosted.poll("office")).rejects.toThrow("disconnected");
    // Cancelling must wait until the service has received the request. Otherwise the poll could be
    // stopped before the step under test, and the 400 ms delay would prove nothing.
    await expect.poll(async () => (await service.log()).at(-1)?.path).toBe(step);
    hosted.cancelAuthorization("office");
    await poll;
  }
  expect(await hosted.descriptor("office")).toBeNull();
  // Not even the hosted-connections folder may exist, since no attempt got as far as storing.
  expect(readdirSync(directory)).toEqual([]);
});

test.each([408, 425, 429])("a service that says %i is asked again later", async (status) => {
  const service = await startHostedService();
  const { hosted } = openConnections();
  await service.approve((await hosted.start("office", service.origin)).userCode);
  // Both requests of a poll are refused once. The first round fails at the token, the second gets
  // the token and fails at the connection, and the third poll succeeds on the same approval.
  for (const path of [`${DEVICE}/token`, CONNECTION]) {
    // A fault is used up by the request it meets: the last poll goes through without anything
    // being reset.
    await service.fault({ mode: "refuse", path, status });
    await expect(hosted.poll("office")).rejects.toThrow("offline");
    letPass(1_000);
  }
  expect(await hosted.poll("office")).toMatchObject({ availability: "connected" });
});

test("once approved, a failed look at the workspace costs no second approval", async () => {
  const service = await startHostedService();
  const { hosted } = openConnections();
  await service.approve((await hosted.start("office", service.origin)).userCode);
  await service.fault({ mode: "drop-before", path: CONNECTION });
  await expect(hosted.poll("office")).rejects.toThrow("offline");
  letPass(1_000);
  expect(await hosted.poll("office")).toMatchObject({ availability: "connected" });
  // One token request over two polls means that the token from the failed poll was held and used
  // again. Asking anew would spend an approval that the user gave once.
  expect((await service.log()).filter(({ path }) => path === `${DEVICE}/token`)).toHaveLength(1);
});

test("only codes of the right form, from the service itself, are shown", async () => {
  const service = await startHostedService();
  const { hosted } = openConnections();
  // The valid answer sits on the limits: 60 seconds is the shortest life, 30 the longest interval
  // and 32 characters the shortest device code. One step beyond, as with 59, 31 and 31 below, is
  // refused.
  const code = {
    userCode: "ABCD-2345",
    deviceCode: "d".repeat(32),
    expiresIn: 60,
    interval: 30,
    verificationUri: `${service.origin}/dsh/authorize`,
  };
  const start = async (changes: object) => {
    // In this mode a status of 200 with a body replaces the service's own answer, so start sees
    // exactly these fields.
    await service.fault({
      mode: "refuse",
      path: DEVICE,
      status: 200,
      body: { data: { ...code, ...changes } },
    });
    return hosted.start("office", service.origin);
  };
  // The unchanged answer has to pass first; only then does each refusal below come down to the one
  // field that was changed.
  await expect(start({})).resolves.toMatchObject({ userCode: "ABCD-2345" });
  for (const wrong of [
    { interval: 0 },
    { interval: 31 },
    { expiresIn: 59 },
    { expiresIn: 1_801 },
    { userCode: "abcd-2345" },
    { userCode: "ABCD-2340" },
    { deviceCode: "d".repeat(31) },
    { deviceCode: "d".repeat(129) },
    { verificationUri: "https://elsewhere.example/dsh/authorize" },
    { browserPostUri: `${service.origin}/dsh/connect?code=1` },
    { browserPostUri: "https://elsewhere.example/dsh/connect" },
  ]) {
    // The second argument names the changed field when a case fails, which a loop would otherwise
    // hide.
    await expect(start(wrong), JSON.stringify(wrong)).rejects.toThrow("invalid");
  }
  // These are refused for the origin itself, with no fault set. A trailing slash is enough to
  // spoil an origin that is accepted without it.
  for (const origin of ["http://127.0.0.1:1", `${service.origin}/`, "https://a:b@example.com", "example"]) {
    await expect(hosted.start("office", origin)).rejects.toThrow("invalid");
  }
});

test("an older service is asked again without the browser's help; one without sign-in says so", async () => {
  const service = await startHostedService({ noHandoff: true });
  const { hosted } = openConnections();
  expect(await hosted.start("office", service.origin)).not.toHaveProperty("browserUrl");
  // One call to start made both requests: 422 for the first, then 200 for the plainer one.
  expect((await service.log()).map(({ status }) => status)).toEqual([422, 200]);
  await service.fault({ mode: "refuse", path: DEVICE, status: 404 });
  await expect(hosted.start("office", service.origin)).rejects.toMatchObject({
    code: "server-update-required",
    httpStatus: 404,
  });
});

test("a workspace's sign-in can't be replaced by that of another one", async () => {
  const { service, hosted, connection } = await connected();
  // The connection is bound to the first workspace. The attempt fails after approval, and the
  // descriptor must equal the earlier one, so nothing was overwritten on the way.
  await expect(signIn(hosted, service, "office", "other")).rejects.toThrow("other-account");
  expect(await hosted.descriptor("office")).toEqual(connection);
});

describe("the access token", () => {
  test("is refreshed once for all who need it, also across a restart", async () => {
    const { service, hosted, directory } = await connected();
    const old = await hosted.authorized("office");
    letPass(3_575_000);
    // Both calls find the token due at the same moment and must share one refresh: they get equal
    // tokens, and the log shows a single request.
    const [first, second] = await Promise.all([hosted.authorized("office"), hosted.authorized("office")]);
    expect(first.token).toBe(second.token);
    expect(first.token).not.toBe(old.token);
    expect((await service.log()).filter(({ path }) => path === `${DEVICE}/refresh`)).toHaveLength(1);
    vi.useRealTimers();
    // New connections return the refreshed token, so it was written to disk and not just kept in
    // memory.
    expect((await openConnections(directory).hosted.authorized("office")).token).toBe(first.token);
  });

  test("is not taken for another account, nor after a sign-out", async () => {
    const { service, hosted } = await connected();
    const { token, refreshToken, expiresAt } = await hosted.authorized("office");
    letPass(3_575_000);
    // A complete answer in which the user differs from the one who signed in. The refresh has to
    // compare the account, not merely the shape of the answer.
    const data = {
      connectionType: "workspace",
      token,
      refreshToken,
      expiresAt,
      refreshExpiresAt: expiresAt,
      user: { id: "somebody-else" },
      workspace: { id: "workspace-example" },
    };
    await service.fault({ mode: "refuse", path: `${DEVICE}/refresh`, status: 200, body: { data } });
    await expect(hosted.authorized("office")).rejects.toThrow("disconnected");

    // The service's answer has shown what time it is there.
    letPass(3_575_000);
    await service.fault({ mode: "delay", path: `${DEVICE}/refresh`, ms: 400 });
    // Counted before the refresh starts, so that one more entry means its request has arrived and
    // is being delayed.
    const before = (await service.log()).length;
    const refresh = expect(hosted.authorized("office")).rejects.toThrow("disconnected");
    await expect.poll(async () => (await service.log()).length).toBe(before + 1);
    // The sign-out comes while the refresh is in flight. The late answer must not bring the
    // connection back, which the descriptor confirms.
    await hosted.disconnect("office");
    await refresh;
    expect(await hosted.descriptor("office")).toMatchObject({ availability: "disconnected" });
  });

  test("a refused refresh asks the user to sign in again", async () => {
    const { service, hosted, changed } = await connected();
    letPass(3_575_000);
    await service.fault({ mode: "refuse", path: `${DEVICE}/refresh`, status: 401 });
    expect(await hosted.status("office")).toMatchObject({ availability: "sign-in-again" });
    // Here connection is true, as after a sign-in, because the standing of the sign-in changed. A
    // mere return of the network reports false.
    expect(changed).toHaveBeenLastCalledWith("office", { connection: true });
  });
});

test("signing out erases the tokens, and the binding stays known", async () => {
  const { service, hosted, directory, connection } = await connected();
  const generation = hosted.generation("office");
  await hosted.disconnect("office");
  // Work begun before the sign-out can be told from later work by its lower generation.
  expect(hosted.generation("office")).toBeGreaterThan(generation);
  const asked = (await service.log()).length;
  // The running connections and restarted ones must agree, so the sign-out has to be on disk as
  // well as in memory.
  for (const { hosted: run } of [{ hosted }, openConnections(directory)]) {
    expect(await run.status("office")).toMatchObject({
      binding: connection.binding,
      availability: "disconnected",
    });
    await expect(run.authorized("office")).rejects.toThrow("disconnected");
  }
  // A signed-out connection answers from what it has stored, without a single request.
  expect(await service.log()).toHaveLength(asked);
  // A separately created fake shell can open the file, so its secrets aren't tied to one instance.
  const { secrets } = createFakeShell();
  expect(JSON.parse(await secrets.decrypt(readFileSync(grantFile(directory))))).toMatchObject({
    token: "",
    refreshToken: "",
  });
  // Being signed out doesn't block the same connection id from signing in again.
  expect(await signIn(hosted, service)).toMatchObject({ availability: "connected" });
});

test("a sign-in that the disk refuses isn't put down to the keyring, and is kept as soon as it can be", async () => {
  const service = await startHostedService();
  const { hosted, directory } = openConnections();
  await service.approve((await hosted.start("office", service.origin)).userCode);
  // The file name is the digest of the connection id, which lets the test block the place before
  // anything is written there.
  const obstacle = join(directory, "hosted-connections", `${sha256("office")}.bin`);
  // A folder with something in it can't be replaced by a file, so saving fails although the
  // keyring works. The error must be "disk", not the "storage" of the keyring tests.
  mkdirSync(join(obstacle, "in-the-way"), { recursive: true });
  await expect(hosted.poll("office")).rejects.toThrow("disk");
  rmSync(obstacle, { recursive: true });
  letPass(1_000);
  // The approval survived the failed save: with the obstacle gone, another poll is enough.
  expect(await hosted.poll("office")).toMatchObject({ availability: "connected" });
});

describe("without a keyring", () => {
  test("nothing is written, and it works as soon as there is one", async () => {
    const service = await startHostedService();
    const { secrets } = createFakeShell();
    // A mock whose answer can be changed later, so the same connections live through the keyring's
    // arrival.
    const isAvailable = vi.fn(async () => false);
    const { hosted, directory } = openConnections(undefined, { ...secrets, isAvailable });
    await service.approve((await hosted.start("office", service.origin)).userCode);
    await expect(hosted.poll("office")).rejects.toThrow("storage");
    expect(await hosted.descriptor("office")).toBeNull();
    // The recursive listing would show an empty subfolder too, so really nothing was created.
    expect(readdirSync(directory, { recursive: true })).toEqual([]);

    isAvailable.mockResolvedValue(true);
    letPass(1_000);
    expect(await hosted.poll("office")).toMatchObject({ availability: "connected" });
  });

  test("a stored sign-in is refused, never lost", async () => {
    const { directory } = await connected();
    const { secrets } = createFakeShell();
    const isAvailable = vi.fn(async () => false);
    const { hosted } = openConnections(directory, { ...secrets, isAvailable });
    // It must reject and not answer null, since null stands for a connection that has no sign-in
    // at all.
    await expect(hosted.descriptor("office")).rejects.toThrow("storage");
    await expect(hosted.status("office")).rejects.toThrow("storage");
    isAvailable.mockResolvedValue(true);
    // The same connections recover without a new sign-in, so the failure was neither remembered
    // nor written over the file.
    expect(await hosted.status("office")).toMatchObject({ availability: "connected" });
  });

  test("a sign-in sealed with a key that is gone makes way for a new one, or for none", async () => {
    const { service, directory } = await connected();
    const { secrets } = createFakeShell();
    /** A keyring made anew, which opens only what it sealed itself. */
    const newKeyring: SecureStrings = {
      ...secrets,
      // The sealed bytes pass through a string to get their mark, which keeps them intact only
      // while the fake's sealed form is valid UTF-8.
      encrypt: async (text) => Buffer.from(`new:${await secrets.encrypt(text)}`),
      async decrypt(sealed) {
        if (!sealed.toString().startsWith("new:")) throw new Error("wrong key");
        // Drops the four bytes of "new:" before handing the rest to the fake that sealed it.
        return secrets.decrypt(sealed.subarray(4));
      },
    };
    const file = grantFile(directory);
    // The new sign-in below overwrites this file, so its bytes are kept to stage the unreadable
    // state a second time.
    const lost = readFileSync(file);

    const { hosted } = openConnections(directory, newKeyring);
    await expect(hosted.descriptor("office")).rejects.toThrow("storage");
    expect(await signIn(hosted, service)).toMatchObject({ availability: "connected" });

    writeFileSync(file, lost);
    // Opened afresh, because the earlier connections hold the new sign-in in memory and would not
    // depend on the restored file.
    const another = openConnections(directory, newKeyring).hosted;
    await another.disconnect("office");
    // Nothing could be read from the old file, so no binding is left to report. An ordinary
    // sign-out would still give a descriptor that says "disconnected".
    expect(await another.descriptor("office")).toBeNull();
  });
});
