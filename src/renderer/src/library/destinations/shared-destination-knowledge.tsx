/*
 * Shows, inside the page of one destination, what the travel library holds for it: guides, venues,
 * experiences and a way to the suppliers. Nothing is fetched on mount; the button at the bottom
 * runs the load, and its reply goes into the component's state, from which heading, lists and
 * button label are all derived. The same button serves for the first load and for later refreshes.
 * Where browsing is allowed, one callback leads from here to the full library, already set to the
 * same place.
 */
import { openWorkspaceLibrary } from "@renderer/content/guarded-navigation";
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { Toolbar } from "@renderer/kit/toolbar";
import { ZolErrorMessage } from "@renderer/records/zol-error-message";
import { useCall } from "@renderer/util/use-call";
import type { ZolReference } from "@shared/content/workspace-references";
import type { DestinationKnowledge } from "@shared/records/destinations";
import type { LibrarySearch } from "@shared/records/travel-library";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { KnowledgeLine } from "../knowledge-line";
import { KnowledgeEntries, ShownOfTotal } from "./knowledge-entries";

interface SharedDestinationKnowledgeProps {
  workspaceId: string;
  name: string;
  reference: ZolReference;
  /** The whole travel library can be opened from here. */
  browsable: boolean;
}

/** What the travel library holds for a place. Its source is rationed, so it is only asked when the user says so. */
export function SharedDestinationKnowledge({
  workspaceId,
  name,
  reference,
  browsable,
}: SharedDestinationKnowledgeProps) {
  const { t } = useTranslation();
  const [knowledge, setKnowledge] = useState<DestinationKnowledge | null>(null);
  const { busy, error, call } = useCall();
  // Undefined before the first load, and empty too where the reply brought no content; either way
  // the lists stay away while heading and button remain.
  const content = knowledge?.content;
  // Undefined rather than a callback that does nothing, since its absence is what hides the
  // supplier button below.
  const browse = browsable
    ? (query: LibrarySearch) => void openWorkspaceLibrary(workspaceId, name, { reference, query })
    : undefined;

  async function load() {
    // The first press sends refresh false, and a press while knowledge is shown sends true. After
    // a failed load the state is null again, so the next press counts as a first one.
    const refresh = knowledge !== null;
    const reply = await call(() => oruDesktop.zol.destinationKnowledge(workspaceId, { reference, refresh }));
    // Without a reply the shown knowledge stays; a reply that is not ok clears it, and the error
    // from useCall stands in its place.
    if (reply) setKnowledge(reply.ok ? reply.value : null);
  }

  // The button also shows before anything is loaded, as undefined differs from "unmapped". Once
  // that state is known it goes away, because the place has no link to a source that could be
  // asked.
  return (
    <section aria-busy={busy}>
      <Head
        title={t("destinations.sharedKnowledge")}
        line={knowledge ? <KnowledgeLine {...knowledge} /> : t("destinations.loadHint")}
      />
      {error && <ZolErrorMessage error={error} />}
      {content && (
        <div className="grid grid-cols-[minmax(0,1fr)] gap-4">
          {content.destinations.length === 0 && (
            <p className="quiet">{t("destinations.noLinkedKnowledge")}</p>
          )}
          <ShownOfTotal shown={content.destinations.length} total={content.totals.destinations} />
          {content.destinations.map((guide) => (
            <div key={guide.id}>
              <h3 className="strong">{guide.name}</h3>
              <p className="read whitespace-pre-wrap wrap-anywhere">
                {guide.summary || t("destinations.noSummary")}
              </p>
            </div>
          ))}
          {browse && (
            <Button className="justify-self-start" onClick={() => browse({ kind: "supplier" })}>
              {t("travelLibrary.browseSuppliers")}
            </Button>
          )}
          <div>
            <KnowledgeEntries
              kind="venue"
              entries={content.venues}
              total={content.totals.venues}
              browse={browse}
            />
            <KnowledgeEntries
              kind="experience"
              entries={content.experiences}
              total={content.totals.experiences}
              browse={browse}
            />
          </div>
        </div>
      )}
      {knowledge?.state !== "unmapped" && (
        <Toolbar className="mt-3">
          <Button busy={busy} onClick={load}>
            {busy
              ? t("workspaceHub.loading")
              : t(knowledge ? "destinations.refreshOne" : "destinations.loadKnowledge")}
          </Button>
        </Toolbar>
      )}
    </section>
  );
}
