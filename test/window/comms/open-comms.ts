import { launchApp } from "@test/support/app";
import { startComms } from "@test/support/comms";
import { startHostedService } from "@test/support/hosted-service";
import { startKeyring } from "@test/support/keyring";
import { tempDir } from "@test/support/sandbox";

/** The communications of the sample index, in a workspace that is signed in to the account's own space. */
export async function openComms(hostedWorkspace = "personal") {
  const comms = startComms();
  const service = await startHostedService();
  const env = { ...(await startKeyring()), ...service.env, ...comms.env };
  const app = await launchApp({ env, workspace: tempDir("mine") });
  const { page } = app;

  const workspaceId = await page.evaluate(async () => (await oruDesktop.workspace.list())[0]!.id);
  // Runs in the page, where oruDesktop lives. A refused step is thrown, so that it fails here and
  // not later as a missing view.
  const sign = (step: "start" | "poll") =>
    page.evaluate(
      async ([id, origin, name]) => {
        const { hosted } = oruDesktop;
        const reply = name === "start" ? await hosted.start(id, origin) : await hosted.poll(id);
        if (!reply.ok) throw new Error(reply.error);
      },
      [workspaceId, service.origin, step] as const,
    );
  // The order is fixed: starting creates the request, approving needs its code, and polling
  // fetches the outcome.
  await sign("start");
  await service.approve((await service.state()).signIns.at(-1)!.userCode, hostedWorkspace);
  await sign("poll");
  await page.locator("[data-sidebar]").getByRole("button", { name: "Communications" }).click();

  const main = page.locator("main");
  const views = main.getByRole("navigation", { name: "Comms views" });
  return {
    ...app,
    comms,
    service,
    main,
    openSection: (name: string) => views.getByRole("button", { name }).click(),
    results: main.getByRole("complementary", { name: "Comms results" }),
    reader: main.getByRole("region", { name: "Context and evidence" }),
  };
}
