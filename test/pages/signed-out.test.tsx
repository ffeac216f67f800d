// @vitest-environment happy-dom
import { ContentLoader } from "@renderer/pages/content-loader";
import { act, fireEvent, screen } from "@testing-library/react";
import { expect, test } from "vitest";
import { connection, show, workspace } from "../frame/fixtures";

test("whoever disconnected can sign in again from the pages, and stays there", async () => {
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
        begin: () => new Promise(() => {}),
        onChanged,
      },
      zol: { onChanged },
    },
  );
  fireEvent.click(await screen.findByRole("button", { name: "Sign in again" }));
  await act(async () => {});
  await screen.findByRole("dialog");
  expect(screen.queryByRole("button", { name: "Try again" })).toBeNull();
});
