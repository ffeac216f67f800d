// @vitest-environment happy-dom
import { CopilotPresence } from "@renderer/assistant/copilot-presence";
import { useAppStore } from "@renderer/store/app-store";
import type { CopilotSnapshot } from "@shared/assistant/copilot";
import { createEmitter } from "@shared/util/emitter";
import { renderWithTexts } from "@test/support/render";
import { act, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";

test("the button tells of a reply on its way, also one from before the page was loaded", async () => {
  const reply: CopilotSnapshot = { version: 1, messages: [], memories: [], busy: true, error: null };
  const changed = createEmitter<[CopilotSnapshot]>();
  // `get` answers with a busy snapshot and nothing has been emitted yet, so "Thinking…" can only
  // appear if the button asks for the state when it mounts.
  vi.stubGlobal("oruDesktop", { copilot: { get: async () => reply, onChanged: changed.on } });
  useAppStore.setState({ currentView: "home" });
  renderWithTexts(<CopilotPresence compact={false} />);
  await screen.findByText("Thinking…");
  // Goes through the same emitter that was handed over as `onChanged`; `act` lets React finish
  // rendering before the text is looked for.
  act(() => changed.emit({ ...reply, busy: false }));
  await screen.findByText("Ask Sefa");

  // The header of a workspace says it already.
  act(() => useAppStore.setState({ currentView: "settings" }));
  expect(screen.queryByText("Ask Sefa")).toBeNull();
});
