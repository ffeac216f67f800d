/*
 * Lets the user search the records of one entity by typing, and holds the id of the chosen one for
 * a form. While the list is open the input shows the search text; closed, it shows the title that
 * belongs to the value. Typing feeds the search hook, whose rows go to the option list, while the
 * focus stays in the input and an index marks the active row. Choosing by key or click reports the
 * id, then closes the list and returns to the field. The title comes from a separate read of the
 * chosen record, bridged by records already at hand.
 */
import { cx } from "@renderer/kit/class-names";
import type { ControlProps } from "@renderer/kit/field";
import { IconButton } from "@renderer/kit/icon-button";
import { isImeComposing } from "@renderer/kit/ime-composing";
import { useEscape } from "@renderer/kit/use-escape";
import { useZolRead } from "@renderer/records/use-zol-read";
import { ZolErrorMessage } from "@renderer/records/zol-error-message";
import { tellInput } from "@renderer/util/open-forms";
import { useUnchosenSearch } from "@renderer/util/use-unchosen-search";
import { readableTripTitle } from "@shared/records/workspace-experience";
import type { ZolField, ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { ChevronDown, X } from "lucide-react";
import { type KeyboardEvent, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { RecordOptions } from "./record-options";
import { useRecordSearch } from "./use-record-search";

/**
 * Limits only what the user types. A longer title that is set as the value is still shown whole.
 */
const MAX_SEARCH_LENGTH = 200;

/** What a record is chosen for: a field of the model, or one like it. */
type PickerField = Pick<ZolField, "label" | "entity" | "required">;

/** Takes its id and hints from a `Labelled`. */
export interface RecordPickerProps extends Partial<ControlProps> {
  /**
   * Also the base of the ids of the list, its options and the key hint, so it has to be unique in
   * the page.
   */
  id: string;
  /**
   * The workspace that queries and reads go through. The model's own workspaceId is a separate
   * value, which goes into the reference of a record.
   */
  workspaceId: string;
  model: ZolModel;
  field: PickerField;
  /** The id of the chosen record; empty without one. */
  value: string;
  /** Without a title when the choice was cleared. */
  onChange(recordId: string, title?: string): void;
  /** Tells the title of the value, also of one that was chosen before. */
  onResolvedTitle?(recordId: string, title: string): void;
}

interface RecordComboboxProps extends RecordPickerProps {
  /** A record that the caller already knows. */
  selectedRecord?: ZolRecord;
  /**
   * Hears of typing only. Closing the list or choosing a record empties the text without a call.
   */
  onSearchChange?(text: string): void;
}

/** Names what a picker searches. With another, it starts over. */
export function pickerScope({ workspaceId, model, field }: RecordPickerProps): string {
  // An array in JSON keeps the parts apart, where plain joining would make "a" with "bc" equal to
  // "ab" with "c".
  return JSON.stringify([workspaceId, model.authorityId, model.workspaceId, model.modelDigest, field.entity]);
}

/** A text field that searches the records of an entity, and holds the chosen one. */
export function RecordCombobox(props: RecordComboboxProps) {
  // A new key mounts a new component, so neither the search text nor the picked record of one
  // scope survives into another.
  return <ScopedRecordCombobox key={pickerScope(props)} {...props} />;
}

function ScopedRecordCombobox({
  id,
  workspaceId,
  model,
  field,
  value,
  onChange,
  onResolvedTitle,
  selectedRecord,
  onSearchChange,
  "aria-describedby": hint,
  "aria-invalid": invalid,
}: RecordComboboxProps) {
  const { t, i18n } = useTranslation();
  const { label, entity = "", required } = field;
  // The list is placed by this whole frame, including its button, and not by the input alone.
  const frame = useRef<HTMLDivElement>(null);
  const input = useRef<HTMLInputElement>(null);
  const [open, setOpen] = useState(false);
  const [text, setText] = useState("");
  // -1 while no row is active. rows[-1] is undefined, so Enter then chooses nothing and no active
  // descendant is named.
  const [activeIndex, setActiveIndex] = useState(-1);
  // The record chosen last, kept so that its title can be shown before the read of the new value
  // has answered.
  const [picked, setPicked] = useState(selectedRecord);
  const { isUnchosen, noteSearch, ...asking } = useUnchosenSearch();

  const search = useRecordSearch({ workspaceId, modelDigest: model.modelDigest, entity, text, open });
  const { rows } = search;
  const { record, error } = useChosenRecord(workspaceId, model, entity, value);
  // The record that was read comes first. The two known ones count only if their id equals the
  // value, so a value changed by the caller never appears under the title of an earlier choice.
  const chosen = record ?? [selectedRecord, picked].find((each) => each?.reference.recordId === value);
  const title = chosen && readableTripTitle(chosen, i18n.resolvedLanguage);
  // An effect event, so that a caller passing a new function with each render isn't told the same
  // title again.
  const tellTitle = useEffectEvent(() => {
    if (value && title) onResolvedTitle?.(value, title);
  });
  useEffect(() => tellTitle(), [value, title]);

  // A custom message makes the input invalid, and the browser then holds the form back; the empty
  // text lifts that. An unchosen search counts even where the field is optional.
  useEffect(() => {
    const isMissing = isUnchosen || (required === true && !value);
    input.current?.setCustomValidity(isMissing ? t("recordPicker.required", { field: label }) : "");
  }, [isUnchosen, required, value, label, t]);

  // Empty without a value. With one whose title isn't known yet, or can't be read, a general text
  // shows that something is chosen.
  const closedText = value && (title ?? t("recordPicker.selected"));
  useLayoutEffect(() => {
    // The next letter begins a search instead of continuing the title.
    if (!open && document.activeElement === input.current) input.current?.select();
  }, [open, closedText]);

  // Drops the search but not the value, so the input shows the chosen title again.
  function close() {
    setOpen(false);
    setText("");
    setActiveIndex(-1);
  }

  // Unlike close() alone, which serves Tab, this also withdraws the noted search: after Escape or
  // a choice, no typed text is left waiting for a record.
  function closeToField() {
    noteSearch("");
    close();
    input.current?.focus();
  }
  useEscape(closeToField, open);

  // Without a record, this clears the choice: the caller gets an empty id and no title.
  function choose(chosen: ZolRecord | undefined) {
    setPicked(chosen);
    if (chosen) onChange(chosen.reference.recordId, chosen.title);
    else onChange("");
    tellInput(input.current);
    closeToField();
  }

  // The active index belonged to the rows of the former text, so it is reset; otherwise Enter
  // could choose whatever record comes to stand at that position.
  function type(typed: string) {
    onSearchChange?.(typed);
    noteSearch(typed);
    setText(typed);
    setActiveIndex(-1);
    setOpen(true);
  }

  function step(by: 1 | -1) {
    const last = rows.length - 1;
    setOpen(true);
    // With 20 of 45 rows loaded and index 19 active, ArrowDown reads the next page and stays;
    // pressed again after the reply, it goes on to index 20. Wrapping here would hide that there
    // are more.
    if (by === 1 && last >= 0 && activeIndex === last && search.total > rows.length) return search.more();
    // A closed list has no rows, so the first arrow key only opens it. Later steps wrap: with 45
    // rows, 44 + 1 + 45 leaves 0, and 0 - 1 + 45 leaves 44. Adding the length keeps the remainder
    // from being negative.
    if (last < 0) setActiveIndex(-1);
    else if (activeIndex < 0) setActiveIndex(by === 1 ? 0 : last);
    else setActiveIndex((activeIndex + by + rows.length) % rows.length);
  }

  function onKeyDown(event: KeyboardEvent) {
    // While an input method is composing, Enter and the arrows belong to it and must not choose or
    // move.
    if (isImeComposing(event)) return;
    const active = rows[activeIndex];
    // Returns before the default is prevented, so Tab still moves the focus on.
    if (event.key === "Tab") return close();
    if (event.key === "ArrowDown") step(1);
    else if (event.key === "ArrowUp") step(-1);
    else if (event.key === "PageDown" && open) search.more();
    else if (event.key !== "Enter") return;
    else if (active) choose(active);
    else setOpen(true);
    // Reached only by keys handled above. It keeps the arrows from moving the caret and Enter from
    // submitting the surrounding form; other keys have returned and type as usual.
    event.preventDefault();
  }

  return (
    <div>
      <div ref={frame} className="field">
        <input
          ref={input}
          id={id}
          role="combobox"
          aria-label={label}
          aria-required={required === true}
          aria-expanded={open}
          aria-controls={open ? `${id}-list` : undefined}
          aria-autocomplete="list"
          aria-activedescendant={rows[activeIndex] && `${id}-option-${activeIndex}`}
          aria-describedby={cx(`${id}-keys`, hint)}
          aria-invalid={invalid}
          autoComplete="off"
          spellCheck={false}
          maxLength={MAX_SEARCH_LENGTH}
          placeholder={t("recordPicker.search", { field: label })}
          className="cut"
          value={open ? text : closedText}
          onClick={() => setOpen(true)}
          // The browser leads back here when the form can't be saved, and the next letter begins a search.
          onFocus={({ target }) => target.select()}
          onChange={({ target }) => type(target.value)}
          onKeyDown={onKeyDown}
          onInvalid={asking.onInvalid}
          onBlur={({ target }) => {
            // While another window has the focus, the field is still the active element of this one.
            if (document.activeElement === target) return;
            asking.onBlur();
            close();
          }}
        />
        {value ? (
          <IconButton
            icon={X}
            size="short"
            label={t("recordPicker.clear", { field: label })}
            onClick={() => choose(undefined)}
          />
        ) : (
          <ChevronDown className="icon tiny pointer-events-none" />
        )}
      </div>
      <span id={`${id}-keys`} hidden>
        {t("recordPicker.keys")}
      </span>
      {open && (
        <RecordOptions
          id={id}
          label={label}
          entity={model.entities.find(({ key }) => key === entity)}
          control={frame}
          text={text}
          search={search}
          value={value}
          activeIndex={activeIndex}
          onHover={setActiveIndex}
          onChoose={choose}
        />
      )}
      {value && error && <ZolErrorMessage error={error} />}
    </div>
  );
}

function useChosenRecord(workspaceId: string, model: ZolModel, entity: string, value: string) {
  const { modelDigest, authorityId, workspaceId: home } = model;
  // Names all that the reference below depends on, so another value or model is another read.
  const key = JSON.stringify(["picker-record", modelDigest, authorityId, home, entity, value]);
  const read = useZolRead(workspaceId, key, async () => {
    // A hook can't be skipped, so an empty value is answered here without asking the host.
    if (!value) return { ok: true, value: null };
    return oruDesktop.zol.record(workspaceId, {
      authority: "zol",
      authorityId,
      workspaceId: home,
      entity,
      recordId: value,
    });
  });
  return { record: read.value?.record, error: read.error };
}
