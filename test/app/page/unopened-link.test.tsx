// @vitest-environment happy-dom
import { UnopenedLink } from "@renderer/app/unopened-link";
import { openExternal } from "@renderer/util/open-external";
import { renderWithTexts } from "@test/support/render";
import { fireEvent, screen, waitFor } from "@testing-library/react";
import { expect, test, vi } from "vitest";

// A web link is shown and copied whole. A mail link loses its scheme and everything from the
// question mark on, so "?subject=Trip" is neither shown nor copied.
test.each([
  ["https://morlex.example/trip", "https://morlex.example/trip"],
  ["mailto:ada@morlex.example?subject=Trip", "ada@morlex.example"],
])("the link %s, which no browser opens, can be copied as %s", async (url, address) => {
  const copied = vi.spyOn(navigator.clipboard, "writeText").mockResolvedValue();
  vi.stubGlobal("oruDesktop", { system: { openExternal: () => Promise.reject(new Error("no browser")) } });
  renderWithTexts(<UnopenedLink />);

  openExternal(url);
  await screen.findByText(address);
  fireEvent.click(screen.getByRole("button", { name: "Copy" }));
  // The address leaves the screen after the click, so waiting for that gives the copying time to
  // run before it is checked.
  await waitFor(() => expect(screen.queryByText(address)).toBeNull());
  expect(copied).toHaveBeenCalledWith(address);
});
