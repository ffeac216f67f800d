/*
 * Sets the saved version of a week beside the user's own, one row for each visible difference.
 * `differences` turns both drafts into rows of label, saved text and edited text, first the items
 * and then the household and notes. Rows are compared as shown text, so what the user couldn't
 * tell apart is left out.
 */
import { changeDiff, type GroceryDraft } from "@morlex/planning";
import { Table, TableRow } from "@renderer/kit/table";
import type { Translate } from "@shared/i18n/translate";
import { useTranslation } from "react-i18next";
import { amountOf, groupLabel } from "./grocery-labels";

interface OvertakenWeekProps {
  /** The week as somebody else has saved it since the edits began. */
  saved: GroceryDraft;
  edited: GroceryDraft;
}

/**
 * Both versions pass through here, so they get the same labels in the same order. A missing
 * `awayPersonDays` reads as 0 and therefore doesn't differ from a stored 0.
 */
const contextTexts = ({ context, notes }: GroceryDraft, t: Translate): [label: string, text: string][] => [
  [t("groceries.peopleLabel"), `${context.people}`],
  [t("groceries.awayDays"), `${context.awayDays}`],
  [t("groceries.awayPersonDays"), `${context.awayPersonDays ?? 0}`],
  [t("groceries.guestMeals"), `${context.guestMeals}`],
  [t("groceries.skipWeek"), context.skip ? "✓" : ""],
  [t("groceries.adjustmentReason"), context.reason],
  [t("groceries.notesTitle"), notes],
];

/** What the user would see as another plan: how the list, the household and the notes differ. */
function differences(saved: GroceryDraft, edited: GroceryDraft, t: Translate) {
  // An item that is in only one version has no `before` or no `after`. The name and the group join
  // the texts only if they differ: an item whose quantity alone goes from 1 to 2 shows just its
  // two amounts.
  const items = changeDiff(saved.items, edited.items).map(({ before, after }) => {
    const isRenamed = before && after && before.name !== after.name;
    const isRegrouped = before && after && before.group !== after.group;
    const texts = [before, after].map((item) =>
      [isRenamed && item?.name, amountOf(item), item && isRegrouped && groupLabel(item.group, t)]
        .filter(Boolean)
        .join(" · "),
    );
    return [(before ?? after)?.name ?? "", ...texts];
  });
  // The texts are matched by their translated label, so the labels must differ from one another in
  // every language.
  const yours = new Map(contextTexts(edited, t));
  const rest = contextTexts(saved, t).map(([label, text]) => [label, text, yours.get(label) ?? ""]);
  // With 4 people saved and 5 edited the row stays, and with 4 in both it goes. An item whose
  // change shows in neither text goes as well.
  return [...items, ...rest].filter(([, theirs, yours]) => theirs !== yours);
}

/** Both versions of a week that two people have changed, so that the user knows what saving would replace. */
export function OvertakenWeek({ saved, edited }: OvertakenWeekProps) {
  const { t } = useTranslation();
  const rows = differences(saved, edited, t);
  // Without a visible difference the notice above the table is left out too.
  if (rows.length === 0) return null;
  return (
    <div className="mb-6 grid grid-cols-[minmax(0,1fr)] gap-3">
      <p role="status">{t("groceries.overtaken")}</p>
      <Table label={t("groceries.bothVersions")} variant="change">
        <thead>
          <tr>
            <th>{t("groceries.difference")}</th>
            <th>{t("groceries.savedVersion")}</th>
            <th>{t("groceries.yourVersion")}</th>
          </tr>
        </thead>
        <tbody>
          {rows.map(([label = "", theirs, yours], row) => (
            <TableRow key={row} name={label}>
              <td>{theirs || "—"}</td>
              <td>{yours || "—"}</td>
            </TableRow>
          ))}
        </tbody>
      </Table>
    </div>
  );
}
