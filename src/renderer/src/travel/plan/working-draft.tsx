/*
 * Draws the card of the working draft, with its title, the number of its changes, and buttons to
 * discard or review it. It keeps no state, and both clicks go to the parent.
 */
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { IconButton } from "@renderer/kit/icon-button";
import { Toolbar } from "@renderer/kit/toolbar";
import type { TripOrder } from "@shared/records/trip-operation-state";
import { Trash2 } from "lucide-react";
import { useTranslation } from "react-i18next";

interface WorkingDraftProps {
  draft: TripOrder;
  /** The number of the plan in force. */
  current: number;
  disabled: boolean;
  onReview(): void;
  onDiscard(): void;
}

/** Says that changes are being gathered, and leads to their review. */
export function WorkingDraft({
  draft: { changes },
  current,
  disabled,
  onReview,
  onDiscard,
}: WorkingDraftProps) {
  const { t } = useTranslation();
  // At zero the summary gives way to the text for an empty draft and review is off, while
  // discarding stays possible.
  const count = changes.length;
  // The draft is titled one above the plan in force: with 3 in force it is version 4. At 0 it is
  // the initial version.
  return (
    <section className="card">
      <Head
        of="group"
        className="mb-0"
        title={current === 0 ? t("tripDraft.initialVersion") : t("tripDraft.title", { version: current + 1 })}
        line={count > 0 ? t("tripDraft.summary", { count }) : t("tripDraft.emptyDraft")}
      >
        <Toolbar>
          <IconButton
            icon={Trash2}
            label={t("tripDraft.discardAll")}
            disabled={disabled}
            onClick={onDiscard}
          />
          <Button variant="primary" disabled={disabled || count === 0} onClick={onReview}>
            {t("tripDraft.review")}
          </Button>
        </Toolbar>
      </Head>
    </section>
  );
}
