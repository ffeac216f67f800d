/*
 * Shows each correction with a checkbox and an editable text, and nothing at all when there are
 * none. Ticks and edits go to the explanation, whose store then redraws the list.
 */
import { Checkbox } from "@renderer/kit/checkbox";
import { TextArea } from "@renderer/kit/field";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { Entries } from "./entries";
import type { Explanation } from "./explanation";
import { Quote } from "./quote";

/** The corrections so far. Those that are ticked go into the review. */
export function CorrectionCards({ explanation }: { explanation: Explanation }) {
  const { t } = useTranslation();
  // `ticked` holds positions in `cards`, not ids: `[0, 2]` checks the first and third card. `tick`
  // and `editCard` take the same positions, so sorting or filtering the cards here would change
  // the wrong ones.
  const { cards, ticked } = useStore(explanation.store);
  if (cards.length === 0) return null;
  return (
    <Entries>
      {cards.map(({ value, quote }, position) => (
        <li key={position} className="flex gap-3">
          <Checkbox
            className="mt-2.5"
            aria-label={value.text}
            checked={ticked.includes(position)}
            onChange={(isTicked) => explanation.tick(position, isTicked)}
          />
          <div className="min-w-0 flex-1">
            <TextArea
              aria-label={t("topics.correction")}
              value={value.text}
              onChange={(event) => explanation.editCard(position, event.target.value)}
            />
            <p className="small quiet mt-1">{value.status}</p>
            {quote && <Quote>{quote}</Quote>}
          </div>
        </li>
      ))}
    </Entries>
  );
}
