/*
 * Takes hosted onboarding through its whole course against a service started for the test: an
 * attempt is begun, its user code is approved on the service, and finish turns it into a
 * workspace. The tests then disturb one step at a time, with a damaged file, a save that fails, a
 * second attempt or a cancel in mid-request. The order begin, approve, finish matters, since
 * finish has nothing to give before the approval. Further tests cover which invitation links are
 * accepted, which page the user is sent to first, and the page that is served once on this
 * machine.
 */
import { writeFileSync } from "node:fs";
import { request } from "node:http";
import { join } from "node:path";
import { HostedOnboardingService } from "@main/hosted/hosted-onboarding-service";
import { invitationUrl } from "@main/hosted/invitation-url";
import { sha256 } from "@main/util/digest";
import { WorkspaceManager } from "@main/workspaces/workspace-manager";
import { letPass, openConnections } from "@test/support/hosted-connection";
import { startHostedService } from "@test/support/hosted-service";
import { freshHome } from "@test/support/sandbox";
import { expect, test, vi } from "vitest";

const TOKEN = "0A1b2c3d-0000-4000-8000-00000000abcd";

async function start(options?: Parameters<typeof startHostedService>[0]) {
  freshHome();
  const service = await startHostedService(options);
  const host = openConnections();
  const workspaces = new WorkspaceManager();
  await workspaces.initialize();
  const onboarding = new HostedOnboardingService(host.hosted, workspaces, service.origin);
  // Goes through a whole sign-in. The approval has to come between begin and finish, and the
  // optional workspace selects which one the service approves.
  async function connect(workspace?: string) {
    const { attemptId, userCode } = await onboarding.begin();
    await service.approve(userCode, workspace);
    return onboarding.finish(attemptId);
  }
  return { service, workspaces, onboarding, connect, ...host };
}

test("connecting ends with a workspace, and the next time with the same one", async () => {
  const { service, workspaces, onboarding, connect, hosted } = await start();
  const { attemptId, userCode } = await onboarding.begin();
  // Asking too early is no error: null means that the approval is still awaited, and the attempt
  // stays usable.
  expect(await onboarding.finish(attemptId)).toBeNull();
  await service.approve(userCode);
  letPass(1_000);
  // Two calls overlap on one attempt. The first gets the workspace and the second null, so the
  // work is neither shared nor done twice. Once the first is through, asking again gives the same
  // result.
  const [result, meanwhile] = await Promise.all([onboarding.finish(attemptId), onboarding.finish(attemptId)]);
  expect(result).toEqual({
    workspaceId: expect.stringMatching(/^hosted-[0-9a-f]{32}$/),
    name: "Example Travel",
  });
  expect(meanwhile).toBeNull();
  expect(await onboarding.finish(attemptId)).toEqual(result);

  // Signing out does not remove the workspace, so connecting again leads back to the same id. The
  // other workspace gets an id of its own, which makes two in the list and not three.
  await hosted.disconnect(result!.workspaceId);
  expect(await connect()).toEqual(result);
  expect(await connect("other")).not.toMatchObject({ workspaceId: result!.workspaceId });
  expect(workspaces.getWorkspaces()).toHaveLength(2);
  expect(await onboarding.catalog()).toContainEqual({
    workspaceId: result!.workspaceId,
    connection: expect.objectContaining({ availability: "connected" }),
  });
});

test("a sign-in that can't be read hides no other workspace", async () => {
  const { service, workspaces, connect, directory } = await start();
  const damaged = await connect();
  const sound = await connect("other");
  // The file is named by the digest of the workspace id, so exactly one of the two connections is
  // overwritten.
  const file = `${sha256(damaged!.workspaceId)}.bin`;
  writeFileSync(join(directory, "hosted-connections", file), "sealed with another key");
  // Opening the same directory anew makes the catalog depend on the files, and not on what the
  // first set of connections may still hold in memory.
  const { hosted } = openConnections(directory);
  const catalog = await new HostedOnboardingService(hosted, workspaces, service.origin).catalog();
  expect(catalog.map(({ workspaceId }) => workspaceId)).toEqual([sound!.workspaceId]);
});

test("a registration that fails is tried again without another sign-in", async () => {
  const { service, workspaces, onboarding } = await start();
  const { attemptId, userCode } = await onboarding.begin();
  await service.approve(userCode);
  // Only the first save fails. The approval has been given by then, so the second finish has to
  // get by with the same attempt id and no new begin.
  vi.spyOn(workspaces.registry, "save").mockRejectedValueOnce(new Error("disk full"));
  await expect(onboarding.finish(attemptId)).rejects.toThrow("disk full");
  expect(await onboarding.finish(attemptId)).toMatchObject({ name: "Example Travel" });
});

test("only the latest attempt counts", async () => {
  const { service, workspaces, onboarding } = await start();
  // The second begin overtakes the first before that has settled. With allSettled the rejection of
  // the first does not hide the result of the second.
  const [first, second] = await Promise.allSettled([onboarding.begin(), onboarding.begin()]);
  expect(first.status).toBe("rejected");
  const { attemptId, userCode } = (second as PromiseFulfilledResult<{ attemptId: string; userCode: string }>)
    .value;
  // An id that is not the current attempt's is answered like one that has run out.
  await expect(onboarding.finish("connect-other")).rejects.toThrow("authorization-expired");

  await service.approve(userCode);
  // The delay holds finish at its connection request, and the poll waits until that request is the
  // last in the log, so the cancel falls in the middle of it. The waiting call ends as
  // disconnected, a later one finds no attempt, and no workspace is left behind.
  await service.fault({ mode: "delay", path: "/api/v1/oru/connection", ms: 400 });
  const overtaken = onboarding.finish(attemptId);
  await expect.poll(async () => (await service.log()).at(-1)?.path).toBe("/api/v1/oru/connection");
  onboarding.cancel(attemptId);
  await expect(overtaken).rejects.toThrow("disconnected");
  await expect(onboarding.finish(attemptId)).rejects.toThrow("authorization-expired");
  expect(workspaces.getWorkspaces()).toEqual([]);
});

