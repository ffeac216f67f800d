import { startFailure } from "../browser/start-failure";
import type { Tab } from "../browser/tab";

/** Fails when the browser shows an error of its own in place of the page. Only a policy can keep it from our server. */
export async function untilPageArrived({ session, browser, id }: Tab): Promise<void> {
  const hasNavigated = new Promise<void>((resolve) => {
    session.on("Page.frameNavigated", ({ frame }) => frame.id === id && resolve());
  });
  async function unreachableUrl() {
    const { frameTree } = await session.send("Page.getFrameTree");
    return frameTree.frame.unreachableUrl;
  }
  if (!(await unreachableUrl())) await Promise.race([hasNavigated, browser.ended]);
  const url = await unreachableUrl();
  if (url) throw await startFailure("app.pageForbidden", { origin: new URL(url).origin });
}
