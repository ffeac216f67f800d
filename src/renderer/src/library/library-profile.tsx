/*
 * Lays out one library item in sections: summary and links, location, supplier, facts, the
 * workspace's relationship and trip usage, and last its own notes. All of it comes in as props;
 * sections without data are mostly left out, while location and notes always stand there with a
 * text of their own. Related items open through the caller's open, with a query derived from the
 * present one, so the user stays within the same place. The notes part switches between a button,
 * an excerpt and the editor, depending on the guide, a draft kept on this device and the caller's
 * writing flag.
 */
import { openWorkspacePage } from "@renderer/content/guarded-navigation";
import { Button } from "@renderer/kit/button";
import { Fact, Facts } from "@renderer/kit/facts";
import { Head } from "@renderer/kit/head";
import { Item, Items } from "@renderer/kit/item";
import { OutsideLink } from "@renderer/kit/outside-link";
import { Toolbar } from "@renderer/kit/toolbar";
import { readLocal } from "@renderer/util/local-storage";
import { webLink } from "@renderer/util/web-link";
import { shownTitle } from "@shared/content/readable-title";
import type { GuidePage, LibraryProfile, LibraryQuery } from "@shared/records/travel-library";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { GuideExcerpt } from "./guide-excerpt";
import { mapLink, PROFILE_FACTS, RELATIONSHIP_FACTS, type ShownFact, shownFacts } from "./library-facts";
import { toItem } from "./library-moves";
import { LibraryNote, libraryNoteKey } from "./library-note";

interface LibraryProfileViewProps {
  workspaceId: string;
  name: string;
  /**
   * Must name the item itself, kind and id, because the key of the note's draft is made from it.
   */
  library: LibraryQuery;
  profile: LibraryProfile;
  /** The workspace's note on the item. */
  guide: GuidePage | null;
  /**
   * Owned by the caller: the add button turns it on, closing the editor turns it off.
   */
  isWriting: boolean;
  setWriting(isWriting: boolean): void;
  /**
   * Called with the result of toItem, which keeps the place and drops search words and cursor.
   */
  open(library: LibraryQuery): void;
}

/** One item of the travel library, with what the workspace itself knows of it. */
export function LibraryProfileView({ profile, guide, ...view }: LibraryProfileViewProps) {
  const { t } = useTranslation();
  // Whatever is neither profile nor guide stays together in view and goes on to the notes as a
  // whole.
  const { library, open } = view;
  const { supplier, relationship, usage } = profile;
  // Worked out before rendering because its length decides about the section: facts that are all
  // empty would otherwise leave a heading with nothing below it.
  const details = shownFacts(profile.facts, PROFILE_FACTS);
  // An address that yields no link shows no button, and with both gone the toolbar hides itself.
  const [website, source] = [webLink(profile.website), webLink(profile.sourceUrl)];
  // The usage line tells listed trips from counted ones: 5 trips with a total of 12 read as 5
  // shown of 12. A total of 0 gets its own sentence. A trip without a status shows its title
  // alone, as the filter removes the empty part and its separator.
  return (
    <div className="parts">
      <Section title={t("travelLibrary.overview")}>
        <p className="read whitespace-pre-wrap wrap-anywhere">
          {profile.summary || t("destinations.noSummary")}
        </p>
        <Toolbar className="mt-2 empty:hidden">
          {website && <OutsideLink address={website}>{t("travelLibrary.website")}</OutsideLink>}
          {source && <OutsideLink address={source}>{t("travelLibrary.source")}</OutsideLink>}
        </Toolbar>
      </Section>
      <ProfileLocation library={library} profile={profile} open={open} />
      {supplier && (
        <Section title={t("travelLibrary.supplier")}>
          <Items>
            <Item title={supplier.name} onOpen={() => open(toItem(library, supplier))} />
          </Items>
        </Section>
      )}
      {details.length > 0 && (
        <Section title={t("travelLibrary.details")}>
          <FactList facts={details} />
        </Section>
      )}
      {relationship && (
        <Section title={t("travelLibrary.relationship")} line={t("travelLibrary.relationshipHint")}>
          <FactList facts={shownFacts(relationship, RELATIONSHIP_FACTS)} />
        </Section>
      )}
      {usage && (
        <Section
          title={t("travelLibrary.tripUsage")}
          line={
            usage.total > 0
              ? t("travelLibrary.tripUsageCount", { shown: usage.trips.length, total: usage.total })
              : t("travelLibrary.noTripUsage")
          }
        >
          <ul>
            {usage.trips.map(({ id, name, status }) => (
              <li key={id}>{[shownTitle(name, id), status].filter(Boolean).join(" · ")}</li>
            ))}
          </ul>
        </Section>
      )}
      <ItemNotes {...view} guide={guide} />
    </div>
  );
}

