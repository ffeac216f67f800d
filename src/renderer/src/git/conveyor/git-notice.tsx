import { LinkButton } from "@renderer/kit/button";
import { IconButton } from "@renderer/kit/icon-button";
import { Notice } from "@renderer/kit/notice";
import { openExternal } from "@renderer/util/open-external";
import { X } from "lucide-react";
import { useTranslation } from "react-i18next";
import type { Feedback } from "./conveyor-operations";

interface GitNoticeProps extends Feedback {
  variant: "good" | "warn" | "bad";
  /** Absent for what stays until its cause is gone. */
  onDismiss?(): void;
}

/** The line under the git bar. What a hook printed may be long, so it scrolls. */
export function GitNotice({ variant, message, link, onDismiss }: GitNoticeProps) {
  const { t } = useTranslation();
  return (
    <Notice
      slim
      variant={variant}
      className="mt-3"
      action={
        onDismiss && <IconButton icon={X} size="short" label={t("common.dismiss")} onClick={onDismiss} />
      }
    >
      <span
        className="scroll block max-h-40 whitespace-pre-wrap"
        tabIndex={variant === "good" ? undefined : 0}
      >
        {message}{" "}
        {link && (
          <LinkButton
            className="text-left"
            data-tooltip={t("conveyor.feedback.openLinkTitle")}
            onClick={() => openExternal(link)}
          >
            {link}
          </LinkButton>
        )}
      </span>
    </Notice>
  );
}