test("invitations are reduced to the service's own address and their token", async () => {
  const origin = "https://service.example";
  const link = `${origin}/accept-invite?token=${TOKEN}`;
  // Spaces around the link and further parameters are dropped, so the result is the bare link
  // again.
  expect(invitationUrl(` ${link}&source=mail `, origin)).toBe(link);
  // None of these is repaired; each gives null. The padded link is 2,049 characters long and would
  // be a good one after trimming, so the length is judged with the spaces still there.
  for (const other of [
    `${link}&token=${TOKEN}`,
    `${link}#later`,
    link.replace("invite?", "invite/?"),
    link.replace("service", "other"),
    link.replace("https://", "https://ada@"),
    link.replace("https", "http"),
    `${origin}/accept-invite?token=1`,
    `${link}${" ".repeat(2_049 - link.length)}`,
    "token",
    null,
  ]) {
    expect(invitationUrl(other, origin), String(other)).toBeNull();
  }
});

test("without a page on this machine, joining and signing up come first", async () => {
  const { service, onboarding } = await start({ noHandoff: true });
  const { origin } = service;
  const firstPage = async (options?: object) => (await onboarding.begin(options)).verificationUri;
  // The encoded form of /dsh/authorize, the page that comes first when there is nothing to join or
  // create.
  const back = "returnTo=%2Fdsh%2Fauthorize";
  const link = `${origin}/accept-invite?token=${TOKEN}`;
  expect(await firstPage()).toBe(`${origin}/dsh/authorize`);
  expect(await firstPage({ intent: "create" })).toBe(`${origin}/signup?${back}`);
  // The invitation is reduced before returnTo is added, so source=mail does not reach the page.
  expect(await firstPage({ invitationUrl: `${link}&source=mail` })).toBe(`${link}&${back}`);
  const asked = (await service.log()).length;
  // A bad invitation fails before the service is asked for anything, as the unchanged length of
  // the log shows.
  await expect(firstPage({ invitationUrl: `${link}#later` })).rejects.toThrow("invalid");
  expect(await service.log()).toHaveLength(asked);
});

/** A plain request, whose Host header can be chosen. */
const get = (url: string, options: { host?: string; method?: string } = {}) =>
  new Promise<{ status?: number; policy?: string; html: string }>((resolve, reject) => {
    const { host, method } = options;
    // Without a shared agent every request opens its own connection. A kept one could outlive the
    // listening port and spoil the checks for ECONNREFUSED.
    request(url, { method, agent: false, ...(host && { headers: { host } }) }, async (response) => {
      const html = Buffer.concat(await response.toArray()).toString();
      const policy = response.headers["content-security-policy"]?.toString();
      resolve({ status: response.statusCode, policy, html });
    })
      .on("error", reject)
      .end();
  });

test("the page on this machine hands the code over once, and to its own user only", async () => {
  const { service, onboarding } = await start();
  const { browserUrl, userCode } = await onboarding.begin({
    intent: "create",
    invitationUrl: `${service.origin}/accept-invite?token=${TOKEN}`,
  });
  const url = browserUrl!;
  const { port } = new URL(url);
  // The array starts all four requests at once. A query, another path, another host name and
  // another method each get an empty 404, and none of them uses up the page, which is still served
  // below.
  for (const refused of [
    get(`${url}?again`),
    get(new URL("/", url).href),
    get(url, { host: `localhost:${port}` }),
    get(url, { method: "POST" }),
  ]) {
    expect(await refused).toMatchObject({ status: 404, html: "" });
  }
  // The argument is worked out while the spy still calls through, so it is the real user id plus
  // one, say 1001 for 1000. To the page the request then seems to come from another user.
  const user = vi.spyOn(process, "getuid").mockReturnValue(process.getuid!() + 1);
  expect(await get(url)).toMatchObject({ status: 404, html: "" });
  user.mockRestore();

  const { status, html, policy } = await get(url);
  expect(status).toBe(200);
  // Taken from the script tag, so the check of the policy fails unless the header names the same
  // nonce as the page.
  const nonce = /<script nonce="([^"]{32})">/.exec(html)?.[1];
  expect(policy).toBe(
    `default-src 'none'; script-src 'nonce-${nonce}'; form-action ${service.origin}; frame-ancestors 'none'; base-uri 'none'`,
  );
  expect(html).toContain(`action="${service.origin}/dsh/connect"`);
  // Gathers the form's fields as pairs. The comparison allows no further field, and of the
  // invitation only the token is handed on, not the link.
  const fields = Array.from(html.matchAll(/name="(\w+)" value="([^"]*)"/g), ([, name, value]) => [
    name,
    value,
  ]);
  expect(Object.fromEntries(fields)).toEqual({ userCode, intent: "create", invitationToken: TOKEN });
  // After the page has been delivered the port is closed, so a second visit gets no 404 but no
  // connection at all. A cancel closes it likewise, even if nobody has fetched the page.
  await expect(get(url)).rejects.toThrow("ECONNREFUSED");

  const { browserUrl: cancelled, attemptId } = await onboarding.begin();
  onboarding.cancel(attemptId);
  await expect(get(cancelled!)).rejects.toThrow("ECONNREFUSED");
});
