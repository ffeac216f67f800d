import { Button } from "@renderer/kit/button";
import { Checkbox } from "@renderer/kit/checkbox";
import { Head } from "@renderer/kit/head";
import { useGradualRows } from "@renderer/util/use-gradual-rows";
import type { TravelOperations } from "@shared/records/travel-operations";
import { travelText } from "@shared/travel/travel-values";
import { useTranslation } from "react-i18next";
import { entryDuration, isBillable, timeName } from "./time-entries";
import type { Selection } from "./timesheet-props";

const ROW_REM = 2;

interface UnbilledWorkProps {
  operations: TravelOperations;
  /** The day whose entries are chosen in its own list; none beside the week. */
  day?: string;
  selection: Selection;
  review(): void;
}

/** The hours that a client still has to pay for. */
export function UnbilledWork({ operations, day, selection, review }: UnbilledWorkProps) {
  const { t } = useTranslation();
  const { ids, toggle } = selection;
  const entries = (operations.records.time_entry ?? []).filter(
    (entry) => isBillable(entry) && (!day || entry.date !== day),
  );
  const { shown } = useGradualRows(entries);
  return (
    <section>
      <Head title={t("travelTime.unbilled")}>
        <Button disabled={ids.length === 0} onClick={review}>
          {t("travelTime.reviewBilling", { count: ids.length })}
        </Button>
      </Head>
      {/* Out of sight, a long list costs nothing while the user types into the week above. */}
      <ul
        className="-mx-1 px-1 [content-visibility:auto]"
        style={{ containIntrinsicHeight: `auto ${entries.length * ROW_REM}rem` }}
      >
        {shown.map((entry) => (
          <li key={entry.id}>
            <Checkbox
              className="py-1.5"
              checked={ids.includes(entry.id)}
              label={[travelText(entry, "date"), timeName(entry), entryDuration(entry, t)].join(" · ")}
              onChange={() => toggle(entry.id)}
            />
          </li>
        ))}
      </ul>
    </section>
  );
}
