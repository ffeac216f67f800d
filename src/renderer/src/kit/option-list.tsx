import { isPointerMovement } from "@renderer/util/pointer-movement";
import { type ComponentProps, type ReactNode, useEffect, useId, useRef } from "react";
import { cx } from "./class-names";
import "./option-list.css";

// A list that a text field drives. The focus stays in the field, which names the highlighted row.

/** What all rows of one list share. */
export interface OptionListState {
  listId: string;
  activeIndex: number;
  onHover(index: number): void;
}

const optionId = (listId: string, index: number) => `${listId}-${index}`;

/** For the text field that drives the list. */
export function drivingFieldProps({ listId, activeIndex }: OptionListState, rowCount: number) {
  return {
    role: "combobox",
    "aria-expanded": rowCount > 0,
    "aria-autocomplete": "list",
    "aria-controls": rowCount > 0 ? listId : undefined,
    "aria-activedescendant": rowCount > 0 ? optionId(listId, activeIndex) : undefined,
  } as const;
}

interface OptionListProps extends ComponentProps<"div"> {
  list: OptionListState;
  label: string;
}

export function OptionList({ list, label, className, ...rest }: OptionListProps) {
  return (
    <div
      id={list.listId}
      role="listbox"
      aria-label={label}
      tabIndex={-1}
      className={cx("option-list scroll", className)}
      onMouseDown={(event) => event.preventDefault()}
      {...rest}
    />
  );
}

export function OptionGroup({ heading, children }: { heading: string; children: ReactNode }) {
  const headingId = useId();
  return (
    // biome-ignore lint/a11y/useSemanticElements: a listbox's group is no fieldset
    <div role="group" aria-labelledby={headingId}>
      <div id={headingId} className="option-heading small quiet">
        {heading}
      </div>
      {children}
    </div>
  );
}

export interface OptionRowProps {
  list: OptionListState;
  index: number;
  onSelect(): void;
  /** The choice in force, which the row marks with a tick. */
  current?: boolean;
  disabled?: boolean;
  className?: string;
  children: ReactNode;
}

export function OptionRow({ list, index, onSelect, current, disabled, className, children }: OptionRowProps) {
  const row = useRef<HTMLButtonElement>(null);
  const { activeIndex } = list;

  useEffect(() => {
    if (index === activeIndex) row.current?.scrollIntoView({ block: "nearest" });
  }, [index, activeIndex]);

  return (
    <button
      ref={row}
      type="button"
      role="option"
      id={optionId(list.listId, index)}
      aria-selected={index === activeIndex}
      aria-current={current}
      disabled={disabled}
      tabIndex={-1}
      className={cx("row", className)}
      onClick={() => onSelect()}
      onMouseMove={(event) => isPointerMovement(event) && list.onHover(index)}
    >
      {children}
    </button>
  );
}

/** Arrow keys stop at the ends, and Enter or Tab chooses. False for every other key. */
export function handleListKey(
  key: string,
  list: OptionListState,
  rowCount: number,
  choose: () => void,
): boolean {
  if (key === "ArrowDown") list.onHover(Math.max(0, Math.min(list.activeIndex + 1, rowCount - 1)));
  else if (key === "ArrowUp") list.onHover(Math.max(0, list.activeIndex - 1));
  else if (key === "Enter" || key === "Tab") choose();
  else return false;
  return true;
}
