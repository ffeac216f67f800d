/*
 * Shows the blueprint version as a small button that opens a popover telling where the version
 * comes from. The caller spreads its facts into the badge, which derives the button text from them
 * and passes the same facts to the details. There the reported version is verified against the
 * model source before its sources and history are shown.
 */
import {
  type BlueprintFacts,
  blueprintVersionText,
  compactBlueprintVersionText,
} from "@renderer/content/blueprint-version-text";
import { Button } from "@renderer/kit/button";
import { cx } from "@renderer/kit/class-names";
import { Disclosure } from "@renderer/kit/disclosure";
import { Popover } from "@renderer/kit/popover";
import { isKnownVersion, verifiedBlueprintVersion } from "@shared/hosted/verified-version";
import { ChevronDown } from "lucide-react";
import { useTranslation } from "react-i18next";
import { blueprintVersionHistoryRows } from "./blueprint-version-history";

/**
 * The facts are props of their own, so the result of `blueprintFacts` can be spread in unchanged.
 */
interface BlueprintVersionBadgeProps extends BlueprintFacts {
  /** Where there is little room. */
  compact?: boolean;
  className?: string;
}

/** `<BlueprintVersionBadge {...blueprintFacts(model, connection)} />`: the version, and behind it where it is from. */
export function BlueprintVersionBadge({ compact, className, ...facts }: BlueprintVersionBadgeProps) {
  const { t } = useTranslation();
  // The full text is also the tooltip and the popover heading, so a compact badge still gives
  // access to the whole version.
  const text = blueprintVersionText(facts, t);
  return (
    <Popover
      label={t("blueprint.releaseDetails")}
      className="grid w-96 gap-2 px-4 py-3"
      trigger={
        <Button
          variant="bare"
          size="short"
          className={cx(
            "small min-w-0 px-2 font-normal text-quiet",
            compact ? "max-w-64" : "max-w-full",
            className,
          )}
          data-tooltip={text}
        >
          <span className="cut">{compact ? compactBlueprintVersionText(facts, t) : text}</span>
          <ChevronDown className="icon tiny" />
        </Button>
      }
    >
      <strong className="strong">{text}</strong>
      <VersionDetails {...facts} />
    </Popover>
  );
}

/**
 * Without a known version it falls back to the key, version and digest of the model source, and
 * without that source it shows nothing.
 */
function VersionDetails({ version: reported, modelSource }: BlueprintFacts) {
  const { t, i18n } = useTranslation();
  // Verified here because the badge passes on the version as reported.
  const version = verifiedBlueprintVersion(reported, modelSource);
  const rows = blueprintVersionHistoryRows(version, t, modelSource, i18n.language);
  if (!isKnownVersion(version))
    return (
      modelSource && (
        <p className="small soft wrap-anywhere">
          {t("blueprint.modelSourceDetails", { model: named(modelSource), digest: modelSource.digest })}
        </p>
      )
    );

  // A count that is absent becomes 0 and hides the note. With 5 rows and a count of 12, the note
  // tells that 5 of 12 are shown.
  const { source, historyCount = 0 } = version;
  return (
    <>
      <p className="small soft wrap-anywhere">
        {t("blueprint.pinnedSources", {
          model: named(source.model),
          presentation: named(source.presentation),
        })}
      </p>
      {rows.length > 0 && (
        <Disclosure title={t("blueprint.versionHistory")} variant="plain">
          <ol className="small soft grid gap-1">
            {rows.map((row, index) => (
              <li key={index}>{row}</li>
            ))}
          </ol>
          {historyCount > rows.length && (
            <p className="small quiet mt-2">
              {t("blueprint.recentHistory", { shown: rows.length, total: historyCount })}
            </p>
          )}
        </Disclosure>
      )}
    </>
  );
}

const named = ({ key, version }: { key: string; version: string }) => `${key} ${version}`;
