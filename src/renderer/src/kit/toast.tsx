import { CircleAlert, X } from "lucide-react";
import { type ReactNode, useEffect, useEffectEvent } from "react";
import { createPortal } from "react-dom";
import { useTranslation } from "react-i18next";
import { IconButton } from "./icon-button";
import { Notice, type NoticeVariant } from "./notice";

interface ToastProps {
  variant?: NoticeVariant;
  timeoutMs: number;
  onClose(): void;
  children: ReactNode;
}

/** A passing notice at the bottom right, above dialogs. Give it a new `key` to restart its time. */
export function Toast({ variant, timeoutMs, onClose, children }: ToastProps) {
  const { t } = useTranslation();
  const expire = useEffectEvent(onClose);

  useEffect(() => {
    const timer = setTimeout(() => expire(), timeoutMs);
    return () => clearTimeout(timer);
  }, [timeoutMs]);

  const close = <IconButton icon={X} size="short" label={t("common.close")} onClick={() => onClose()} />;
  return createPortal(
    <div className="popover toast" aria-live="polite">
      <Notice variant={variant} icon={CircleAlert} action={close}>
        {children}
      </Notice>
    </div>,
    document.body,
  );
}
