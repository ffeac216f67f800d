import {
  TRAVEL_SECTIONS,
  TRAVEL_TEMPLATES,
  type TravelTemplate,
  travelLabel,
  travelParentRole,
  travelRole,
  travelRoot,
} from "@shared/content/travel-templates";
import type { ContentPage } from "@shared/content/types";
import type { Translate } from "@shared/i18n/translate";

/** With business records, these come from the records. */
const RECORD_TEMPLATES: readonly TravelTemplate[] = ["client", "trip", "person"];
/** They are named by what they are, unless the user says otherwise. */
const NAMED_TEMPLATES: readonly TravelTemplate[] = ["workspace", "person", ...TRAVEL_SECTIONS];

const isSection = (template: TravelTemplate) => travelParentRole(template) === "trip";

/** The pages that a template's page can lie under. */
export function parentsFor(pages: ContentPage[], template: TravelTemplate): ContentPage[] {
  const live = pages.filter(({ trashRootId }) => !trashRootId);
  const role = travelParentRole(template);
  return live.filter((page) => role && travelRole(page) === role && travelRoot(live, page.id) !== null);
}

/** The clients that a trip under this page can be for. */
export function clientsFor(pages: ContentPage[], parentId: string): ContentPage[] {
  const live = pages.filter(({ trashRootId }) => !trashRootId);
  const root = travelRoot(live, parentId);
  return live.filter((page) => root && travelRole(page) === "client" && travelRoot(live, page.id) === root);
}

/** A workspace has one travel page at most, and everything else needs a page to lie under. */
export function offeredTemplates(pages: ContentPage[], localOnly: boolean): TravelTemplate[] {
  const hasTravel = pages.some((page) => !page.trashRootId && travelRole(page) === "workspace");
  return TRAVEL_TEMPLATES.filter((template) => {
    if (!localOnly && RECORD_TEMPLATES.includes(template)) return false;
    return template === "workspace" ? !hasTravel : parentsFor(pages, template).length > 0;
  });
}

export interface TemplateChoice {
  template: TravelTemplate;
  /** Empty on the top level. */
  parentId: string;
  /** Empty for none. */
  clientId: string;
}

export function choiceOf(pages: ContentPage[], template: TravelTemplate, shownId: string): TemplateChoice {
  const parents = parentsFor(pages, template);
  const parent = parents.find(({ id }) => id === shownId) ?? parents[0];
  return { template, parentId: parent?.id ?? "", clientId: "" };
}

/** What fits the page on screen comes first. */
export function firstChoice(pages: ContentPage[], offered: TravelTemplate[], shownId: string) {
  const shown = pages.find(({ id }) => id === shownId);
  const role = shown ? travelRole(shown) : null;
  const fitting = offered.find((template) => travelParentRole(template) === role);
  return choiceOf(pages, fitting ?? offered[0] ?? "workspace", shownId);
}

/** A trip has each of its planning pages once, also when it lies in the trash. */
export const sectionExists = (pages: ContentPage[], { template, parentId }: TemplateChoice): boolean =>
  isSection(template) && pages.some((page) => page.parentId === parentId && travelRole(page) === template);

export const defaultName = (template: TravelTemplate, t: Translate): string =>
  NAMED_TEMPLATES.includes(template) ? travelLabel(template, t) : "";

/** Whether the template can be used beside business records. */
export const isAllowed = (template: TravelTemplate, localOnly: boolean): boolean =>
  localOnly || !RECORD_TEMPLATES.includes(template);
