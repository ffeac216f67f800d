/*
 * Follows a link that can't be opened through the store: the failure becomes a confirm request
 * with the link as its detail, and a yes to it puts the link on the clipboard. Both steps happen
 * asynchronously, so each is waited for.
 */
import { offerUnopenedLinks } from "@renderer/app/offer-unopened-links";
import { useAppStore } from "@renderer/store/app-store";
import { openExternal } from "@renderer/util/open-external";
import { expect, test, vi } from "vitest";

test("a link that no browser opens can be copied", async () => {
  const copied = vi.fn(async (_: string) => {});
  vi.stubGlobal("navigator", { clipboard: { writeText: copied } });
  vi.stubGlobal("oruDesktop", { system: { openExternal: () => Promise.reject(new Error("no browser")) } });
  const stop = offerUnopenedLinks();
  // Reads the store anew at each call, because a state fetched once would not show a request that
  // is set later.
  const question = () => useAppStore.getState().confirmRequest;

  openExternal("https://morlex.example/trip");
  await vi.waitFor(() => expect(question()?.detail).toBe("https://morlex.example/trip"));
  useAppStore.getState().resolveConfirm(true);
  await vi.waitFor(() => expect(copied).toHaveBeenCalledWith("https://morlex.example/trip"));
  stop();
});
