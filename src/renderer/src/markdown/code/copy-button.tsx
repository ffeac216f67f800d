import { IconButton } from "@renderer/kit/icon-button";
import { copyText } from "@renderer/util/clipboard";
import { Check, Copy } from "lucide-react";
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";

const COPIED_MS = 1500;

/** The icon and the label of a copy action, which confirm for a moment after `confirm`. */
export function useCopyFeedback(durationMs: number) {
  const { t } = useTranslation();
  /** How often it was copied within that moment. */
  const [copies, setCopies] = useState(0);
  useEffect(() => {
    if (copies === 0) return;
    const timer = setTimeout(() => setCopies(0), durationMs);
    return () => clearTimeout(timer);
  }, [copies, durationMs]);

  return {
    icon: copies > 0 ? Check : Copy,
    label: t(copies > 0 ? "common.copied" : "common.copy"),
    confirm: () => setCopies((before) => before + 1),
  };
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
