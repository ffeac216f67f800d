// @vitest-environment happy-dom

import { openWorkspaceSection } from "@renderer/content/guarded-navigation";
import { WorkspaceSidebar } from "@renderer/frame/sidebar/workspace-sidebar";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { useAppStore } from "@renderer/store/app-store";
import type { ZolModel } from "@shared/records/zol-model";
import { createEmitter } from "@shared/util/emitter";
import { act, fireEvent, screen, within } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { connection, familyModel, show, travelModel, workspace } from "./fixtures";

const ok = <Value,>(value: Value) => ({ ok: true, value });
const never = () => () => {};
const store = useAppStore.getState;
const navigation = useContentNavigation.getState;

function showSidebar(model: ZolModel, { hosted = {}, zol = {} } = {}) {
  const active = workspace("team", { kind: "hosted", hostedBinding: connection().binding });
  show(
    <WorkspaceSidebar onRenameWorkspace={() => {}} />,
    { workspaces: [active], workspacesLoaded: true, activeWorkspace: active },
    {
      ui: { setEditorDirty() {} },
      hosted: {
        status: async () => ok(connection()),
        catalog: async () => ok([]),
        onChanged: never,
        ...hosted,
      },
      zol: { model: async () => ok(model), onChanged: never, ...zol },
    },
  );
}

const texts = (selector: string) =>
  [...document.querySelectorAll(selector)].map((element) => element.textContent);
const marked = () => texts('[aria-current="page"]');
const press = async (name: string | RegExp) => {
  const button = await screen.findByRole("button", { name });
  await act(async () => fireEvent.click(button));
};

test("a travel workspace lists its collections, and marks the one of the list or record shown", async () => {
  showSidebar(travelModel());
  await screen.findByRole("button", { name: /^Harbour.*Current workspace · Travel 2.4 · Current$/ });
  expect(texts("nav button")).toEqual([
    "Home",
    "Clients",
    "Journeys",
    "Places",
    "Suppliers",
    "Work",
    "Pages",
    "Files",
  ]);
  expect(marked()).toEqual([]);

  await press("Suppliers");
  await act(async () => fireEvent.click(screen.getByRole("button", { name: "Suppliers" }), { detail: 2 }));
  expect([marked(), navigation().history]).toEqual([["Suppliers"], []]);
  await press("Clients");
  expect(navigation().target).toMatchObject({ workspaceId: "team", section: "clients", entityKey: "client" });

  const trip = {
    authority: "zol",
    authorityId: "z",
    workspaceId: "harbour",
    entity: "trip",
    recordId: "1",
  } as const;
  act(() => navigation().record("team", "Harbour", trip));
  expect(marked()).toEqual(["Journeys"]);
  await press("Communications");
  expect(marked()).toEqual(["Communications"]);
});

test("a family workspace shows areas, of which the one holding the current section is open", async () => {
  showSidebar(familyModel());
  await screen.findByRole("button", { name: "Trips" });
  expect(screen.queryByText(/Version unknown/)).toBeNull();
  expect(texts("details[open] > summary")).toEqual([]);
  await act(() => openWorkspaceSection("team", "Harbour", "family-health"));
  expect([texts("details[open] > summary"), marked()]).toEqual([["Family"], ["Health"]]);
  await press("Trips");
  expect(texts("details[open] > summary")).toEqual([]);
});

test("a navigation ends when the user keeps unsaved changes, or has moved on while being asked", async () => {
  showSidebar(travelModel());
  act(() => store().setEditorDirty(true));
  await press("Workspace conversations");
  await act(async () => store().resolveConfirm(false));
  expect(store()).toMatchObject({ currentView: "home", sessionsScope: "current" });

  await press("Pages");
  act(() => useAppStore.setState({ activeWorkspace: workspace("other") }));
  await act(async () => store().resolveConfirm(true));
  expect([store().currentView, navigation().target]).toEqual(["home", null]);
});

