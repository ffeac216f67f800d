/*
 * Draws a row for each item of the batch, with its name, category, destination and a status badge,
 * and hands an opened item to the parent, which holds the selection. The table keeps no state of
 * its own. The badge takes both its words and its look from one text key, so the two change
 * together.
 */
import { Badge, type BadgeProps } from "@renderer/kit/badge";
import { Table, TableRow } from "@renderer/kit/table";
import type { TextKey } from "@shared/i18n/translate";
import type { IntakeBatch, IntakeItem } from "@shared/intake/intake-batch";
import { Check, CircleAlert } from "lucide-react";
import { useTranslation } from "react-i18next";
import { fileCategoryLabel } from "../file-category-label";
import { destinationTitle, statusText } from "./review-items";

interface BatchTableProps {
  batch: IntakeBatch;
  /** What the user's own pages are called. */
  privateLabel: string;
  /**
   * Undefined matches no item, so no row is marked as current.
   */
  currentId: string | undefined;
  onOpen(item: IntakeItem): void;
}

/** The documents of an import, and how each one stands. */
export function BatchTable({ batch, privateLabel, currentId, onOpen }: BatchTableProps) {
  const { t } = useTranslation();
  return (
    <Table label={t("intake.files")} className="mx-0 [&_tbody_th]:min-w-24">
      <thead>
        <tr>
          <th>{t("intake.file")}</th>
          <th>{t("intake.type")}</th>
          <th>{t("intake.destination")}</th>
          <th>{t("intake.status")}</th>
        </tr>
      </thead>
      <tbody>
        {batch.items.map((item) => (
          <TableRow
            key={item.id}
            name={item.name.trim() || item.originalName}
            line={item.optional && t("intake.attachment")}
            current={item.id === currentId}
            onOpen={() => onOpen(item)}
          >
            <td className="soft break-keep">{fileCategoryLabel(item.category, t)}</td>
            <td className={item.destination ? "soft" : "quiet"}>
              <span
                className="line-clamp-2"
                data-tooltip={item.destination && destinationTitle(item.destination)}
              >
                {item.destination ? destinationTitle(item.destination) : t("intake.choose")}
              </span>
              {item.destination?.kind === "private" && <span className="small">{privateLabel}</span>}
            </td>
            <td className="day">
              <Status item={item} />
            </td>
          </TableRow>
        ))}
      </tbody>
    </Table>
  );
}

/**
 * Keyed by the text that statusText returns. A text without an entry gives no variant, which
 * leaves the look to Badge.
 */
const LOOKS: Partial<Record<TextKey, BadgeProps["variant"]>> = {
  "intake.saved": "good",
  "intake.ready": "good",
  "intake.extracting": "tone",
  "intake.saving": "tone",
  "intake.failed": "bad",
  "intake.attention": "warn",
};

/**
 * The icons go by the item's fields and not by the text: a saved item gets the check, and one with
 * neither a destination nor the skip mark gets the alert. An item that is skipped without a
 * destination gets no alert, as nobody has to choose one for it.
 */
function Status({ item }: { item: IntakeItem }) {
  const { t } = useTranslation();
  const text = statusText(item);
  return (
    <Badge variant={LOOKS[text]}>
      {item.status === "saved" && <Check className="icon tiny" />}
      {!item.destination && !item.skipped && <CircleAlert className="icon tiny" />}
      {t(text)}
    </Badge>
  );
}
