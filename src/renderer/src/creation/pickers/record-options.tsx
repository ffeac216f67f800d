/*
 * Shows the result of a record search as a listbox in a floating panel, with a status line above
 * and a way to retry or to load more below. It keeps no state: rows and progress come from the
 * search, the active index from the text field, and hovering and choosing are reported back. The
 * text field has the focus and the keys throughout, and finds the list and its options by ids
 * built on the shared base.
 */
import { Button } from "@renderer/kit/button";
import { cx } from "@renderer/kit/class-names";
import { Spinner } from "@renderer/kit/spinner";
import { Toolbar } from "@renderer/kit/toolbar";
import { ZolErrorMessage } from "@renderer/records/zol-error-message";
import { isPointerMovement } from "@renderer/util/pointer-movement";
import { recordContext, recordDays } from "@shared/records/record-context";
import { readableTripTitle } from "@shared/records/workspace-experience";
import type { ZolEntity } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { Check } from "lucide-react";
import { type RefObject, useEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { FloatingPanel } from "./floating-panel";
import { placeList } from "./placement";
import type { useRecordSearch } from "./use-record-search";

interface RecordOptionsProps {
  /** The base of the ids that the text field refers to. */
  id: string;
  label: string;
  /**
   * Undefined when the model has no entity of that key; the rows are listed all the same.
   */
  entity: ZolEntity | undefined;
  /** The text field's frame. */
  control: RefObject<HTMLElement | null>;
  /** As it was typed. */
  text: string;
  /**
   * Rows and progress together with the two actions: more reads the next page, retry the first one
   * anew.
   */
  search: ReturnType<typeof useRecordSearch>;
  /** The id of the chosen record. */
  value: string;
  /**
   * The row that keys or the pointer are on, or -1. It is independent of the chosen record.
   */
  activeIndex: number;
  onHover(index: number): void;
  onChoose(record: ZolRecord): void;
}

/** The records to choose from, under the text field that keeps the focus. */
export function RecordOptions({
  id,
  label,
  entity,
  control,
  text,
  search,
  value,
  activeIndex,
  onHover,
  onChoose,
}: RecordOptionsProps) {
  const { t, i18n } = useTranslation();
  const { rows, total, loading, error } = search;
  // In the order of the rows, so that an index finds both. Namesakes are judged by these readable
  // titles, as they are what the user sees.
  const titles = rows.map((record) => readableTripTitle(record, i18n.resolvedLanguage));
  // Adds the days only where titles collide: of two rows "Rome" and one "Oslo", both "Rome" rows
  // get theirs. Only loaded rows are compared, so a further page can add days to a row above.
  // Empty parts are dropped, and the dot stands only between two that exist.
  function contextOf(record: ZolRecord, index: number) {
    const hasNamesake = titles.some((title, at) => at !== index && title === titles[index]);
    const parts = [recordContext(record, entity), hasNamesake && recordDays(record, i18n.language)];
    return parts.filter(Boolean).join(" · ");
  }

  // The order matters. A failed search has no rows, so the error has to be asked for before the
  // empty cases, or a failure would read as if nothing matched.
  function status() {
    if (loading) return t("recordPicker.loading");
    if (error) return t("recordPicker.failed");
    if (rows.length > 0) return t("recordPicker.count", { shown: rows.length, total });
    return text ? t("recordPicker.empty", { query: text }) : t("recordPicker.noRecords");
  }

  // Preventing the default of mousedown keeps the focus in the text field. Otherwise pressing on a
  // row would blur the field, which closes the list before the click arrives. The footers exclude
  // each other: after an error there is only the retry, and "more" appears while the total exceeds
  // the rows shown.
  return (
    <FloatingPanel
      className="menu"
      control={control}
      place={placeList}
      onMouseDown={(event) => event.preventDefault()}
    >
      <p className="heading lineup flex-none" role="status">
        {loading && <Spinner tiny />}
        {status()}
      </p>
      <div
        id={`${id}-list`}
        role="listbox"
        aria-label={label}
        aria-busy={loading}
        tabIndex={-1}
        className="scroll min-h-0 flex-1"
      >
        {rows.map((record, index) => (
          <RecordOption
            key={record.reference.recordId}
            id={`${id}-option-${index}`}
            title={titles[index] ?? ""}
            context={contextOf(record, index)}
            chosen={record.reference.recordId === value}
            active={index === activeIndex}
            onHover={() => onHover(index)}
            onChoose={() => onChoose(record)}
          />
        ))}
      </div>
      {error && !loading && (
        <Toolbar className="flex-none p-2 pt-0">
          <ZolErrorMessage error={error} />
          <Button variant="bare" size="short" className="end" onClick={search.retry}>
            {t("recordPicker.retry")}
          </Button>
        </Toolbar>
      )}
      {!error && total > rows.length && (
        <>
          <hr className="flex-none" />
          <Toolbar className="flex-none pl-2">
            <span className="small quiet">{t("recordPicker.narrow")}</span>
            <Button variant="bare" size="short" className="end" disabled={loading} onClick={search.more}>
              {t("recordPicker.more")}
            </Button>
          </Toolbar>
        </>
      )}
    </FloatingPanel>
  );
}

interface RecordOptionProps {
  id: string;
  title: string;
  context: string;
  /**
   * Whether this is the record that the field holds; it gets the check mark and aria-selected.
   */
  chosen: boolean;
  /**
   * Whether Enter would choose this row; it gets the highlight.
   */
  active: boolean;
  onHover(): void;
  onChoose(): void;
}

function RecordOption({ id, title, context, chosen, active, onHover, onChoose }: RecordOptionProps) {
  const row = useRef<HTMLDivElement>(null);
  // Follows the keys through a list longer than its panel. "nearest" scrolls just as far as
  // needed, and not at all for a row in full view.
  useEffect(() => {
    if (active) row.current?.scrollIntoView({ block: "nearest" });
  }, [active]);
  // The mouse makes a row active only through movements that isPointerMovement accepts.
  // data-active is left out of the element when false, so a selector for the bare attribute
  // matches the active row alone.
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the text field has the keys
    // biome-ignore lint/a11y/useFocusableInteractive: and the focus
    <div
      ref={row}
      id={id}
      role="option"
      aria-selected={chosen}
      data-active={active || undefined}
      className={cx("row transition-none", active ? "bg-wash-hover" : "bg-transparent")}
      onClick={onChoose}
      onMouseMove={(event) => isPointerMovement(event) && onHover()}
    >
      <span className="name min-w-0 wrap-anywhere">
        {title}
        {context && <span className="small quiet block">{context}</span>}
      </span>
      {chosen && <Check className="icon check" />}
    </div>
  );
}
