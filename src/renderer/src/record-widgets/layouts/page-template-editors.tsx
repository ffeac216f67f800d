/*
 * Edits the page layouts of trips, clients and people. The editors hold no state: each takes a
 * presentation as value and reports a whole new one through onChange, either a copy with one
 * property replaced or, on reset, the built-in one. Choosing, ordering and sizing widgets is left
 * to PageWidgetLayoutEditor, and TemplateGroup gives the common frame. The trip editor alone also
 * offers a choice of cover.
 */
import { LinkButton } from "@renderer/kit/button";
import type { Choice } from "@renderer/kit/choice";
import { Fields } from "@renderer/kit/fields";
import { Head } from "@renderer/kit/head";
import { SelectField } from "@renderer/kit/select-field";
import { clientWidgetLabel, personWidgetLabel, tripWidgetLabel } from "@renderer/records/widget-labels";
import {
  defaultClientPagePresentation,
  defaultPersonPagePresentation,
  defaultTripPagePresentation,
} from "@shared/records/page-layouts";
import {
  CLIENT_PAGE_WIDGETS,
  type ClientPagePresentation,
  type PagePresentation,
  PERSON_PAGE_WIDGETS,
  type PersonPagePresentation,
  TRIP_PAGE_WIDGETS,
  type TripPagePresentation,
} from "@shared/records/page-presentations";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { PageWidgetLayoutEditor } from "./page-widget-layout-editor";

/**
 * The type parameter ties value and onChange together, so an editor hands back the same kind of
 * layout that it takes.
 */
interface TemplateEditorProps<Presentation extends PagePresentation> {
  /** The built-in layout is shown where there is none. */
  value?: Presentation;
  disabled?: boolean;
  /**
   * Gets the complete presentation, not just the changed part. If value was left out, the first
   * edit starts from the built-in layout, and the caller receives that layout with the change in
   * it.
   */
  onChange(presentation: Presentation): void;
}

/** How the pages of trips are laid out. */
export function TripPageTemplateEditor({
  value = defaultTripPagePresentation(),
  disabled,
  onChange,
}: TemplateEditorProps<TripPagePresentation>) {
  const { t } = useTranslation();
  // Built on each render because the labels follow the current language. The value is what the
  // trip's Cover widget compares: it draws its picture for "landscape" and leaves it out for
  // "plain".
  const covers: Choice<TripPagePresentation["cover"]>[] = [
    { value: "landscape", label: t("tripPage.illustration") },
    { value: "plain", label: t("tripPage.plainCover") },
  ];
  return (
    <TemplateGroup
      title={t("tripPage.templateTitle")}
      hint={t("tripPage.templateHint")}
      disabled={disabled}
      onReset={() => onChange(defaultTripPagePresentation())}
    >
      <Fields>
        <SelectField
          label={t("tripPage.coverStyle")}
          value={value.cover}
          options={covers}
          onChange={(cover) => onChange({ ...value, cover })}
        />
      </Fields>
      <PageWidgetLayoutEditor
        widgets={value.widgets}
        defaults={defaultTripPagePresentation().widgets}
        kinds={TRIP_PAGE_WIDGETS}
        label={(kind) => tripWidgetLabel(kind, t)}
        onChange={(widgets) => onChange({ ...value, widgets })}
      />
    </TemplateGroup>
  );
}

/** How the pages of clients are laid out. */
export function ClientPageTemplateEditor({
  value = defaultClientPagePresentation(),
  disabled,
  onChange,
}: TemplateEditorProps<ClientPagePresentation>) {
  // The layout editor gets the built-in widgets as defaults beside the current ones. A kind that
  // was unticked is gone from value.widgets, so the width it returns with has to come from the
  // built-in list.
  const { t } = useTranslation();
  return (
    <TemplateGroup
      title={t("clientPage.templateTitle")}
      hint={t("clientPage.templateHint")}
      disabled={disabled}
      onReset={() => onChange(defaultClientPagePresentation())}
    >
      <PageWidgetLayoutEditor
        widgets={value.widgets}
        defaults={defaultClientPagePresentation().widgets}
        kinds={CLIENT_PAGE_WIDGETS}
        label={(kind) => clientWidgetLabel(kind, t)}
        onChange={(widgets) => onChange({ ...value, widgets })}
      />
    </TemplateGroup>
  );
}

/** How people are shown, with or without a page. */
export function PersonPageTemplateEditor({
  value = defaultPersonPagePresentation(),
  disabled,
  onChange,
}: TemplateEditorProps<PersonPagePresentation>) {
  // The reset hands over a full built-in layout rather than undefined, so the caller receives a
  // concrete presentation in every case.
  const { t } = useTranslation();
  return (
    <TemplateGroup
      title={t("personPage.templateTitle")}
      hint={t("personPage.templateHint")}
      disabled={disabled}
      onReset={() => onChange(defaultPersonPagePresentation())}
    >
      <PageWidgetLayoutEditor
        widgets={value.widgets}
        defaults={defaultPersonPagePresentation().widgets}
        kinds={PERSON_PAGE_WIDGETS}
        label={(kind) => personWidgetLabel(kind, t)}
        onChange={(widgets) => onChange({ ...value, widgets })}
      />
    </TemplateGroup>
  );
}

interface TemplateGroupProps {
  title: string;
  hint: string;
  disabled?: boolean;
  /**
   * Only reports the click. The group knows nothing of layouts, so each editor supplies its own
   * default here.
   */
  onReset(): void;
  children: ReactNode;
}

/**
 * The frame shared by the three editors. A disabled fieldset disables the native form controls
 * inside it, reset button included, which is why the editors don't pass disabled on to the fields
 * and the widget list. The title is both the visible heading and the accessible name of the group.
 */
function TemplateGroup({ title, hint, disabled, onReset, children }: TemplateGroupProps) {
  const { t } = useTranslation();
  return (
    <fieldset className="grid gap-3" aria-label={title} disabled={disabled}>
      <Head of="group" className="mb-0" title={title} line={hint} />
      {children}
      <LinkButton className="justify-self-start" onClick={onReset}>
        {t("tripPage.resetLayout")}
      </LinkButton>
    </fieldset>
  );
}
