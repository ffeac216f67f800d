// @vitest-environment happy-dom
import { WorkspaceRenameDialog } from "@renderer/hosted/workspace-rename-dialog";
import { useAppStore } from "@renderer/store/app-store";
import type { WorkspaceRename } from "@shared/hosted/hosted-requests";
import type { HostedConnection } from "@shared/hosted/hosted-workspace";
import { act, fireEvent, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { connection, show, workspace } from "../frame/fixtures";

/**
 * The stored name is Old, while the dialog is expected to open with Harbour, so the field can't be
 * filled from the name given here.
 */
const HARBOUR = workspace("w", { kind: "hosted", name: "Old", hostedBinding: connection().binding });

/**
 * Unless a test replaces the answer, rename reports offline, which leaves open whether the service
 * has saved the name.
 */
async function openDialog(renamePolicy: HostedConnection["renamePolicy"]) {
  const rename = vi.fn(
    async (_id: string, _input: WorkspaceRename): Promise<unknown> => ({
      ok: false,
      error: "offline",
    }),
  );
  const status = async () => ({ ok: true, value: connection({ renamePolicy }) });
  const close = vi.fn();
  show(
    <WorkspaceRenameDialog workspace={HARBOUR} onClose={close} />,
    { workspaces: [HARBOUR] },
    { hosted: { status, onChanged: () => () => {}, rename } },
  );
  // Lets the status promise settle and its result be rendered before the field and the button are
  // used.
  await act(async () => {});
  const field = screen.getByRole<HTMLInputElement>("textbox");
  // Submits the form itself instead of clicking Save. A disabled button or field doesn't stop
  // that, so the dialog's own handler has to hold back.
  const save = (name: string) =>
    act(async () => {
      fireEvent.change(field, { target: { value: name } });
      fireEvent.submit(field.form!);
    });
  const saveButton = screen.getByRole<HTMLButtonElement>("button", { name: "Save" });
  return { rename, close, field, save, saveButton };
}

test("an unconfirmed rename is repeated as the same one, and another name is another", async () => {
  const { rename, close, field, save } = await openDialog("allowed");
  expect(field.value).toBe("Harbour");
  // The space at the end is trimmed, so this save and the next ask for the same name. They must go
  // out as equal inputs, request id included, for the service to be able to tell a repeat from a
  // second rename.
  await save("Harbour Travel ");
  expect(screen.getByRole("alert").textContent).toMatch(/^Morlex has not confirmed this save/);
  await save("Harbour Travel");
  rename.mockResolvedValue({ ok: true, value: connection({ workspaceName: "Harbour Tours" }) });
  await save("Harbour Tours");

  const sent = rename.mock.calls.map(([, input]) => input);
  expect(sent[1]).toEqual(sent[0]);
  expect(sent[0]).toMatchObject({ name: "Harbour Travel", expectedName: "Harbour" });
  // Another name is another request, so it must not reuse the id of the unconfirmed one.
  expect(sent[2]?.requestId).not.toBe(sent[0]?.requestId);
  // The two unconfirmed saves left the dialog open; only the confirmed one closes it and brings
  // the new name into the store.
  expect(close).toHaveBeenCalledOnce();
  expect(useAppStore.getState().workspaces[0]?.name).toBe("Harbour Tours");
});

test("after a conflict only a new dialog can save", async () => {
  const { rename, save, saveButton } = await openDialog("allowed");
  rename.mockResolvedValue({ ok: false, error: "rename-conflict" });
  await save("Harbour Travel");
  // The conflict has already been reported, so this save must not reach rename, although it
  // carries another name.
  await save("Harbour Tours");
  expect(saveButton.disabled).toBe(true);
  expect(rename).toHaveBeenCalledOnce();
});

// The last row is a status that carries no policy at all, which blocks the rename just as a
// refusal does.
test.each([
  ["reauthorize", /^Reconnect this workspace in Connections/],
  ["forbidden", /^Only workspace owners and admins/],
  [undefined, /^This server does not support hosted Oru workspaces yet/],
] as const)("with the policy %s nothing is sent, and the user reads why", async (policy, reason) => {
  const { rename, field, save } = await openDialog(policy);
  expect(screen.getByText(reason)).toBeTruthy();
  expect(field.disabled).toBe(true);
  await save("Harbour Travel");
  expect(rename).not.toHaveBeenCalled();
});
