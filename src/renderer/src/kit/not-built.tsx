import { Hammer } from "lucide-react";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Button } from "./button";
import { DialogBox, DialogOverlay, PromptBody } from "./dialog";
import { EmptyState } from "./empty-state";

interface NotBuiltProps {
  /** Its name in UNBUILT.md, written out: a test holds that list against the code. */
  unbuilt: string;
  name: string;
}

/** Stands in the place of a view or panel that the application doesn't have yet. */
export function NotBuilt({ name, action }: NotBuiltProps & { action?: ReactNode }) {
  const { t } = useTranslation();
  return (
    <EmptyState icon={Hammer} title={name} action={action} className="m-auto">
      {t("app.notBuilt")}
    </EmptyState>
  );
}

/** The same for something that would open as a dialog. */
export function NotBuiltDialog({ name, onClose }: NotBuiltProps & { onClose(): void }) {
  const { t } = useTranslation();
  const close = (
    <Button data-autofocus onClick={() => onClose()}>
      {t("common.close")}
    </Button>
  );
  return (
    <DialogOverlay onDismiss={onClose}>
      <DialogBox prompt={name} onCancel={onClose} actions={close}>
        <PromptBody text={t("app.notBuilt")} />
      </DialogBox>
    </DialogOverlay>
  );
}
