/*
 * Checks that a store request rejects with ENOENT once the registry is closed and the workspace's
 * folder deleted.
 */
import { openRegistry } from "@test/support/content-registry";
import { rmSync } from "node:fs";
import { expect, it } from "vitest";
it("x", async () => {
  const { registry, projects } = openRegistry("A");
  registry.close();
  rmSync(projects[0]!.path, { recursive: true });
  await expect(registry.store("A")).rejects.toMatchObject({ code: "ENOENT" });
});
