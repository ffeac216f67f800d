import { writeFileAtomic } from "@main/storage/atomic-write";
import type { Tab } from "../browser/tab";

/** Without a display this file is all that can be seen of the window. */
export async function savePicture({ session }: Tab, path: string): Promise<void> {
  const { data } = await session.send("Page.captureScreenshot", { optimizeForSpeed: true });
  await writeFileAtomic(path, Buffer.from(data, "base64"));
}
