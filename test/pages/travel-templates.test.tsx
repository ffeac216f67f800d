// @vitest-environment happy-dom
import { TravelTemplateDialog } from "@renderer/pages/templates/travel-template-dialog";
import { travelRole } from "@shared/content/travel-templates";
import { fireEvent, screen, waitFor } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { contentBridge, showContent } from "./show-content";

const field = (name: string) => screen.getByLabelText<HTMLSelectElement>(name);
const optionsOf = (name: string) => Array.from(field(name).options, ({ text }) => text);
const fill = (name: string, value: string) => fireEvent.change(field(name), { target: { value } });

function travelStore(starter: "blank" | "travel") {
  const content = contentBridge(starter);
  const pages = () => content.store.snapshot().pages;
  const idOf = (role: string) => pages().find((page) => travelRole(page) === role)?.id ?? "";
  const created = vi.fn();
  const show = async (role = "") => {
    await showContent((panel) => (
      <TravelTemplateDialog {...panel} activeId={idOf(role)} onClose={() => {}} onCreated={created} />
    ));
    // The record model decides what is offered.
    await screen.findByText(/^These templates create local pages only/);
    return screen.getByRole<HTMLButtonElement>("button", { name: "Create pages" });
  };
  return { ...content, pages, idOf, created, show };
}

test("a workspace without travel pages starts with them", async () => {
  const { show, created, idOf } = travelStore("blank");
  const create = await show();
  expect(optionsOf("Create")).toEqual(["Travel"]);
  fireEvent.submit(create.form!);
  await waitFor(() => expect(created).toHaveBeenCalledWith(idOf("workspace")));
});

test("a trip takes its place, client and planning pages; a second itinerary is refused", async () => {
  const { show, run, created, pages, idOf } = travelStore("travel");
  const client = { id: "okafor", template: "client", title: "Okafor family" } as const;
  run({
    type: "apply-travel-template",
    ...client,
    parentId: idOf("clients"),
    clientId: null,
    fullTrip: false,
  });
  const create = await show("trips");
  expect([field("Create").value, optionsOf("Client")]).toEqual([
    "trip",
    ["Link a client later", "Okafor family"],
  ]);
  expect(create.disabled).toBe(true);
  fill("Page name", " Azores ");
  fill("Create", "person");
  fill("Create", "trip");
  fill("Client", "okafor");
  fireEvent.click(screen.getByRole("checkbox"));
  fireEvent.submit(create.form!);
  await waitFor(() => expect(created).toHaveBeenCalled());
  const trip = pages().find(({ id }) => id === idOf("trip"))!;
  expect(trip).toMatchObject({ title: "Azores", parentId: idOf("trips") });
  expect(JSON.stringify(trip.document)).toContain("okafor");
  expect(pages().filter(({ parentId }) => parentId === trip.id)).toHaveLength(6);

  fill("Create", "itinerary");
  screen.getByText(/^This trip already has that page/);
  expect(create.disabled).toBe(true);
});
