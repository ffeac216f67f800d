/*
 * Draws a small sketch of a record page, with one labelled box per widget at the widget's span.
 * The layout is the template's own presentation or else the built-in one for the page type, and
 * its format decides which label function names the widgets. It reads the template and changes
 * nothing.
 */
import { Widget, Widgets } from "@renderer/kit/widgets";
import { clientWidgetLabel, personWidgetLabel, tripWidgetLabel } from "@renderer/records/widget-labels";
import type { Translate } from "@shared/i18n/translate";
import {
  defaultClientPagePresentation,
  defaultPersonPagePresentation,
  defaultTripPagePresentation,
} from "@shared/records/page-layouts";
import type { PagePresentation } from "@shared/records/page-presentations";
import type { PageTemplate } from "@shared/records/workspace-blueprint";
import { useTranslation } from "react-i18next";

/**
 * Holds functions, so a default layout is built when a template needs it. The key type admits null
 * so that a page type without a built-in layout can be looked up directly and yields undefined.
 */
const BUILT_IN = new Map<string | null, () => PagePresentation>([
  ["trip", defaultTripPagePresentation],
  ["client", defaultClientPagePresentation],
  ["traveler", defaultPersonPagePresentation],
]);

/**
 * Each format has its own set of widget kinds, so the switch narrows the type before a label
 * function is called. The spread keeps kind and span, which the preview needs for the key and the
 * width.
 */
function labelledWidgets(layout: PagePresentation, t: Translate) {
  switch (layout.format) {
    case "trip-page/1":
      return layout.widgets.map((widget) => ({ ...widget, label: tripWidgetLabel(widget.kind, t) }));
    case "client-page/1":
      return layout.widgets.map((widget) => ({ ...widget, label: clientWidgetLabel(widget.kind, t) }));
    case "person-page/1":
      return layout.widgets.map((widget) => ({ ...widget, label: personWidgetLabel(widget.kind, t) }));
  }
}

interface LayoutPreviewProps {
  template: PageTemplate;
  /** The record type, where it has a built-in layout. */
  pageType: string | null;
}

/** Where the sections of a record's page stand. */
export function LayoutPreview({ template, pageType }: LayoutPreviewProps) {
  const { t } = useTranslation();
  // A presentation in the template wins over the built-in layout. With neither, or with a
  // presentation that has no widgets, the whole section is left out, heading included.
  const layout = template.presentation ?? BUILT_IN.get(pageType)?.();
  if (!layout || layout.widgets.length === 0) return null;
  return (
    <section aria-label={t("customization.preview")} className="grid gap-2">
      <h3 className="strong">{t("customization.preview")}</h3>
      <Widgets className="gap-2">
        {labelledWidgets(layout, t).map(({ kind, span, label }) => (
          <Widget key={kind} span={span} className="small rounded-control bg-wash px-3 py-2">
            {label}
          </Widget>
        ))}
      </Widgets>
      <p className="small quiet">{t("customization.previewHint")}</p>
    </section>
  );
}
