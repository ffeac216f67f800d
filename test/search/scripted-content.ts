import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { useAppStore } from "@renderer/store/app-store";
import type { OruDesktop } from "@shared/bridge/oru-desktop";
import { createEmitter } from "@shared/util/emitter";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { fireEvent, screen } from "@testing-library/react";
import { vi } from "vitest";

type Content = OruDesktop["content"];

export const ok = <Value>(value: Value) => ({ ok: true as const, value });
export const REFUSED = { ok: false as const, error: "storage" };

export const workspace = (id: string) => ({ id, name: `Name of ${id}`, path: `/${id}` }) as WorkspaceRecord;

/** A fresh page whose active workspace is "harbour", on a bridge whose content answers are up to the test. */
export function scriptContent() {
  const changed = createEmitter<[string]>();
  const content = {
    library: vi.fn<Content["library"]>(),
    get: vi.fn<Content["get"]>(),
    searchWorkspace: vi.fn<Content["searchWorkspace"]>(),
    resolveReference: vi.fn<Content["resolveReference"]>(),
    onChanged: changed.on,
  };
  const model = vi.fn<OruDesktop["zol"]["model"]>(async () => ({ ...REFUSED, definitive: true }));
  vi.stubGlobal("oruDesktop", {
    system: { platform: "linux" },
    content,
    zol: { model, onChanged: () => () => {} },
  });
  const activeWorkspace = workspace("harbour");
  useAppStore.setState({ ...useAppStore.getInitialState(), activeWorkspace, workspaces: [activeWorkspace] });
  useContentNavigation.getState().clear();
  return { ...content, model, announceChange: changed.emit };
}

export const titles = () =>
  screen.queryAllByRole("option").map((row) => row.querySelector("strong")?.textContent);
export const type = (value: string) => fireEvent.change(screen.getByRole("combobox"), { target: { value } });
export const press = (key: string, more = {}) =>
  fireEvent.keyDown(screen.getByRole("combobox"), { key, ...more });
