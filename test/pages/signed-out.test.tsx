// @vitest-environment happy-dom
import { ContentLoader } from "@renderer/pages/content-loader";
import { act, fireEvent, screen } from "@testing-library/react";
import { expect, test } from "vitest";
import { connection, show, workspace } from "../frame/fixtures";

test("whoever disconnected can sign in again from the pages, and stays there", async () => {
  // The connection is still known, only signed out, so the page can offer to sign in again.
  const signedOut = connection({ availability: "disconnected" });
  const onChanged = () => () => {};
  show(
    <ContentLoader workspaceId="w" mode="pages" embedded={false} />,
    { activeWorkspace: workspace("w") },
    {
      content: { get: async () => ({ ok: false, error: "sign-in-again" }), onChanged },
      hosted: {
        status: async () => ({ ok: true, value: signedOut }),
        origin: async () => ({ ok: true, value: signedOut.binding.origin }),
        // Never settles, which keeps the sign-in under way and its dialog open for the checks
        // below.
        begin: () => new Promise(() => {}),
        onChanged,
      },
      zol: { onChanged },
    },
  );
  fireEvent.click(await screen.findByRole("button", { name: "Sign in again" }));
  await act(async () => {});
  await screen.findByRole("dialog");
  // Reading again can't help without a sign-in, so that button must not be offered beside the
  // dialog.
  expect(screen.queryByRole("button", { name: "Try again" })).toBeNull();
});

test("after an outage, “Try again” brings back the pages and the right to write on them", async () => {
  // Both the pages and the connection's status read this at each call, so one change ends the
  // outage for both.
  let away = true;
  const onChanged = () => () => {};
  const { binding } = connection();
  const snapshot = { workspaceId: "w", initialized: false, revision: 0, root: "", hosted: binding };
  show(
    <ContentLoader workspaceId="w" mode="pages" embedded={false} />,
    { activeWorkspace: workspace("w") },
    {
      content: {
        get: async () => (away ? { ok: false, error: "offline" } : { ok: true, value: snapshot }),
        onChanged,
      },
      hosted: {
        status: async () => ({
          ok: true,
          value: connection({
            availability: away ? "offline" : "connected",
            capabilities: ["content:read", "content:write"],
          }),
        }),
        onChanged,
      },
      zol: { onChanged },
    },
  );
  const again = await screen.findByRole("button", { name: "Try again" });
  // Has to come before the click, which starts the new reads.
  away = false;
  await act(async () => void fireEvent.click(again));
  const choice = await screen.findByRole("button", { name: /^Start with a blank page/ });
  // The pages alone would show this button. That it can be used proves that the status was asked
  // again, too, because the right to write comes with the connection.
  expect(choice.closest("fieldset")?.disabled).toBe(false);
});
