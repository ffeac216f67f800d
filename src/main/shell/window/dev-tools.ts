/*
 * Opens or closes the browser's developer tools, asking the browser each time what is open, so
 * tools that the user closed by hand leave no stale state behind.
 */
import type { Tab } from "../browser/tab";

export async function openDevTools({ browser, id }: Tab): Promise<void> {
  await browser.session.send("Target.openDevTools", { targetId: id });
}

export async function toggleDevTools(tab: Tab): Promise<void> {
  const { session } = tab.browser;
  const { targetInfos } = await session.send("Target.getTargets");
  const open = targetInfos.find(({ url }) => url.startsWith("devtools:"));
  if (open) await session.send("Target.closeTarget", { targetId: open.targetId });
  else await openDevTools(tab);
}
