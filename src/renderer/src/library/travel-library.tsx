/*
 * Shows one query of the travel library, either the list of a kind or the profile of an item, and
 * leads from a profile into a trip plan. The query comes in as a prop, and each move, a refresh
 * included, navigates to another query through `open` instead of changing state here. Both views
 * draw on the same read; only the item being planned and whether a note is being written are held
 * apart from it.
 */
import { openWorkspaceLibrary, openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { Toolbar } from "@renderer/kit/toolbar";
import { Waiting } from "@renderer/kit/waiting";
import { useVisitState } from "@renderer/navigation/use-visit-state";
import { OperationsRecovery } from "@renderer/records/operations/operations-recovery";
import { useZolModel, useZolRead } from "@renderer/records/use-zol-read";
import { ZolErrorMessage } from "@renderer/records/zol-error-message";
import type { LibraryQuery } from "@shared/records/travel-library";
import { ArrowLeft, Plus } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { KnowledgeLine } from "./knowledge-line";
import { kindLabel } from "./library-facts";
import { LibraryList } from "./library-list";
import { toRefreshed } from "./library-moves";
import { LibraryPlanDialog } from "./library-plan-dialog";
import { LibraryProfileView } from "./library-profile";
import type { LibraryContent } from "./plan-item";
import { readLibrary } from "./read-library";

interface TravelLibraryProps {
  workspaceId: string;
  name: string;
  library: LibraryQuery;
}

/** What the travel library knows around a place: a list of one kind, or the profile of one item. */
export function TravelLibrary({ workspaceId, name, library }: TravelLibraryProps) {
  const { t } = useTranslation();
  // The serialized query is the key, so an equal query in a new object does not count as another
  // one. The object still matters: `readLibrary` remembers by identity which query has asked for a
  // refresh, so reading again with the same object waits for that refresh and then fetches without
  // asking for another.
  const read = useZolRead(workspaceId, JSON.stringify(library), () => readLibrary(workspaceId, library));
  const { loading, error, refresh } = read;
  const model = useZolModel(workspaceId);
  // The dialog keeps the item that it was opened on, whatever is read meanwhile.
  const [planned, setPlanned] = useState<LibraryContent | null>(null);

  // With an error, or before there is a value, both become null. The content and the profile then
  // disappear together, so nothing read earlier stands beside the error message.
  const { knowledge, guide } = (error === null && read.value) || { knowledge: null, guide: null };
  const content = knowledge?.content;
  const profile = content?.profile;
  // Does nothing until there is a profile. Spreading it back in gives the dialog a
  // `LibraryContent`, whose profile is certain to be there, so the dialog needs no check of its
  // own.
  const plan = () => content && profile && setPlanned({ ...content, profile });
  // It stays open while the profile is away for a failed read.
  const [isWriting, setWriting] = useVisitState("note", false);
  // Adding to a trip needs a model that was read without an error and that has workspace commands.
  // The button further requires a profile that is not a supplier.
  const canPlan = model.error === null && !!model.value?.workspaceCommands;
  const open = (next: LibraryQuery) => void openWorkspaceLibrary(workspaceId, name, next);

  return (
    <div data-navigation-ready={!loading}>
      <Button
        variant="bare"
        size="short"
        icon={ArrowLeft}
        className="-ml-3 mb-3"
        onClick={() => openWorkspaceRecord(workspaceId, name, library.reference, "overview")}
      >
        {t("travelLibrary.backDestination")}
      </Button>
      <p className="small quiet mb-1">{t("travelLibrary.title")}</p>
      <Head of="page" title={profile?.name ?? t(kindLabel(library.query.kind))} line={profile?.category}>
        {profile && profile.kind !== "supplier" && canPlan && (
          <Button variant="primary" icon={Plus} onClick={plan}>
            {t("tripLibrary.add")}
          </Button>
        )}
      </Head>
      {error && <ZolErrorMessage error={error} />}
      <Toolbar className="-mt-4 mb-2 min-h-11">
        {knowledge && <KnowledgeLine {...knowledge} />}
        {loading && <Waiting>{t("workspaceHub.loading")}</Waiting>}
      </Toolbar>
      <OperationsRecovery workspaceId={workspaceId} />
      {library.query.id === undefined && <LibraryList library={library} content={content} open={open} />}
      {knowledge && profile && (
        <LibraryProfileView
          workspaceId={workspaceId}
          name={name}
          library={library}
          profile={profile}
          guide={guide}
          isWriting={isWriting}
          setWriting={setWriting}
          open={open}
        />
      )}
      <Toolbar className="mt-8 empty:hidden">
        {knowledge && knowledge.state !== "unmapped" && (
          <Button size="short" disabled={loading} onClick={() => open(toRefreshed(library))}>
            {t("travelLibrary.refresh")}
          </Button>
        )}
        {error && <Button onClick={refresh}>{t("workspaceHub.retry")}</Button>}
      </Toolbar>
      {planned && model.value && (
        <LibraryPlanDialog
          workspaceId={workspaceId}
          model={model.value}
          content={planned}
          library={library}
          close={() => setPlanned(null)}
        />
      )}
    </div>
  );
}
