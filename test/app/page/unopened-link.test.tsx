// @vitest-environment happy-dom
import { UnopenedLink } from "@renderer/app/unopened-link";
import { openExternal } from "@renderer/util/open-external";
import { renderWithTexts } from "@test/support/render";
import { fireEvent, screen, waitFor } from "@testing-library/react";
import { expect, test, vi } from "vitest";

test("a link that no browser opens can be copied", async () => {
  const copied = vi.spyOn(navigator.clipboard, "writeText").mockResolvedValue();
  vi.stubGlobal("oruDesktop", { system: { openExternal: () => Promise.reject(new Error("no browser")) } });
  renderWithTexts(<UnopenedLink />);

  openExternal("https://morlex.example/trip");
  await screen.findByText("https://morlex.example/trip");
  fireEvent.click(screen.getByRole("button", { name: "Copy" }));
  await waitFor(() => expect(screen.queryByText("https://morlex.example/trip")).toBeNull());
  expect(copied).toHaveBeenCalledWith("https://morlex.example/trip");
});
