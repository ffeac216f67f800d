import { withNewer } from "@renderer/util/with-newer";
import type { OperationState } from "@shared/records/zol-operations";

export type BriefState = Extract<OperationState, { kind: "brief" }>;
export type DefaultsState = Extract<OperationState, { kind: "defaults" }>;

type Section = BriefState["data"]["sections"][number];

/** What was typed, line by line on the brief as it is now. */
export const withNewerTexts = (opened: Section[], typed: Section[], newer: Section[]): Section[] =>
  newer.map(({ label, text }) => {
    const linesIn = (sections: Section[]) =>
      (sections.find((section) => section.label === label)?.text ?? text).split("\n");
    return { label, text: withNewer(linesIn(opened), linesIn(typed), text.split("\n")).join("\n") };
  });
