/*
 * Lays out the import's table and the detail of one item, side by side or, in a narrow window, one
 * in place of the other. The selected id and the open flag live here, while the batch comes from
 * the parent, so the item is looked up by its id in each new batch. Opening a row sets both; the
 * back button clears only the flag, so the row stays current.
 */
import { Button } from "@renderer/kit/button";
import { ListDetail } from "@renderer/kit/list-detail";
import { useMediaQuery } from "@renderer/util/use-media-query";
import type { IntakeBatch } from "@shared/intake/intake-batch";
import { ArrowLeft } from "lucide-react";
import { useRef, useState } from "react";
import { flushSync } from "react-dom";
import { useTranslation } from "react-i18next";
import { BatchTable } from "./batch-table";
import type { ImportReview } from "./import-review";
import { ItemDetail } from "./item-detail";
import { useDestinations } from "./use-destinations";

interface BatchPanesProps {
  workspaceId: string;
  review: ImportReview;
  batch: IntakeBatch;
  busy: boolean;
}

/** The documents beside the one that the user looks at; in a narrow window, one at a time. */
export function BatchPanes({ workspaceId, review, batch, busy }: BatchPanesProps) {
  const { t } = useTranslation();
  const narrow = useMediaQuery("(width <= 760px)");
  const [selectedId, setSelectedId] = useState<string>();
  const [detailOpen, setDetailOpen] = useState(false);
  const destinations = useDestinations(workspaceId, batch);
  // Before the first choice, or when the chosen id is not in the batch, the first item stands in.
  // An empty batch gives undefined, and then no detail is drawn.
  const current = batch.items.find(({ id }) => id === selectedId) ?? batch.items[0];
  const privateLabel = t(batch.owner === undefined ? "intake.private" : "hosted.personal");

  const listRef = useRef<HTMLDivElement>(null);
  const backRef = useRef<HTMLButtonElement>(null);
  /** The button that was pressed may go with its pane, and would leave the keyboard nowhere. */
  function showDetail(open: boolean) {
    // The render has to be finished here, because in a narrow window the element that takes the
    // focus is mounted only by it.
    flushSync(() => setDetailOpen(open));
    // A wide window has no back button, so on opening the ref is null and the focus stays where it
    // was.
    const heir = open
      ? backRef.current
      : listRef.current?.querySelector<HTMLElement>("[aria-current] button");
    heir?.focus();
  }

  const table = (
    <div className="scroll" ref={listRef}>
      <BatchTable
        batch={batch}
        privateLabel={privateLabel}
        currentId={current?.id}
        onOpen={({ id }) => {
          setSelectedId(id);
          showDetail(true);
        }}
      />
    </div>
  );
  const detail = current && (
    <ItemDetail
      // What is said about one document never shows under another.
      key={current.id}
      workspaceId={workspaceId}
      review={review}
      batch={batch}
      item={current}
      locked={busy || batch.active}
      destinations={destinations}
      privateLabel={privateLabel}
      back={
        narrow && (
          <Button ref={backRef} variant="bare" icon={ArrowLeft} onClick={() => showDetail(false)}>
            {t("intake.batch")}
          </Button>
        )
      }
    />
  );
  return (
    <ListDetail listWidth="62%" list={!(narrow && detailOpen) && table}>
      {!(narrow && !detailOpen) && detail}
    </ListDetail>
  );
}
