import { IconButton } from "@renderer/kit/icon-button";
import { copyText } from "@renderer/util/clipboard";
import { Check, Copy } from "lucide-react";
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";

const COPIED_MS = 1500;

/** The icon and the label of a copy action, which confirm for a moment after `confirm`. */
export function useCopyFeedback(durationMs: number) {
  const { t } = useTranslation();
  const [copied, setCopied] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);

  function confirm() {
    setCopied(true);
    clearTimeout(timer.current);
    timer.current = setTimeout(() => setCopied(false), durationMs);
  }
  return { icon: copied ? Check : Copy, label: t(copied ? "common.copied" : "common.copy"), confirm };
}

interface CopyButtonProps {
  text: string;
  /** It is copied as a text, not as code. */
  isText?: boolean;
  className?: string;
}

export function CopyButton({ text, isText, className }: CopyButtonProps) {
  const { icon, label, confirm } = useCopyFeedback(COPIED_MS);
  return (
    <IconButton
      icon={icon}
      label={label}
      size="short"
      className={className}
      data-copy
      onClick={async (event) => {
        event.stopPropagation();
        if (await copyText(text, !isText)) confirm();
      }}
    />
  );
}
