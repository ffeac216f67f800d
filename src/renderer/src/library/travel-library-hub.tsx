/*
 * Shows the entry page of the travel library: a chooser for the kind of knowledge, three ways to
 * name a place, and the notes that the workspace already has. The chosen kind is state of
 * `LibraryPlaces`; the search, the pins and the current destinations all end in its `open`, which
 * joins that kind with the place and navigates to the library. The notes come from the snapshot
 * and open as pages through `selectPage`.
 */
import { openWorkspaceLibrary } from "@renderer/content/guarded-navigation";
import { Button } from "@renderer/kit/button";
import { ChoiceCards } from "@renderer/kit/choice-cards";
import { Labelled } from "@renderer/kit/field";
import { Head } from "@renderer/kit/head";
import { Item, Items } from "@renderer/kit/item";
import { Notice } from "@renderer/kit/notice";
import type { ContentSnapshot } from "@shared/content/types";
import { type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import type { NamedRecord } from "@shared/records/destinations";
import type { LibraryKind } from "@shared/records/travel-library";
import type { ZolModel } from "@shared/records/zol-model";
import { FileText, Plus } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { CurrentDestinations } from "./current-destinations";
import { kindLabel, LIBRARY_KINDS } from "./library-facts";
import { PlaceSearch } from "./place-search";
import { libraryNotes, pinnedPlaces } from "./places";

interface TravelLibraryHubProps {
  snapshot: ContentSnapshot;
  model: ZolModel;
  /** The page that shows it. */
  pageId: string;
  /** No page can be made now. */
  busy: boolean;
  selectPage(id: string): void;
  /** Begins an empty page under this one. */
  createNote(): void;
}

/** Leads into the travel library, and lists what the workspace has noted on it. Only what is opened is read. */
export function TravelLibraryHub({
  snapshot,
  model,
  pageId,
  busy,
  selectPage,
  createNote,
}: TravelLibraryHubProps) {
  const { t } = useTranslation();
  // The hub's own id makes its direct children count as notes while leaving the hub itself out. A
  // page bound to a library item of this model is listed too, even if it lies under another
  // parent, and its label then names that item's kind.
  const notes = libraryNotes(snapshot, model, pageId);
  const title = t("travelLibraryHub.title");
  return (
    <div className="my-6 parts">
      <section aria-label={title}>
        <Head title={title} line={t("travelLibraryHub.intro")} />
        {model.placeLibrary ? (
          <LibraryPlaces snapshot={snapshot} model={model} />
        ) : (
          <Notice variant="plain">{t("travelLibraryHub.unavailable")}</Notice>
        )}
      </section>
      <section>
        <Head title={t("travelLibraryHub.savedNotes")} line={t("travelLibraryHub.notesHint")}>
          <Button size="short" icon={Plus} disabled={busy} onClick={createNote}>
            {t("travelLibraryHub.newNote")}
          </Button>
        </Head>
        {notes.length > 0 ? (
          <Items>
            {notes.map((page) => (
              <Item key={page.id} icon={FileText} title={page.title} onOpen={() => selectPage(page.id)}>
                <p className="small quiet">
                  {t(
                    page.libraryBinding
                      ? kindLabel(page.libraryBinding.kind)
                      : "travelLibraryHub.workspacePage",
                  )}
                </p>
              </Item>
            ))}
          </Items>
        ) : (
          <p className="quiet">{t("travelLibraryHub.noNotes")}</p>
        )}
      </section>
    </div>
  );
}

/** What is looked for, and around which place. */
function LibraryPlaces({ snapshot, model }: Pick<TravelLibraryHubProps, "snapshot" | "model">) {
  const { t } = useTranslation();
  // Shared by all three ways to a place. Switching it opens nothing; it changes what the next
  // chosen place leads to, and the spoken labels of the place buttons.
  const [kind, setKind] = useState<LibraryKind>("venue");
  const { workspaceId } = snapshot;
  const pins = pinnedPlaces(snapshot, model);
  // The query holds a kind but no item id, so the library shows its list for the place and not a
  // single profile. Nothing here waits for the navigation, hence the `void`.
  const open = (reference: ZolReference) =>
    void openWorkspaceLibrary(workspaceId, model.label ?? "", { reference, query: { kind } });
  // A function because two sections need the same buttons: it is called directly for the pins and
  // handed to `CurrentDestinations` as its child. The visible text is only the title, so the aria
  // label adds the kind that the button will open.
  const places = (shown: NamedRecord[]) => (
    <div className="flex flex-wrap gap-2">
      {shown.map(({ reference, title }) => (
        <Button
          key={zolIdentity(reference)}
          aria-label={t("travelLibraryHub.destination", { category: t(kindLabel(kind)), destination: title })}
          onClick={() => open(reference)}
        >
          {title}
        </Button>
      ))}
    </div>
  );

  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-6">
      <ChoiceCards
        label={t("travelLibrary.categories")}
        value={kind}
        options={LIBRARY_KINDS.map((each) => ({
          value: each.kind,
          label: t(each.label),
          hint: t(each.hint),
        }))}
        onChange={(chosen) => setKind(chosen)}
      />
      <Labelled label={t("travelLibraryHub.browseDestination")}>
        {({ id }) => <PlaceSearch id={id} workspaceId={workspaceId} model={model} onChoose={open} />}
      </Labelled>
      {pins.length > 0 && (
        <div>
          <h3 className="strong mb-2">{t("destinations.pinned")}</h3>
          {places(pins)}
        </div>
      )}
      <div>
        <h3 className="strong mb-2">{t("destinations.currentTrips")}</h3>
        <CurrentDestinations workspaceId={workspaceId} model={model} readKey="library-destinations">
          {places}
        </CurrentDestinations>
      </div>
      <p className="small quiet">{t("travelLibraryHub.loadHint")}</p>
    </div>
  );
}
