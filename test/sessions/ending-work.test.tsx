// @vitest-environment happy-dom

import { SessionEntry } from "@renderer/sessions/session-entry";
import { CustomModelsEditor } from "@renderer/settings/models/custom-models-editor";
import type { ModelsDraft } from "@renderer/settings/models/use-models-draft";
import type { AppState } from "@renderer/store/app-state";
import { useAppStore } from "@renderer/store/app-store";
import type { SessionListEntry } from "@shared/sessions/types";
import type { SessionRuntimeInfo } from "@shared/workspaces/session-runtime";
import { show } from "@test/frame/fixtures";
import { act, fireEvent, screen } from "@testing-library/react";
import { expect, test } from "vitest";

const session = { path: "/a.jsonl", sessionId: "a", name: "Talk", lastModified: 0 } as SessionListEntry;
const press = (name: string) => act(async () => fireEvent.click(screen.getByRole("button", { name })));

const openTab = (state: Partial<SessionRuntimeInfo>): Partial<AppState> => ({
  activeSessionRuntimeId: "rt",
  sessionRuntimes: { rt: { runtimeId: "rt", sessionPath: session.path, ...state } as SessionRuntimeInfo },
});

test.each([
  ["whose subagents work", { worksInBackground: true }, true],
  ["that rests", { activity: "completed" }, false],
] as const)("who ends a conversation %s is told so: %j", async (_name, state, isTold) => {
  show(<SessionEntry session={session} showEngineTag={false} />, openTab(state), {});
  await press("Session actions");
  await act(async () => fireEvent.click(screen.getByRole("menuitem", { name: /^Delete/ })));
  expect(screen.queryByText(/Oru is still working there, and is stopped/) !== null).toBe(isTold);

  const draft = { rows: [], errors: [], saved: true } as Partial<ModelsDraft> as ModelsDraft;
  let restarts = 0;
  const restartOru = async () => void restarts++;
  show(<CustomModelsEditor draft={draft} />, { ...openTab(state), restartOru }, {});
  await press("Saved — Restart Oru to apply");
  expect([restarts, useAppStore.getState().confirmRequest?.title]).toEqual(
    isTold ? [0, "Oru is still working"] : [1, undefined],
  );
});
