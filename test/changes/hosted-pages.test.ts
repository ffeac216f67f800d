import { createHttpsContentStore } from "@main/content/registry/https-content-store";
import { expect, it } from "vitest";
import { approvalOf, createReview, newClient, newPage } from "./review";

it("applies and undoes pages that the service keeps, each once", async () => {
  const { hosted, open, service } = await createReview();
  const { binding } = (await hosted.status("ws"))!;
  const connection = { id: "ws", generation: hosted.generation("ws") };
  const store = createHttpsContentStore("ws", connection, binding, hosted);
  const changes = open({ stores: { store: () => store } });
  const livePages = async () =>
    (await store.snapshot()).pages.filter(({ trashRootId }) => !trashRootId).map(({ id }) => id);
  const before = await livePages();

  const group = {
    id: "g",
    title: "",
    dependsOn: [],
    changes: [newClient("client", "Moreau"), newPage("moreau", { recordFrom: "client" })],
  };
  const proposal = await changes.prepare("ws", { title: "Moreau", groups: [group] });
  const approval = approvalOf(proposal);
  for (const mode of ["drop-before", "drop-after"] as const) {
    await service.fault({ path: "/api/v1/oru/content/agency/rpc/applyChanges", mode });
    const stopped = await changes.apply("ws", approval, mode === "drop-after");
    expect(stopped).toMatchObject({ status: "partially-applied", groups: [{ error: "offline" }] });
  }
  expect(await changes.apply("ws", approval, true)).toMatchObject({ status: "applied" });
  expect(await hosted.pendingRequests("ws")).toEqual([]);
  expect(await livePages()).toEqual([...before, "moreau"]);
  const undo = await changes.revert("ws", proposal.id);
  expect(await changes.apply("ws", approvalOf(undo))).toMatchObject({ status: "applied" });
  expect(await livePages()).toEqual(before);
});
