import { Button } from "@renderer/kit/button";
import { DialogBox, DialogOverlay, PromptBody } from "@renderer/kit/dialog";
import { closeAnd, isInDialog } from "@renderer/kit/dialog-focus";
import { useAppStore } from "@renderer/store/app-store";
import { useState } from "react";
import { useTranslation } from "react-i18next";

/** The page's one confirmation dialog; ask with the store's `requestConfirm`. */
export function AppConfirmDialog() {
  const { t } = useTranslation();
  const request = useAppStore((state) => state.confirmRequest);
  const resolveConfirm = useAppStore((state) => state.resolveConfirm);
  // A question that replaces another opens afresh, or the focus could stay on what is now a dangerous button.
  const [shown, setShown] = useState({ request, key: 0 });
  if (shown.request !== request) setShown({ request, key: shown.key + 1 });
  if (!request) return null;

  const {
    title,
    message,
    detail,
    cancelLabel,
    confirmLabel,
    danger,
    focusCancel = danger,
    unasked,
    afterRefusal,
  } = request;
  const decline = () =>
    closeAnd(
      () => resolveConfirm(false),
      () => isInDialog(document.activeElement) || afterRefusal?.(),
    );
  const actions = (
    <>
      <Button data-autofocus={focusCancel || undefined} onClick={decline}>
        {cancelLabel ?? t("common.cancel")}
      </Button>
      <Button
        data-autofocus={!focusCancel || undefined}
        variant={danger ? "danger" : "primary"}
        onClick={() => resolveConfirm(true)}
      >
        {confirmLabel ?? t("common.confirm")}
      </Button>
    </>
  );
  return (
    <DialogOverlay key={shown.key} unasked={unasked} onDismiss={decline}>
      <DialogBox
        role="alertdialog"
        prompt={title || t("common.confirm")}
        onCancel={decline}
        actions={actions}
      >
        <PromptBody text={message} />
        {detail && <PromptBody text={detail} />}
      </DialogBox>
    </DialogOverlay>
  );
}
