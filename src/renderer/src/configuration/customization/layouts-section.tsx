/*
 * Lets the user pick a page type and change how its pages are laid out. The template shown is the
 * workspace's own if there is one, else the blueprint's, and the preview and both editors work
 * from that same value. Every change is written back as a complete template under one path. Widget
 * editing appears for travel workspaces, while the choice between document and collection is there
 * for any template.
 */
import type { Choice } from "@renderer/kit/choice";
import { Disclosure } from "@renderer/kit/disclosure";
import { Fields } from "@renderer/kit/fields";
import { SelectField } from "@renderer/kit/select-field";
import {
  ClientPageTemplateEditor,
  PersonPageTemplateEditor,
  TripPageTemplateEditor,
} from "@renderer/record-widgets/layouts/page-template-editors";
import type { PagePresentation } from "@shared/records/page-presentations";
import type { PageTemplate } from "@shared/records/workspace-blueprint";
import { useTranslation } from "react-i18next";
import type { CustomizationDraft } from "./customization-draft";
import { LayoutPreview } from "./layout-preview";

type PageLayout = NonNullable<PageTemplate["layout"]>;

interface LayoutsSectionProps {
  draft: CustomizationDraft;
  pageType: string;
  onPageType(pageType: string): void;
}

/** How the pages of records are laid out. */
export function LayoutsSection({ draft, pageType, onPageType }: LayoutsSectionProps) {
  const { t } = useTranslation();
  const { model, current, paused, own, write } = draft;
  // The const assertion keeps the type as a template literal; as a plain string the path would not
  // fit the keys that own and write accept.
  const path = `pageTemplates.${pageType}` as const;
  // An own template replaces the blueprint's one entirely, with no merging of fields. The result
  // is undefined when the page type has no template, for instance when the blueprint has none and
  // the type is "", and then a note is shown.
  const template = own(path) ?? current.pageTemplates[pageType];
  const isTravel = current.experience.kind === "travel";
  // The model's name for the entity comes first, and the label in the template serves where the
  // model has no such entity.
  const types = Object.entries(current.pageTemplates).map(([key, { label }]) => ({
    value: key,
    label: model.entities.find((entity) => entity.key === key)?.label ?? label,
  }));

  // Both writes start from the template on view: changing the widgets keeps the page formats, and
  // changing a format keeps the widgets. Outside travel workspaces the preview gets null as page
  // type, so a key such as "client" there does not bring up the built-in travel layout.
  return (
    <>
      <Fields disabled={paused}>
        <SelectField
          label={t("customization.pageType")}
          value={pageType}
          options={types}
          onChange={onPageType}
        />
      </Fields>
      {!template && <p className="quiet">{t("customization.noLayouts")}</p>}
      {template && (
        <>
          <LayoutPreview template={template} pageType={isTravel ? pageType : null} />
          {isTravel && (
            <WidgetsEditor
              pageType={pageType}
              presentation={template.presentation}
              disabled={paused}
              onChange={(presentation) => write(path, { ...template, presentation })}
            />
          )}
          <Disclosure title={t("customization.pageStructure")}>
            <PageFormats template={template} disabled={paused} onChange={(changed) => write(path, changed)} />
          </Disclosure>
        </>
      )}
    </>
  );
}

interface WidgetsEditorProps {
  pageType: string;
  presentation?: PagePresentation;
  disabled: boolean;
  onChange(presentation: PagePresentation): void;
}

/** The record types of a travel practice whose page is made of widgets have an editor for them. */
function WidgetsEditor({ pageType, presentation, ...rest }: WidgetsEditorProps) {
  // Each editor takes one presentation format. A presentation of another format, such as
  // "client-page/1" on a trip, is passed as undefined, not forced into the editor's type.
  switch (pageType) {
    case "trip":
      return (
        <TripPageTemplateEditor
          value={presentation?.format === "trip-page/1" ? presentation : undefined}
          {...rest}
        />
      );
    case "client":
      return (
        <ClientPageTemplateEditor
          value={presentation?.format === "client-page/1" ? presentation : undefined}
          {...rest}
        />
      );
    case "traveler":
      return (
        <PersonPageTemplateEditor
          value={presentation?.format === "person-page/1" ? presentation : undefined}
          {...rest}
        />
      );
    // Other record types get no widget editor, but the page structure below can still be changed.
    default:
      return null;
  }
}

interface PageFormatsProps {
  template: PageTemplate;
  disabled: boolean;
  onChange(template: PageTemplate): void;
}

/** Whether the record's page, and each page under it, is for writing or for the pages below. */
function PageFormats({ template, disabled, onChange }: PageFormatsProps) {
  const { t } = useTranslation();
  const formats: Choice<PageLayout>[] = [
    { value: "document", label: t("workspacePages.documentLayout") },
    { value: "collection", label: t("workspacePages.collectionLayout") },
  ];
  // A template or child without a layout reads as "document", since an undefined argument takes
  // the default. Showing it that way writes nothing until the user chooses.
  const format = (label: string, value: PageLayout = "document", choose: (layout: PageLayout) => void) => (
    <SelectField key={label} label={label} value={value} options={formats} onChange={choose} />
  );

  // Children are replaced by position in a copy: with three children, a change to the second gives
  // with(1, …) and leaves the first and third as they are. The template in hand may be the
  // blueprint's own object, so it must not be changed in place.
  const { children } = template;
  return (
    <Fields disabled={disabled} className="pt-2">
      {format(template.label, template.layout, (layout) => onChange({ ...template, layout }))}
      {children.map((child, index) =>
        format(child.label, child.layout, (layout) =>
          onChange({ ...template, children: children.with(index, { ...child, layout }) }),
        ),
      )}
    </Fields>
  );
}
