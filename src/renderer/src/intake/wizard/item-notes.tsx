/*
 * Gathers the notes on one item that can't be edited: its problem, the evidence for the
 * suggestion, the picture and the extracted text. The problem and the evidence show only when
 * there are any, while the text keeps its section and says so when it is empty.
 */
import { Disclosure } from "@renderer/kit/disclosure";
import { LongText } from "@renderer/kit/long-text";
import { Notice } from "@renderer/kit/notice";
import type { IntakeItem } from "@shared/intake/intake-batch";
import { useTranslation } from "react-i18next";
import { ItemPicture } from "./item-picture";
import { problemText } from "./review-items";

interface ItemNotesProps {
  workspaceId: string;
  batchId: string;
  item: IntakeItem;
}

/** What helps to decide about a document: what went wrong, what it looks like and what it says. */
export function ItemNotes({ workspaceId, batchId, item }: ItemNotesProps) {
  const { t } = useTranslation();
  const { id, mime, suggestion, text, extraction } = item;
  const problem = problemText(item);
  // The picture's key joins the id and the mime type, so a change of either mounts it afresh
  // instead of carrying over state from the former one.
  return (
    <>
      {problem && (
        <Notice variant="warn" className="mt-4">
          {t(problem)}
        </Notice>
      )}
      {suggestion?.evidence && (
        <Disclosure className="mt-4" title={t("intake.evidence")}>
          <p className="soft whitespace-pre-wrap wrap-anywhere">{suggestion.evidence}</p>
        </Disclosure>
      )}
      <ItemPicture key={`${id} ${mime}`} workspaceId={workspaceId} batchId={batchId} item={item} />
      <Disclosure className="mt-4" title={t("intake.extracted")} defaultOpen>
        <p className="soft whitespace-pre-wrap wrap-anywhere">
          <LongText>{text || t("intake.noText")}</LongText>
        </p>
        {extraction === "partial" && <p className="small mt-2 text-warn">{t("intake.partial")}</p>}
      </Disclosure>
    </>
  );
}
