/*
 * Turns a workspace's model into the entries of the sidebar and decides which of them is current.
 * The fixed sections frame the model's collections, and each collection is mapped to a section
 * that also determines its icon. The functions keep no state: the caller passes in the model, the
 * translator and the place.
 */
import { collectionNavigationKeys } from "@renderer/content/collection-navigation";
import { familySectionLabel } from "@renderer/content/family-sections";
import type { ContentSection } from "@renderer/navigation/navigation-target";
import type { Translate } from "@shared/i18n/translate";
import { collectionEntity, workspaceExperience } from "@shared/records/workspace-experience";
import type { ZolModel } from "@shared/records/zol-model";
import {
  ArrowUpRight,
  Building2,
  Calendar,
  Check,
  Database,
  FileText,
  FolderOpen,
  HeartPulse,
  House,
  Image,
  type LucideIcon,
  MessageCircle,
  ShoppingBasket,
  Users,
  Wallet,
} from "lucide-react";

export interface NavigationEntry {
  section: ContentSection;
  entityKey?: string;
  label: string;
}

/** Where the hub stands, also while another view covers it. */
export interface HubPlace {
  inHub: boolean;
  section: ContentSection;
  /** Of the collection or the record shown. */
  entityKey: string | undefined;
}

const SECTION_ICONS: Partial<Record<ContentSection, LucideIcon>> = {
  home: House,
  clients: Users,
  trips: ArrowUpRight,
  collection: Database,
  work: Check,
  files: FolderOpen,
  "family-messages": MessageCircle,
  "family-money": Wallet,
  "family-investments": Database,
  "family-people": Users,
  "family-health": HeartPulse,
  "family-week": Calendar,
  "family-groceries": ShoppingBasket,
  "family-properties": Building2,
  "family-media": Image,
};

/**
 * A section without an icon of its own, such as pages, gets the text file.
 */
export function sectionIcon(section: ContentSection): LucideIcon {
  return SECTION_ICONS[section] ?? FileText;
}

/**
 * Without a model the list is home, work, pages and files; collections go between home and work
 * once there is one.
 */
export function navigationEntries(model: ZolModel | null, t: Translate): NavigationEntry[] {
  return [
    { section: "home", label: t("workspaceHub.home") },
    ...(model ? collectionEntries(model) : []),
    { section: "work", label: t("workspaceHub.work") },
    { section: "pages", label: t("workspaceHub.pages") },
    { section: "files", label: t("workspaceHub.files") },
  ];
}

export function collectionEntries(model: ZolModel): NavigationEntry[] {
  const experience = workspaceExperience(model);
  // In a travel workspace whose client key is "guests" and trip key is "tours", "guests" gives
  // clients, "tours" gives trips and "hotels" gives collection. The kind is checked first because
  // client and trip are read only for the travel kind.
  function sectionOf(key: string): ContentSection {
    if (experience.kind !== "travel") return "collection";
    if (key === experience.client.key) return "clients";
    return key === experience.trip.key ? "trips" : "collection";
  }
  // A key that has no entity in the model yields an empty array, which flatMap drops, so no entry
  // appears for it.
  return collectionNavigationKeys(model)
    .flatMap((key) => collectionEntity(model, key) ?? [])
    .map(({ key, plural }) => ({ section: sectionOf(key), entityKey: key, label: plural }));
}

export function familyEntry(section: ContentSection, t: Translate): NavigationEntry {
  return { section, label: familySectionLabel(section, t) };
}

/** A record's page belongs to the entry of its collection. */
export function isCurrentEntry({ section, entityKey }: NavigationEntry, place: HubPlace): boolean {
  if (!place.inHub) return false;
  // Without the check for undefined, a place without an entity would match every entry that has
  // none, such as home.
  const sameEntity = entityKey !== undefined && entityKey === place.entityKey;
  if (place.section === "record") return sameEntity;
  // All plain collections share one section, so they need the entity key as well. Other sections
  // are told apart by name alone.
  return place.section === section && (section !== "collection" || sameEntity);
}
