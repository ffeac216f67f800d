/*
 * Has a trip's pages provisioned through window.oruDesktop, then goes to the trip's page by the
 * sidebar and the page search.
 */
import { openTrip } from "../travel/open-trip";

/** The page of a trip whose bookings stand in every state, among the workspace's pages. */
export async function openTripPage() {
  const app = await openTrip();
  const { page, service, main } = app;
  const pageId = await page.evaluate(
    async (trip) => {
      const workspace = await window.oruDesktop.workspace.getActive();
      const reply = await window.oruDesktop.zol.provisionPages(workspace!.id, trip);
      // Thrown in the page, this rejects evaluate, so a failed setup stops the test here with the
      // reply's own error.
      if (!reply.ok) throw new Error(reply.error);
      return reply.value;
    },
    service.reference("trip", "trip-peru"),
  );
  const tripInTree = main
    .getByRole("complementary", { name: "Workspace pages" })
    .getByRole("button", { name: /^Rivera family · .+ · / });

  // Returned as well, so that a test can come back after it has left the page.
  async function openPage() {
    await page.locator("[data-sidebar]").getByRole("button", { name: "Pages", exact: true }).click();
    await main.getByPlaceholder("Find a page…").fill("Rivera");
    await tripInTree.click();
  }
  await openPage();
  return { ...app, pageId, openPage, tripInTree, band: main.getByRole("region", { name: "Trip page" }) };
}
