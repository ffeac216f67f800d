// @vitest-environment happy-dom
import { ContentLoader } from "@renderer/pages/content-loader";
import { act, screen } from "@testing-library/react";
import { expect, test } from "vitest";
import { connection, show, workspace } from "../frame/fixtures";

/**
 * May use a personal space but names none, so on its own it doesn't open one for writing.
 */
const TEAM = connection({ capabilities: ["content:personal"] });
const PERSONAL = { ...TEAM.binding, visibility: "personal" as const };
/**
 * Names the personal binding that the opened snapshot carries, which is what makes the space
 * writable.
 */
const SHARED = { ...TEAM, personal: PERSONAL };
/**
 * A personal sign-in of another account that is no longer connected. It must not stand in the way
 * of the workspace's own connection.
 */
const OTHERS = connection({ binding: { ...PERSONAL, accountId: "b" }, availability: "disconnected" });

const ok = async <Value,>(value: Value) => ({ ok: true as const, value });

/** The personal space at the service, beside the workspace "w". */
function openPersonal(connections: object) {
  // Nothing has been set up yet, so the loader offers the choices for a start, whose button the
  // tests look for.
  const snapshot = { workspaceId: "personal-content", initialized: false, revision: 0, root: "" };
  // An id without an entry answers null, as for a workspace that has no connection.
  const status = (id: string) => ok(new Map(Object.entries(connections)).get(id) ?? null);
  const onChanged = () => () => {};
  show(
    <ContentLoader workspaceId="personal-content" mode="pages" embedded={false} />,
    { activeWorkspace: workspace("w") },
    {
      content: { get: () => ok({ ...snapshot, hosted: PERSONAL }), onChanged },
      hosted: { status, onChanged },
      zol: { onChanged },
    },
  );
}

test.each([
  ["the active workspace's account", { w: SHARED }, true],
  ["its own sign-in, whatever the workspace's is", { "personal-content": SHARED, w: TEAM }, true],
  [
    "the workspace's account, after somebody else has signed out",
    { "personal-content": OTHERS, w: SHARED },
    true,
  ],
  ["an account that lost it", { w: TEAM }, false],
])("the personal space can be written through %s", async (_case, connections, writable) => {
  openPersonal(connections);
  // Lets the replies of the bridge arrive and be drawn before the button is looked at.
  await act(async () => {});
  const choice = screen.getByRole("button", { name: /^Start with a blank page/ });
  // The fieldset switches off all choices in it. If there were none, the value would be undefined
  // and fail in either case.
  expect(choice.closest("fieldset")?.disabled).toBe(!writable);
});

test("beside a local folder, the personal space tells when its pages at Morlex show", async () => {
  // Both could show the personal pages, but "left" is disconnected, so the hint names "agency"
  // alone.
  const catalog = [
    { workspaceId: "agency", connection: SHARED },
    { workspaceId: "left", connection: { ...SHARED, availability: "disconnected" } },
  ];
  const onChanged = () => () => {};
  // Has no hosted binding, so this personal space is the local one.
  const snapshot = { workspaceId: "personal-content", initialized: false, revision: 0, root: "" };
  show(
    <ContentLoader workspaceId="personal-content" mode="pages" embedded={false} />,
    { activeWorkspace: workspace("w"), workspaces: ["w", "agency", "left"].map((id) => workspace(id)) },
    {
      content: { get: () => ok(snapshot), onChanged },
      hosted: { status: () => ok(null), catalog: () => ok(catalog), onChanged },
      zol: { onChanged },
    },
  );
  await screen.findByText("Your private pages at Morlex show here while you work in agency.");
});

test("beside a workspace of another account, the personal space tells how to see that account's pages", async () => {
  const binding = { ...TEAM.binding, accountId: "b" };
  // Both ids are connected, but to different accounts. The hint must name the workspace's account
  // first, and then the one that the personal space is signed in with.
  openPersonal({
    "personal-content": { ...SHARED, accountEmail: "ada@example.com" },
    w: { ...SHARED, binding, accountEmail: "ben@example.com" },
  });
  await screen.findByText(/^The private pages of ben@example.com .* from ada@example.com\.$/);
});
