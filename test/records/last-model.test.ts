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
