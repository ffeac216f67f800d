/*
 * Draws the main navigation in one of two shapes. A family workspace gets its areas, most of them
 * able to fold; any other workspace, or one whose model is null, gets the flat list of
 * navigationEntries. Both end in Entries, which marks the current row and opens the section in the
 * shown workspace.
 */
import {
  type FamilyNavigationArea,
  familyNavigation,
  familyNavigationLabel,
} from "@renderer/content/family-navigation";
import { familyTravelExperience, isFamilyWorkspace } from "@renderer/content/family-workspace";
import { openWorkspaceSection } from "@renderer/content/guarded-navigation";
import type { ShownWorkspace } from "@renderer/content/shown-workspace";
import { onFirstClick } from "@renderer/kit/first-click";
import { Row } from "@renderer/kit/row";
import type { ZolModel } from "@shared/records/zol-model";
import { ChevronRight } from "lucide-react";
import { useTranslation } from "react-i18next";
import {
  familyEntry,
  type HubPlace,
  isCurrentEntry,
  type NavigationEntry,
  navigationEntries,
  sectionIcon,
} from "./navigation-entries";

interface Whereabouts {
  workspace: ShownWorkspace;
  place: HubPlace;
}

export function PrimaryNavigation({ model, ...where }: Whereabouts & { model: ZolModel | null }) {
  const { t } = useTranslation();
  return (
    <nav className="mb-3" aria-label={t("workspaceHub.workspaceNavigation")}>
      {model && isFamilyWorkspace(model) ? (
        familyNavigation(familyTravelExperience(model) !== null).map((area) => (
          <FamilyArea key={area.id} area={area} {...where} />
        ))
      ) : (
        <Entries entries={navigationEntries(model, t)} {...where} />
      )}
    </nav>
  );
}

function Entries({ entries, workspace, place }: Whereabouts & { entries: NavigationEntry[] }) {
  // The entity key is part of the React key because several collections share a section:
  // "collection:hotels" and "collection:guides" stay distinct, and home becomes "home:undefined".
  return entries.map((entry) => (
    <Row
      key={`${entry.section}:${entry.entityKey}`}
      icon={sectionIcon(entry.section)}
      label={entry.label}
      current={isCurrentEntry(entry, place)}
      // A second visit would make "back" seem to do nothing.
      onClick={onFirstClick(() =>
        openWorkspaceSection(workspace.id, workspace.name, entry.section, entry.entityKey),
      )}
    />
  ));
}

/**
 * The group that holds the hub's section starts open. It goes by the section alone, not by inHub,
 * so the group stays open while another view covers the hub, although no row in it is marked then.
 */
function FamilyArea({ area, ...where }: Whereabouts & { area: FamilyNavigationArea }) {
  const { t } = useTranslation();
  // Family entries carry no entity key, so isCurrentEntry marks none of them while a record is
  // shown.
  const entries = <Entries entries={area.sections.map((section) => familyEntry(section, t))} {...where} />;
  // These two areas stand as bare rows, without a group to fold.
  if (area.id === "home" || area.id === "family-trips") return entries;

  // React writes `open` only when it changes, so in between the user opens and closes the group freely.
  return (
    <details open={area.sections.includes(where.place.section)}>
      <summary className="row soft">
        <ChevronRight className="icon tiny" />
        <span className="cut">{familyNavigationLabel(area.id, t)}</span>
      </summary>
      {entries}
    </details>
  );
}
