/*
 * Asks for a workspace's new name and saves it through the store. The typed name lives here until
 * the store accepts it; while the attempt runs, the field and buttons are disabled and the dialog
 * can't be dismissed.
 */
import { Button } from "@renderer/kit/button";
import { DialogBox, DialogOverlay, PromptBody } from "@renderer/kit/dialog";
import { Field } from "@renderer/kit/field";
import { useFocusAfterBusy } from "@renderer/kit/use-focus-after-busy";
import { useAppStore } from "@renderer/store/app-store";
import { useAttempt } from "@renderer/util/use-attempt";
import { MAX_WORKSPACE_NAME_LENGTH, type WorkspaceRecord } from "@shared/workspaces/workspace";
import { type FormEvent, useId, useState } from "react";
import { useTranslation } from "react-i18next";

export function WorkspaceRenameDialog({
  workspace,
  onClose,
}: {
  workspace: WorkspaceRecord;
  onClose(): void;
}) {
  const { t } = useTranslation();
  // Save stands outside the form among the dialog's actions, and this id ties it to the form.
  const formId = useId();
  const [name, setName] = useState(workspace.name);
  const { busy, failed, attempt } = useAttempt();
  const field = useFocusAfterBusy<HTMLInputElement>(busy);
  // Trimming serves this test only: three spaces are blank, but " a " is passed to the store with
  // its spaces.
  const blank = name.trim() === "";
  const cancel = () => busy || onClose();

  function save(event: FormEvent) {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    if (blank) return;
    // Closes only on a truthy result, so a refused rename leaves the dialog open with what was
    // typed.
    void attempt(async () => (await useAppStore.getState().renameWorkspace(workspace.id, name)) && onClose());
  }

  const actions = (
    <>
      <Button disabled={busy} onClick={cancel}>
        {t("common.cancel")}
      </Button>
      <Button type="submit" form={formId} variant="primary" disabled={busy || blank}>
        {t("common.save")}
      </Button>
    </>
  );

  return (
    <DialogOverlay onDismiss={cancel}>
      <DialogBox prompt={t("workspaceRename.title")} onCancel={cancel} actions={actions}>
        <PromptBody text={t("workspaceRename.description")} />
        <form id={formId} className="mt-4" onSubmit={save}>
          <Field
            ref={field}
            label={t("configuration.workspaceName")}
            error={failed ? t("workspaceRename.error") : null}
            maxLength={MAX_WORKSPACE_NAME_LENGTH}
            disabled={busy}
            value={name}
            onChange={(event) => setName(event.target.value)}
            onFocus={(event) => event.target.select()}
            data-autofocus
          />
        </form>
      </DialogBox>
    </DialogOverlay>
  );
}
