/*
 * Shows the session's context use, with a button to compact it, and its cost. Both parts read
 * sessionStats and draw nothing until their figure is there.
 */
import { Spinner } from "@renderer/kit/spinner";
import { useAppStore } from "@renderer/store/app-store";
import { CircleDollarSign, Layers, Shrink } from "lucide-react";
import { useTranslation } from "react-i18next";
import styles from "../status-bar.module.css";

/** How full the model's context is, and the way to make room. */
export function ContextUse() {
  const { t, i18n } = useTranslation();
  const usage = useAppStore((state) => state.sessionStats?.contextUsage);
  const compacting = useAppStore((state) => state.sessionState?.isCompacting === true);
  const compactContext = useAppStore((state) => state.compactContext);
  if (!usage) return null;

  // Only a missing number becomes "?"; zero stays "0". In English, 12345 reads "12,345".
  const grouped = (tokens: number | null) => tokens?.toLocaleString(i18n.language) ?? "?";
  // Number.isFinite doesn't convert its argument, so null and undefined give 0 here, and 41.6
  // gives 42. The percentage can thus read 0% while the tooltip shows "?" for the tokens.
  const percent = Number.isFinite(usage.percent) ? Math.round(Number(usage.percent)) : 0;
  const tooltip = t("statusBar.contextUsage", {
    tokens: grouped(usage.tokens),
    contextWindow: grouped(usage.contextWindow),
  });

  return (
    <>
      <span className="status-item" data-tooltip={tooltip}>
        <Layers className="icon" />
        {percent}%
      </span>
      <button
        type="button"
        className="status-item"
        disabled={compacting}
        data-tooltip={t("statusBar.compactContextTitle")}
        onClick={() => compactContext()}
      >
        {compacting ? <Spinner tiny /> : <Shrink className="icon" />}
        <span className={styles.statusWord}>
          {t(compacting ? "statusBar.compacting" : "statusBar.compact")}
        </span>
      </button>
    </>
  );
}

export function SessionCost() {
  const cost = useAppStore((state) => state.sessionStats?.cost);
  // Written as a negation so that NaN is turned away along with zero and negative amounts.
  if (typeof cost !== "number" || !(cost > 0)) return null;
  return (
    <span className="status-item">
      <CircleDollarSign className="icon" />${cost.toFixed(2)}
    </span>
  );
}
