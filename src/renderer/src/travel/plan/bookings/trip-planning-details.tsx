/*
 * Shows the planning details of an item: its description, end date, notes behind a disclosure, and
 * links into the travel library. It renders nothing when there are no details or none that it
 * could show.
 */
import { openWorkspaceLibrary } from "@renderer/content/guarded-navigation";
import { LinkButton } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { Toolbar } from "@renderer/kit/toolbar";
import type { LibraryQuery } from "@shared/records/travel-library";
import type { TripItemPlanning } from "@shared/records/trip-item-planning";
import { useTranslation } from "react-i18next";

interface TripPlanningDetailsProps {
  details?: TripItemPlanning | null;
  workspaceId: string;
  /** The workspace's name on screen. */
  name: string;
}

/** What is planned for an item, beside when it takes place. */
export function TripPlanningDetails({ details, workspaceId, name }: TripPlanningDetailsProps) {
  const { t } = useTranslation();
  if (!details) return null;
  const { description, endDate, notes, library, supplier } = details;
  // A supplier is left out of this test because its link is drawn only inside the library toolbar.
  // Details holding nothing but a supplier would otherwise give an empty box.
  if (!description && !endDate && !notes && !library) return null;

  // Both links go through here with the same library anchor as their reference; only the query
  // differs, naming either the library record or its supplier. The check on library is needed
  // because the function is created even when there is none.
  const open = (query: LibraryQuery["query"]) =>
    library && void openWorkspaceLibrary(workspaceId, name, { reference: library.anchor, query });

  return (
    <div className="grid gap-1">
      {description && <p className="whitespace-pre-wrap wrap-anywhere">{description}</p>}
      {endDate && (
        <p className="quiet">
          {t("tripLibrary.departure")}: {endDate}
        </p>
      )}
      {notes && (
        <Disclosure variant="slight" title={t("tripLibrary.notes")}>
          <p className="whitespace-pre-wrap wrap-anywhere">{notes}</p>
        </Disclosure>
      )}
      {library && (
        <Toolbar>
          <LinkButton onClick={() => open({ kind: library.kind, id: library.id })}>
            {t("tripLibrary.openSource")}
          </LinkButton>
          {supplier && (
            <LinkButton onClick={() => open({ kind: "supplier", id: supplier.id })}>
              {t("tripLibrary.supplier", { name: supplier.name })}
            </LinkButton>
          )}
        </Toolbar>
      )}
    </div>
  );
}
