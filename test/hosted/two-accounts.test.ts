import { openRegistry } from "@test/support/content-registry";
import { createPage } from "@test/support/content-store";
import { openConnections, signIn } from "@test/support/hosted-connection";
import { startHostedService } from "@test/support/hosted-service";
import { expect, test } from "vitest";

test("who signs out of the personal space leaves the next account its own, and finds theirs again", async () => {
  const service = await startHostedService();
  const { hosted } = openConnections();
  const { registry } = openRegistry("ada", "ben");
  const window = { active: "ada" };
  registry.configureHosted(hosted, () => window.active);
  const personal = () => registry.store("personal-content");
  const titles = async () => (await (await personal()).snapshot()).pages.map(({ title }) => title);
  const write = async (title: string) => (await personal()).command(createPage(title, { title }));

  await signIn(hosted, service, "ada");
  await signIn(hosted, service, "personal-content", "personal");
  await write("adas");
  await hosted.disconnect("personal-content");
  await expect(titles()).rejects.toThrow("sign-in-again");

  await signIn(hosted, service, "ben", undefined, "user-ben");
  window.active = "ben";
  expect(await titles()).not.toContain("adas");
  await write("bens");
  await expect(signIn(hosted, service, "personal-content", "personal", "user-ben")).rejects.toThrow(
    "other-account",
  );

  await signIn(hosted, service, "personal-content", "personal");
  expect(await titles()).toContain("adas");
  expect(await titles()).not.toContain("bens");
});
