/*
 * Edits one ordered list of widgets and their widths. The order of the array is the order on the
 * page, and being in the array is what makes a widget chosen; there is no separate flag. The array
 * isn't changed in place: each tick, width or move builds a new one for onChange, and the result
 * shows once the caller passes it back.
 */
import { Checkbox } from "@renderer/kit/checkbox";
import type { Choice } from "@renderer/kit/choice";
import { MoveButtons } from "@renderer/kit/move-buttons";
import { Select } from "@renderer/kit/select";
import { useTranslation } from "react-i18next";

/**
 * A kind should stand in a list once, since it is the key of its row and decides whether the
 * widget is still on offer below.
 */
interface PlacedWidget<Kind extends string> {
  kind: Kind;
  span: "full" | "main" | "aside";
}

interface PageWidgetLayoutEditorProps<Kind extends string> {
  /** The chosen ones, as they stand on the page. */
  widgets: PlacedWidget<Kind>[];
  /** Every kind, with the width that it begins with. */
  defaults: PlacedWidget<Kind>[];
  /**
   * Their order is that of the unticked rows. Each kind needs an entry in defaults, because
   * ticking it appends the matching entry from there, and without a match nothing is added.
   */
  kinds: readonly Kind[];
  label(kind: Kind): string;
  disabled?: boolean;
  onChange(widgets: PlacedWidget<Kind>[]): void;
}

/** Which widgets a page has, in which order and how wide. The chosen ones come first. */
export function PageWidgetLayoutEditor<Kind extends string>(props: PageWidgetLayoutEditorProps<Kind>) {
  const { t } = useTranslation();
  const { widgets, defaults, kinds, label, disabled, onChange } = props;
  const spans: Choice<PlacedWidget<Kind>["span"]>[] = [
    { value: "full", label: t("tripPage.fullWidth") },
    { value: "main", label: t("tripPage.mainWidth") },
    { value: "aside", label: t("tripPage.asideWidth") },
  ];

  // Takes the widget out first and puts it back at index + delta of the shortened list. With A, B,
  // C, index 0 and delta 1, removal leaves B, C and insertion at 1 gives B, A, C. The target must
  // not fall below zero, as toSpliced would count it from the end.
  function move(index: number, delta: number) {
    // An index past the end yields undefined, and then no change is reported.
    const [moved] = widgets.slice(index, index + 1);
    if (moved) onChange(widgets.toSpliced(index, 1).toSpliced(index + delta, 0, moved));
  }

  return (
    <fieldset disabled={disabled}>
      <ul className="grid gap-1">
        {widgets.map((widget, index) => {
          const name = label(widget.kind);
          return (
            <li key={widget.kind} className="lineup">
              <Checkbox
                className="fill"
                checked
                label={name}
                onChange={() => onChange(widgets.toSpliced(index, 1))}
              />
              <Select
                short
                className="w-32 flex-none"
                aria-label={t("tripPage.widgetWidth", { name })}
                value={widget.span}
                options={spans}
                onChange={(span) => onChange(widgets.with(index, { ...widget, span }))}
              />
              <MoveButtons
                labels={[t("tripPage.moveUp", { name }), t("tripPage.moveDown", { name })]}
                index={index}
                count={widgets.length}
                onMove={(delta) => move(index, delta)}
              />
            </li>
          );
        })}
        {kinds
          .filter((kind) => !widgets.some((widget) => widget.kind === kind))
          .map((kind) => (
            <li key={kind} className="lineup min-h-8">
              <Checkbox
                checked={false}
                label={label(kind)}
                onChange={() => onChange([...widgets, ...defaults.filter((each) => each.kind === kind)])}
              />
            </li>
          ))}
      </ul>
    </fieldset>
  );
}
