/*
 * Lists a plan's versions as buttons and reports the number of the one pressed. It holds no state
 * of its own: the caller keeps the choice and hands back the number in sight, which marks its
 * button as pressed.
 */
import { Head } from "@renderer/kit/head";
import { localTime } from "@renderer/util/local-time";
import type { TravelPlanSummary } from "@shared/records/travel-plan-read";
import { useTranslation } from "react-i18next";

interface VersionHistoryProps {
  summary: TravelPlanSummary;
  /** The version in sight. */
  shown?: number;
  /**
   * Also called when the version already in sight is pressed again.
   */
  onChoose(version: number): void;
}

/** The versions of a plan, to choose one. */
export function VersionHistory({ summary, shown, onChoose }: VersionHistoryProps) {
  const { t, i18n } = useTranslation();
  // The heading counts by `totalVersions` and not by the length of `versions`: with 50 listed of
  // 120, it says 120, and `truncated` adds a note to that.
  const { totalVersions, truncated, versions } = summary;
  const count = t("travelVersionedPlan.versionCount", { count: totalVersions });
  // The buttons keep the order of the summary, on which `selectedVersion` relies too when it falls
  // back to the first entry.
  return (
    <>
      <Head
        title={t("travelVersionedPlan.history")}
        line={truncated ? `${count} · ${t("travelVersionedPlan.truncated")}` : count}
      />
      <ul className="-mx-2">
        {versions.map(({ number, kind, createdAt, changeCount }) => (
          <li key={number}>
            <button
              type="button"
              className="grid w-full cursor-pointer rounded-control p-2 text-left hover:bg-wash aria-pressed:bg-wash"
              aria-pressed={number === shown}
              onClick={() => onChoose(number)}
            >
              <span className="flex justify-between gap-2">
                <span className="strong">{t("travelVersionedPlan.versionLabel", { number })}</span>
                <span className="soft">
                  {t(kind === "approved" ? "travelVersionedPlan.approved" : "travelVersionedPlan.observed")}
                </span>
              </span>
              <span className="small soft">
                {t("travelVersionedPlan.historyDetails", {
                  date: localTime(createdAt, i18n.language),
                  count: changeCount,
                })}
              </span>
            </button>
          </li>
        ))}
      </ul>
    </>
  );
}
