import type { OperationState } from "@shared/records/zol-operations";

export type BriefState = Extract<OperationState, { kind: "brief" }>;
export type DefaultsState = Extract<OperationState, { kind: "defaults" }>;

type Section = BriefState["data"]["sections"][number];

function both(typed: string, other: string): string {
  if (typed.includes(other)) return typed;
  return other.includes(typed) ? other : `${typed}\n\n${other}`;
}

/** What was typed, on the brief as it is now. Where somebody else has written too, both texts stand. */
export const withBoth = (typed: Section[], now: Section[], before: Section[] = []): Section[] =>
  now.map(({ label, text }) => {
    const textIn = (sections: Section[]) => sections.find((section) => section.label === label)?.text;
    const [own = text, old] = [textIn(typed), textIn(before)];
    if (own === old) return { label, text };
    return { label, text: text === old ? own : both(own, text) };
  });
