import { GROUPS, type GroceryDraft, type GroceryGroup } from "@morlex/planning";
import { Head } from "@renderer/kit/head";
import { Table } from "@renderer/kit/table";
import { useKeptFocus } from "@renderer/kit/use-kept-focus";
import { memo, useRef } from "react";
import { useTranslation } from "react-i18next";
import { shallow } from "zustand/shallow";
import styles from "./groceries.module.css";
import { GroceryItemRow } from "./grocery-item-row";
import { groupLabel } from "./grocery-labels";
import type { GroceryPlan } from "./grocery-plan";

const HEAD_REM = 2;
const ROW_REM = 4.5;

interface GroceryListProps {
  draft: GroceryDraft;
  canEdit: boolean;
  plan: GroceryPlan;
}

/** The week's items, group by group. */
export function GroceryList({ draft, ...rest }: GroceryListProps) {
  const list = useRef<HTMLDivElement>(null);
  // An item that moves to another group takes the focus along.
  useKeptFocus(list, ({ dataset }) =>
    list.current?.querySelector<HTMLElement>(`select[data-item="${CSS.escape(dataset.item ?? "")}"]`),
  );
  return (
    <div ref={list} className="grid grid-cols-[minmax(0,1fr)] gap-6">
      {GROUPS.map((group) => (
        <GroupItems
          key={group}
          {...rest}
          group={group}
          items={draft.items.filter((item) => item.group === group)}
        />
      ))}
    </div>
  );
}

interface GroupItemsProps extends Omit<GroceryListProps, "draft"> {
  group: GroceryGroup;
  items: GroceryDraft["items"];
}

const isSameGroup = (before: GroupItemsProps, { items, canEdit }: GroupItemsProps) =>
  before.canEdit === canEdit && shallow(before.items, items);

/** A key typed into one group draws no other. */
const GroupItems = memo(function GroupItems({ group, items, ...rest }: GroupItemsProps) {
  const { t } = useTranslation();
  const label = groupLabel(group, t);
  return (
    // Out of sight, it costs nothing while the user types into another group.
    <section
      className="-mx-2 px-2 [content-visibility:auto]"
      style={{ containIntrinsicHeight: `auto ${HEAD_REM + items.length * ROW_REM}rem` }}
    >
      <Head of="group" title={label} count={items.length} />
      {items.length === 0 ? (
        <p className="quiet">
          {t(group === "treats" ? "groceries.treatsOnRequest" : "groceries.nothingAdded")}
        </p>
      ) : (
        <Table label={label} variant="reflows" className={styles.items}>
          <tbody>
            {items.map((item) => (
              <GroceryItemRow key={item.id} item={item} {...rest} />
            ))}
          </tbody>
        </Table>
      )}
    </section>
  );
}, isSameGroup);