test("the context menu of a workspace points it to another folder, unless a task holds its checkout", async () => {
  showSidebar(travelModel());
  const chooseWorkspaceFolder = vi.fn();
  const openMenu = async () => fireEvent.contextMenu(await screen.findByRole("button", { name: /Current/ }));
  const place = (kind: "folder" | "worktree") => {
    const shown = workspace("shop", { kind });
    act(() => useAppStore.setState({ workspaces: [shown], activeWorkspace: shown, chooseWorkspaceFolder }));
  };
  place("worktree");
  await openMenu();
  expect(screen.queryByRole("menuitem")).toBeNull();
  place("folder");
  await openMenu();
  fireEvent.click(screen.getByRole("menuitem", { name: "Change folder…" }));
  expect(chooseWorkspaceFolder).toHaveBeenCalledExactlyOnceWith("shop");
});

test("the switcher reads four missing models at a time", async () => {
  const ids = ["a", "b", "c", "d", "e", "f"];
  const answers: ((reply: unknown) => void)[] = [];
  const model = vi.fn((id: string) => new Promise((resolve) => id !== "team" && answers.push(resolve)));
  const catalog = async () =>
    ok(ids.map((workspaceId) => ({ workspaceId, connection: connection({ workspaceName: workspaceId }) })));
  showSidebar(travelModel(), { hosted: { catalog }, zol: { model } });
  act(() => useAppStore.setState({ workspaces: ids.map((id) => workspace(id)) }));
  await press(/Current workspace/);
  const group = within(await screen.findByRole("region", { name: "Morlex" }));
  await expect.poll(() => answers).toHaveLength(4);

  await act(async () => answers[0]?.(ok(travelModel())));
  group.getByRole("button", { name: /^a.*Team · Travel 2.4 · Current$/ });
  expect(group.getAllByText("Team · Loading workspaces…")).toHaveLength(5);
  expect(answers).toHaveLength(5);
});

test("the switcher asks about a connection that nothing has used yet, before it calls it broken", async () => {
  const { emit, on } = createEmitter<[]>();
  let answer = () => {};
  const asked = new Promise<void>((resolve) => {
    answer = resolve;
  });
  let known = connection({ availability: "offline", checkedAt: null });
  const status = async (id: string) => {
    if (id === "team") return ok(connection());
    await asked;
    known = connection();
    emit();
    return ok(known);
  };
  const catalog = async () => ok([{ workspaceId: "other", connection: known }]);
  showSidebar(travelModel(), { hosted: { catalog, status, onChanged: on } });
  act(() => useAppStore.setState({ workspaces: [workspace("other")] }));
  await press(/Current workspace/);
  await screen.findByText("Team · Loading workspaces…");

  await act(async () => answer());
  await screen.findByText("Team · Travel 2.4 · Current");
});

test("who leaves an invitation is back at the button in the switcher that opened it", async () => {
  showSidebar(travelModel(), { hosted: { origin: async () => ok("https://morlex.test") } });
  await import("@renderer/hosted/connect-workspace-dialog");
  await press(/Current workspace/);
  const button = await screen.findByRole("button", { name: "Join a workspace" });
  act(() => button.focus());
  await press("Join a workspace");
  const field = await screen.findByLabelText("Invitation link");
  await expect.poll(() => document.activeElement).toBe(field);
  await act(async () => fireEvent.keyDown(field, { key: "Escape" }));
  await expect.poll(() => document.activeElement).toBe(button);
});

test("an unreadable catalogue is reported, and the ways to a new workspace stay open", async () => {
  showSidebar(travelModel(), { hosted: { catalog: async () => ({ ok: false, error: "storage" }) } });
  await press(/Current workspace/);
  expect((await screen.findByRole("alert")).textContent).toBe(
    "Could not open this project. Please try again.",
  );
  expect(screen.queryByText("Loading workspaces…")).toBeNull();
  expect(screen.getByRole("button", { name: "Open a folder…" }).closest("[disabled]")).toBeNull();
});
