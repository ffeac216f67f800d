import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { tempDir } from "@test/support/sandbox";
import type { Page } from "playwright-core";

/** Drags real files over the window, and drops them. */
export async function dropFiles(page: Page, files: Record<string, string | Buffer>): Promise<void> {
  const folder = tempDir("documents");
  const paths = Object.entries(files).map(([name, bytes]) => {
    writeFileSync(join(folder, name), bytes);
    return join(folder, name);
  });
  const session = await page.context().newCDPSession(page);
  for (const type of ["dragEnter", "dragOver", "drop"] as const) {
    const data = { items: [], files: paths, dragOperationsMask: 1 };
    await session.send("Input.dispatchDragEvent", { type, x: 400, y: 300, data });
  }
  await session.detach();
}
