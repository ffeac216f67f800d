import { startHost } from "@test/support/host";
import { startHostedService } from "@test/support/hosted-service";
import { freshHome, tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";

test("after a start without the network, a workspace still knows its sections, until it is signed out", async () => {
  freshHome();
  const service = await startHostedService();
  const first = await startHost();
  const { id } = await first.bridge.workspace.create("alpha", tempDir("alpha"));
  expect(await first.bridge.zol.lastModel(id)).toMatchObject({ ok: false, error: "disconnected" });
  const started = await first.bridge.hosted.start(id, service.origin);
  if (!started.ok) throw new Error(started.error);
  await service.approve(started.value.userCode);
  await first.bridge.hosted.poll(id);
  const model = await first.bridge.zol.model(id);
  await expect.poll(() => first.bridge.zol.lastModel(id)).toEqual(model);
  await first.stop();

  await service.kill();
  const { zol, hosted } = (await startHost()).bridge;
  expect(await zol.model(id)).toMatchObject({ ok: false, error: "offline" });
  expect(await zol.lastModel(id)).toEqual(model);
  await hosted.disconnect(id);
  expect(await zol.lastModel(id)).toEqual({ ok: true, value: null });
});

test("its sections stay while the user has to sign in again, and go with their access", async () => {
  freshHome();
  const service = await startHostedService();
  const { workspace, hosted, zol } = (await startHost()).bridge;
  const { id } = await workspace.create("alpha", tempDir("alpha"));
  async function connect() {
    const started = await hosted.start(id, service.origin);
    if (!started.ok) throw new Error(started.error);
    await service.approve(started.value.userCode);
    await hosted.poll(id);
  }
  await connect();
  const model = await zol.model(id);
  await expect.poll(() => zol.lastModel(id)).toEqual(model);
  await service.revoke();
  expect(await zol.model(id)).toMatchObject({ ok: false, error: "access-denied" });
  expect(await zol.lastModel(id)).toEqual(model);

  await connect();
  await service.fault({ mode: "refuse", path: "/api/v1/oru/zol/model", status: 403 });
  expect(await zol.model(id)).toMatchObject({ ok: false, error: "access-denied" });
  expect(await hosted.status(id)).toMatchObject({ value: { availability: "connected" } });
  expect(await zol.lastModel(id)).toEqual({ ok: true, value: null });
});
