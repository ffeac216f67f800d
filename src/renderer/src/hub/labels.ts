/*
 * Turns a section into its translated label, from a fixed table or else from the family sections.
 */
import { familySectionLabel } from "@renderer/content/family-sections";
import type { ContentSection } from "@renderer/navigation/navigation-target";
import type { TextKey, Translate } from "@shared/i18n/translate";

const SECTION_LABELS: Partial<Record<ContentSection, TextKey>> = {
  collection: "changes.records",
  home: "workspaceHub.home",
  clients: "workspaceHub.clients",
  trips: "workspaceHub.trips",
  work: "workspaceHub.work",
  pages: "workspaceHub.pages",
  files: "workspaceHub.files",
  explorer: "workspaceHub.explorer",
  library: "travelLibrary.title",
  settings: "workspaceHub.settings",
  record: "workspaceHub.record",
};

export function sectionLabel(section: ContentSection, t: Translate): string {
  // The table is partial, so a new section needs an entry here unless familySectionLabel knows it.
  const key = SECTION_LABELS[section];
  return key ? t(key) : familySectionLabel(section, t);
}
