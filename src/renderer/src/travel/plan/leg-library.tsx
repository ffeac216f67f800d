/*
 * Lists the legs of a route, with buttons that ask the parent to open the travel library on venues
 * or experiences at the leg's destination. A leg without a destination is still listed, but has no
 * buttons.
 */
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { Item, Items } from "@renderer/kit/item";
import type { ZolReference } from "@shared/content/workspace-references";
import type { LibraryQuery } from "@shared/records/travel-library";
import type { RouteLeg } from "@shared/records/trip-operation-state";
import { useTranslation } from "react-i18next";

interface LegLibraryProps {
  trip: ZolReference;
  route: RouteLeg[];
  onOpen(query: LibraryQuery): void;
}

/** Leads to what the travel library knows about each place of the journey. */
export function LegLibrary({ trip, route, onOpen }: LegLibraryProps) {
  const { t } = useTranslation();
  // "as const" keeps each kind a literal instead of a plain string, so that it fits the query
  // type.
  const kinds = [
    { kind: "venue", label: t("travelLibrary.venues") },
    { kind: "experience", label: t("travelLibrary.experiences") },
  ] as const;
  // Each query carries the trip twice: its reference is a copy with entity and recordId replaced
  // to point at the place, while its target keeps the trip unchanged with the leg's id. Two legs
  // to the same place therefore differ only in target.
  return (
    <section>
      <Head of="group" title={t("tripLibrary.browse")} />
      <Items>
        {route.map(({ id: legId, label: leg, destination }) => (
          <Item
            key={legId}
            title={leg}
            actions={
              destination &&
              kinds.map(({ kind, label }) => (
                <Button
                  key={kind}
                  variant="bare"
                  size="short"
                  onClick={() =>
                    onOpen({
                      reference: { ...trip, entity: "place", recordId: destination },
                      query: { kind },
                      target: { trip, legId },
                    })
                  }
                >
                  {label}
                </Button>
              ))
            }
          />
        ))}
      </Items>
    </section>
  );
}
