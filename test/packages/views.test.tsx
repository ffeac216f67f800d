// @vitest-environment happy-dom
import { DiagnosticsPanel } from "@renderer/diagnostics/diagnostics-panel";
import { CatalogTab } from "@renderer/packages/catalog-tab";
import { SkillsPanel } from "@renderer/packages/skills-panel";
import { useAppStore } from "@renderer/store/app-store";
import type { CatalogPackage, SkillInfo } from "@shared/packages/types";
import { show } from "@test/frame/fixtures";
import { act, fireEvent, screen } from "@testing-library/react";
import { expect, it, vi } from "vitest";

const press = (name: string) => fireEvent.click(screen.getByRole("button", { name }));

it("shows only the skill chosen last, and a plugin's skill from its description", async () => {
  const installedSkills: SkillInfo[] = [
    { name: "plugged", description: "Checks ledgers", path: "rpc:plugged", source: "package", enabled: true },
    { name: "slow", description: "", path: "/project/slow.md", source: "project", enabled: true },
  ];
  const answers: ((text: string) => void)[] = [];
  // Each read stays open until the test settles it, so the answer for one skill can be made to
  // arrive after another has been chosen.
  const read = () => new Promise((resolve) => answers.push(resolve));
  show(<SkillsPanel />, { installedSkills, loadSkills: async () => {} }, { skills: { read } });
  const groups = screen.getAllByRole("heading", { level: 2 });
  // The plugin's skill comes first in the data, yet the project group is shown first.
  expect(groups.map(({ textContent }) => textContent)).toEqual(["project", "package"]);

  press("slow");
  press("plugged");
  // Both skills were opened but just one read was made. The path `rpc:plugged` names no file, so
  // that skill is shown from its description.
  expect(answers).toHaveLength(1);
  // The text of `slow` arrives once `plugged` is on show. It must be dropped, or it would replace
  // the skill chosen last.
  await act(async () => answers[0]!("Late text"));
  expect(screen.getByRole("article").textContent).toBe(
    "pluggedProvided by an installed pluginRunChecks ledgers",
  );
});

it("lists the skills again once the engine runs, which alone knows those of packages", () => {
  const loadSkills = vi.fn(async () => {});
  show(<SkillsPanel />, { oruStatus: "starting", loadSkills }, {});
  act(() => useAppStore.setState({ oruStatus: "running" }));
  // One call on mounting, while the engine is still starting, and one when the status changes to
  // running. Without the second, skills that come from packages would stay missing.
  expect(loadSkills).toHaveBeenCalledTimes(2);
});

it("tells an unreachable catalogue from a search that finds nothing", async () => {
  const card = { name: "rates", description: "", author: "", type: "package" } as CatalogPackage;
  // The answers in order: nothing, one package, then nothing for good. An empty catalogue stands
  // for one that could not be read.
  const fetchCatalog = vi.fn().mockResolvedValueOnce([]).mockResolvedValueOnce([card]).mockResolvedValue([]);
  show(<CatalogTab catalogPage={undefined} />, {}, { packages: { fetchCatalog } });
  await act(() => useAppStore.getState().loadCatalog());
  // `getByText` throws when the text is missing, so such a bare call is a check in itself.
  screen.getByText("Couldn't read the package catalog");
  press("Retry");
  await screen.findByText("rates");
  await act(() => useAppStore.getState().loadCatalog());
  // The reload before this came back empty, but the packages already shown must stay.
  screen.getByText("rates");
  fireEvent.change(screen.getByRole("textbox"), { target: { value: "nothing of the kind" } });
  // The catalogue is loaded and the search matches nothing, so the message is a different one from
  // the failure above.
  screen.getByText("No packages found");
});

it("tells why the report could not be built, and asks again on Retry", async () => {
  const get = vi
    .fn()
    .mockRejectedValueOnce(new Error("disk gone"))
    .mockRejectedValue(new Error("still gone"));
  show(<DiagnosticsPanel />, {}, { diagnostics: { get } });
  await screen.findByText("disk gone");
  // There is no report yet, so there is nothing to copy and the button is absent.
  expect(screen.queryByRole("button", { name: "Copy" })).toBeNull();
  press("Retry");
  // The second failure has its own message, which proves that Retry asked again instead of showing
  // the first error once more.
  await screen.findByText("still gone");
});
