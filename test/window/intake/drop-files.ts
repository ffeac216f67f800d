import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { tempDir } from "@test/support/sandbox";
import type { Page } from "playwright-core";

type DragStep = "dragEnter" | "dragOver" | "drop" | "dragCancel";

/** As the system tells the browser of a drag that began in another program. */
export async function drag(page: Page, steps: DragStep[], files: string[]): Promise<void> {
  const session = await page.context().newCDPSession(page);
  for (const type of steps) {
    const data = { items: [], files, dragOperationsMask: 1 };
    await session.send("Input.dispatchDragEvent", { type, x: 400, y: 300, data });
  }
  await session.detach();
}

/** Drags real files over the window, and drops them. */
export async function dropFiles(page: Page, files: Record<string, string | Buffer>): Promise<void> {
  const folder = tempDir("documents");
  const paths = Object.entries(files).map(([name, bytes]) => {
    writeFileSync(join(folder, name), bytes);
    return join(folder, name);
  });
  await drag(page, ["dragEnter", "dragOver", "drop"], paths);
}
