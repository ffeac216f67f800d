/*
 * Lists the current plan first and then the accepted versions, in the order in which they are
 * handed in. It holds no choice itself: a click reports the version to the caller, whose `chosen`
 * then marks the entry.
 */
import { Head } from "@renderer/kit/head";
import { Item, Items } from "@renderer/kit/item";
import type { FamilyTripVersions } from "@shared/records/family-trip-replies";
import { useTranslation } from "react-i18next";

interface TripHistoryProps {
  versions: FamilyTripVersions["rows"];
  /** None while the current plan is shown. */
  chosen: number | undefined;
  /**
   * Called without a version to go back to the current plan.
   */
  onChoose(version?: number): void;
}

/** The accepted versions of a plan, each of which can be looked at. */
export function TripHistory({ versions, chosen, onChoose }: TripHistoryProps) {
  const { t } = useTranslation();
  return (
    <>
      <Head of="tab" title={t("familyTravel.planHistory")} />
      <Items>
        <Item
          title={t("familyTravel.currentPlan")}
          current={chosen === undefined}
          onOpen={() => onChoose()}
        />
        {versions.map(({ version }) => (
          <Item
            key={version}
            title={t("familyTravel.acceptedVersion", { version })}
            current={chosen === version}
            onOpen={() => onChoose(version)}
          />
        ))}
      </Items>
    </>
  );
}
