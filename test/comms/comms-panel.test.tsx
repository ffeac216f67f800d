// @vitest-environment happy-dom

import { CommsPanel } from "@renderer/comms/comms-panel";
import { useAppStore } from "@renderer/store/app-store";
import { renderWithTexts } from "@test/support/render";
import { act, cleanup, screen } from "@testing-library/react";
import { StrictMode } from "react";
import { afterEach, expect, test, vi } from "vitest";

afterEach(cleanup);

test("another area can open the view on people, once", async () => {
  vi.stubGlobal("oruDesktop", { comms: { request: async () => ({}) } });
  const open = async () => {
    cleanup();
    await act(async () =>
      renderWithTexts(
        <StrictMode>
          <CommsPanel />
        </StrictMode>,
      ),
    );
    return screen.getAllByRole("button", { current: "page" }).map(({ textContent }) => textContent);
  };
  useAppStore.setState({ commsLanding: "people" });
  expect(await open()).toEqual(["People"]);
  expect(useAppStore.getState().commsLanding).toBe("attention");
  expect(await open()).toEqual(["Needs attention"]);
});
