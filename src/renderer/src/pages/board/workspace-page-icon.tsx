/*
 * Chooses the icon of a page and renders it. The choice goes from the specific to the general: the
 * bound record, then the travel role, then the template flag, then whether the page has children.
 * pageIcon gives the bare component for callers that render it themselves, and WorkspacePageIcon
 * wraps it with the icon class.
 */
import { cx } from "@renderer/kit/class-names";
import { type TravelRole, travelRole } from "@shared/content/travel-templates";
import type { ContentPage } from "@shared/content/types";
import {
  Backpack,
  BookOpen,
  BriefcaseBusiness,
  Building2,
  CalendarDays,
  CircleUser,
  ClipboardList,
  Compass,
  FileText,
  Folder,
  FolderOpen,
  Globe,
  Handshake,
  LayoutTemplate,
  type LucideIcon,
  MapPin,
  NotebookPen,
  Paperclip,
  Plane,
  Route,
  Tickets,
  Users,
  Wallet,
} from "lucide-react";

/**
 * A Map, since the entity is any string: an unknown one yields undefined and the choice moves on.
 */
const RECORD_ICONS = new Map<string, LucideIcon>([
  ["client", CircleUser],
  ["trip", Plane],
  ["trip_day", CalendarDays],
  ["trip_item", Tickets],
  ["supplier", Handshake],
  ["place", MapPin],
  ["file", Paperclip],
  ["book", BookOpen],
]);

/**
 * The Record type makes a role without an icon a compile error.
 */
const TRAVEL_ICONS: Record<TravelRole, LucideIcon> = {
  workspace: Compass,
  trips: BriefcaseBusiness,
  trip: Plane,
  clients: Users,
  client: CircleUser,
  person: CircleUser,
  people: Users,
  knowledge: BookOpen,
  destinations: Globe,
  destination: MapPin,
  suppliers: Building2,
  supplier: Handshake,
  playbooks: LayoutTemplate,
  brief: ClipboardList,
  itinerary: Route,
  "booking-files": Tickets,
  budget: Wallet,
  decisions: NotebookPen,
  "travel-pack": Backpack,
};

interface PageIconProps {
  page: ContentPage;
  hasChildren?: boolean;
  expanded?: boolean;
  className?: string;
}

/** By what the page was made for, never by its title. */
export function pageIcon({ page, hasChildren, expanded }: PageIconProps): LucideIcon {
  const role = travelRole(page);
  // The record wins over the role: a page bound to a "place" gets MapPin even if its role is
  // "destinations", which alone would give Globe.
  const own = RECORD_ICONS.get(page.recordBinding?.entity ?? "") ?? (role && TRAVEL_ICONS[role]);
  if (own) return own;
  if (page.isTemplate) return LayoutTemplate;
  if (hasChildren) return expanded ? FolderOpen : Folder;
  return FileText;
}

export function WorkspacePageIcon({ className, ...props }: PageIconProps) {
  const Icon = pageIcon(props);
  return <Icon className={cx("icon", className)} />;
}
