/*
 * Renders one quiet line over read content: a label, the time of the last check where the value
 * has one, and a button that reads again. It holds no state of its own, since value, loading and
 * refresh all come from the caller's live read.
 */
import { IconButton } from "@renderer/kit/icon-button";
import { Toolbar } from "@renderer/kit/toolbar";
import type { LiveRead } from "@renderer/util/use-live-read";
import { RefreshCw } from "lucide-react";
import { useTranslation } from "react-i18next";

interface ReadLineProps {
  /** What is read. */
  label: string;
  read: LiveRead<{ checkedAt?: number }>;
}

/** Tells where the content under it came from, and when, and reads it again. */
export function ReadLine({ label, read: { value, loading, refresh } }: ReadLineProps) {
  const { t, i18n } = useTranslation();
  // Without a value or a `checkedAt` this is false, and the filter below drops it along with the
  // separator, leaving the label alone. Comparing with undefined lets a timestamp of 0 still count
  // as a time.
  const time =
    value?.checkedAt !== undefined &&
    new Date(value.checkedAt).toLocaleTimeString(i18n.language, { timeStyle: "short" });
  return (
    <Toolbar>
      <p className="small quiet">{[label, time && t("zol.checked", { time })].filter(Boolean).join(" · ")}</p>
      <IconButton
        icon={RefreshCw}
        size="short"
        className="end -mr-1.5"
        label={t("zol.refresh")}
        disabled={loading}
        onClick={refresh}
      />
    </Toolbar>
  );
}
