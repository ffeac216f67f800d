import { withNewerLines } from "@renderer/util/with-newer";
import type { OperationState } from "@shared/records/zol-operations";

export type BriefState = Extract<OperationState, { kind: "brief" }>;
export type DefaultsState = Extract<OperationState, { kind: "defaults" }>;

type Section = BriefState["data"]["sections"][number];

/**
 * What was typed, line by line on the brief as it is now. A text whose heading is gone goes to the section that stands in
 * its place.
 */
export function withNewerTexts(opened: Section[], typed: Section[], newer: Section[]): Section[] {
  function placeOf({ label }: Section, index: number): number {
    const place = newer.findIndex((section) => section.label === label);
    return place < 0 ? Math.min(index, newer.length - 1) : place;
  }

  return newer.map(({ label, text }, place) => {
    const textIn = (sections: Section[]) =>
      sections
        .filter((section, index) => section.text && placeOf(section, index) === place)
        .map((section) => section.text)
        .join("\n");
    return { label, text: withNewerLines(textIn(opened), textIn(typed), text) };
  });
}
