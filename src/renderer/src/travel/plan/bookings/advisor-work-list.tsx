/*
 * Lists the next step for each booking row of a trip and leads from a row to its booking. The rows
 * are worked out from the operation state on each render, and the only thing remembered here is
 * whether finished ones are shown. Open rows are filtered out of the full list, and both the
 * counts and the visible list follow from those two.
 */
import { Button } from "@renderer/kit/button";
import { Item, Items } from "@renderer/kit/item";
import { Waiting } from "@renderer/kit/waiting";
import type { TripOperationState } from "@shared/records/zol-operations";
import { type AdvisorWorkRow, advisorWorkRows, isOpenWork } from "@shared/travel/trip-presentation";
import { Circle, CircleCheck, Clock, type LucideIcon } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { advisorActionLabel } from "./booking-labels";

/**
 * An action without an entry gets the plain circle when its row is drawn.
 */
const ICONS: Partial<Record<AdvisorWorkRow["action"], LucideIcon>> = { done: CircleCheck, followUp: Clock };

interface AdvisorWorkListProps {
  /** None while it's being read. */
  data?: TripOperationState | null;
  onOpen(itemId: string): void;
}

/** What the advisor has to do next for each booking of a trip. */
export function AdvisorWorkList({ data, onOpen }: AdvisorWorkListProps) {
  const { t } = useTranslation();
  // React needs the same hooks on each render, so this stays above the early return for missing
  // data.
  const [showsDone, setShowsDone] = useState(false);
  if (!data) return <Waiting>{t("workspaceHub.loading")}</Waiting>;

  const rows = advisorWorkRows(data);
  const remaining = rows.filter(isOpenWork);
  // With five rows of which two are open, this is three: the text counts two remaining and the
  // button offers three completed.
  const doneCount = rows.length - remaining.length;
  // Switching to finished work shows all the rows in their given order, with the finished ones
  // among the open ones and not in a list of their own.
  const shown = showsDone ? rows : remaining;

  return (
    <div className="grid gap-1">
      <div className="lineup">
        <p className="quiet">{t("advisorWork.remaining", { count: remaining.length })}</p>
        {doneCount > 0 && (
          <Button
            variant="bare"
            size="short"
            className="end"
            aria-pressed={showsDone}
            onClick={() => setShowsDone(!showsDone)}
          >
            {t("advisorWork.showCompleted", { count: doneCount })}
          </Button>
        )}
      </div>
      {remaining.length === 0 && <p className="quiet">{t("advisorWork.clear")}</p>}
      {shown.length > 0 && (
        <Items>
          {shown.map(({ itemId, title, supplier, action, due }) => {
            const label = advisorActionLabel(action, t);
            // A missing supplier leaves the title alone, without a dangling separator.
            const booking = [title, supplier].filter(Boolean).join(" · ");
            return (
              <Item
                key={itemId}
                icon={ICONS[action] ?? Circle}
                title={label}
                openLabel={`${label} · ${booking}`}
                actions={due && <span className="small quiet">{t("advisorWork.due", { date: due })}</span>}
                onOpen={() => onOpen(itemId)}
              >
                <span className="quiet">{booking}</span>
              </Item>
            );
          })}
        </Items>
      )}
    </div>
  );
}