function Section({ title, line, children }: { title: string; line?: string; children?: ReactNode }) {
  return (
    <section>
      <Head title={title} line={line} />
      {children}
    </section>
  );
}

/**
 * Labels serve as keys, which holds as long as no label appears twice in one of the fact tables.
 */
function FactList({ facts }: { facts: ShownFact[] }) {
  const { t } = useTranslation();
  return (
    <Facts variant="report">
      {facts.map(({ label, text }) => (
        <Fact key={label} label={t(label)}>
          {text}
        </Fact>
      ))}
    </Facts>
  );
}

function ProfileLocation({
  library,
  profile,
  open,
}: Pick<LibraryProfileViewProps, "library" | "profile" | "open">) {
  const { t } = useTranslation();
  // Three independent hints at where the item is: exact coordinates for the map, the venue it
  // takes place at, and the guides it appears in. The last two can show even when the text says
  // there is no location.
  const { coordinates, venue, planningDestinations } = profile;
  return (
    <Section title={t("travelLibrary.location")}>
      {coordinates ? (
        <OutsideLink address={mapLink(coordinates)}>{t("travelLibrary.openMap")}</OutsideLink>
      ) : (
        <p className="quiet">{t("travelLibrary.noLocation")}</p>
      )}
      {venue && (
        <Items className="mt-2">
          <Item title={venue.name} onOpen={() => open(toItem(library, venue))}>
            <p className="small quiet">{t("travelLibrary.atVenue")}</p>
          </Item>
        </Items>
      )}
      {planningDestinations.length > 0 && (
        <div className="mt-4">
          <h3 className="strong">{t("travelLibrary.inGuides")}</h3>
          <p>{planningDestinations.map(({ name }) => name).join(" · ")}</p>
          <p className="small quiet">{t("travelLibrary.guideLocationHint")}</p>
        </div>
      )}
    </Section>
  );
}

/** The workspace's own page on the item, or its beginning. */
function ItemNotes({
  workspaceId,
  name,
  library,
  guide,
  isWriting,
  setWriting,
}: Omit<LibraryProfileViewProps, "profile" | "open">) {
  const { t } = useTranslation();
  // The add button shows while there is no guide, and also beside an existing one if a draft is
  // still stored here, since the editor is the only way back to that text. With a trashed guide
  // and no draft, just the notice remains. While writing, the button is gone but an excerpt may
  // stand above the editor.
  return (
    <Section title={t("travelLibrary.yourNotes")} line={t("travelLibrary.noteHint")}>
      {!isWriting && (!guide || readLocal(libraryNoteKey(workspaceId, library))) && (
        <Button variant="primary" onClick={() => setWriting(true)}>
          {t("destinations.addNote")}
        </Button>
      )}
      {guide?.state === "trashed" && <p className="quiet">{t("destinations.trashedGuide")}</p>}
      {guide && guide.state !== "trashed" && (
        <>
          <GuideExcerpt body={guide.body} />
          <Button onClick={() => openWorkspacePage(workspaceId, name, guide.id)}>
            {t("travelLibrary.openNotes")}
          </Button>
        </>
      )}
      {/* Also once another member's note is there, which must not take away what is typed. */}
      {isWriting && (
        <LibraryNote
          workspaceId={workspaceId}
          name={name}
          library={library}
          close={() => setWriting(false)}
        />
      )}
    </Section>
  );
}
