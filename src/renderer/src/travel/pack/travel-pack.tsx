/*
 * Reads a trip's travel records and lets an advisor choose, preview and save what goes into its
 * travel pack. Once the records hold a pack, its source is sorted by service time and handed to
 * the editor, which works out the selection and composes the content from both on each render.
 * Starting a save freezes state, source, selection and content in a snapshot, and the dialog
 * previews and sends that snapshot instead of the live values. A successful save drops the kept
 * draft and reads the records again.
 */
import { openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { Button } from "@renderer/kit/button";
import { Field } from "@renderer/kit/field";
import { Head } from "@renderer/kit/head";
import { Toolbar } from "@renderer/kit/toolbar";
import { OperationDialog } from "@renderer/records/operations/operation-dialog";
import { sendOperation } from "@renderer/records/operations/send-operation";
import { latestState, NOTHING_TO_CHECK } from "@renderer/records/operations/use-basis";
import { keepText } from "@renderer/util/unsaved-text";
import { useKeptState } from "@renderer/util/use-kept-state";
import { zolIdentity } from "@shared/content/workspace-references";
import type { TravelPackSource } from "@shared/records/travel-operations";
import type { TravelOperationsState } from "@shared/records/zol-operations";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { TravelRecords, type TripRecordsProps } from "../forms/travel-records";
import { TripOperations } from "../plan/trip-operations";
import { PackContents } from "./pack-contents";
import { PackReadiness } from "./pack-readiness";
import { PackVersions } from "./pack-versions";
import {
  composePack,
  inServiceOrder,
  type PackSelection,
  packSelection,
  resumedSelection,
  sentSelection,
  usualSelection,
} from "./traveler-content";
import { TravelerPreview } from "./traveler-preview";

/** Where an advisor puts together what a traveler will get. Saving a version sends nothing to anybody. */
export function TravelPack(props: TripRecordsProps) {
  // Records without a pack count as incomplete, so they never replace a state that had one. The
  // check inside the children repeats this for the type checker. The key gives each trip its own
  // editor, so an open snapshot or a typed name can't carry over to another trip.
  return (
    <TravelRecords {...props} isComplete={({ data }) => data.operations.pack !== null}>
      {(state, refresh) =>
        state.data.operations.pack && (
          <PackEditor
            {...props}
            key={zolIdentity(props.reference)}
            state={state}
            source={inServiceOrder(state.data.operations.pack)}
            refresh={refresh}
          />
        )
      }
    </TravelRecords>
  );
}

interface PackEditorProps extends TripRecordsProps {
  state: TravelOperationsState;
  source: TravelPackSource;
  refresh(): void;
}

/** A pack as it was when the advisor decided to save it. */
interface PackSnapshot {
  /**
   * Replaced by `renew` when newer records still hold the same pack source.
   */
  state: TravelOperationsState;
  /**
   * Its digest is what `renew` compares and what goes out as `source_digest`.
   */
  source: TravelPackSource;
  selection: PackSelection;
  /**
   * Composed from the source and selection above, so the dialog's preview matches what is sent
   * even if the page behind it refreshes.
   */
  content: ReturnType<typeof composePack>;
}

function PackEditor({ workspaceId, model, reference, state, source, refresh }: PackEditorProps) {
  const { t } = useTranslation();
  const draftKey = `travel-pack:${workspaceId}:${reference.recordId}`;
  // A kept draft passes through `resumedSelection`, which leaves unticked items out but adds new
  // ones. With `a` and `b` offered and only `a` ticked, a plan that now has `a`, `b` and `c`
  // resumes as `a` and `c`.
  const [chosen, change] = useKeptState(draftKey, packSelection, (kept) => resumedSelection(kept, source));
  const [isPreview, setPreview] = useState(false);
  const [snapshot, setSnapshot] = useState<PackSnapshot | null>(null);
  // Belongs to the editor and not to the snapshot, so it is still filled in when the dialog is
  // closed and opened again. A name of blanks only blocks saving.
  const [name, setName] = useState("");
  // Until the advisor changes it, it follows the plan.
  const selection = chosen ?? usualSelection(source);
  // Follows the order of the source, not that of choosing: contacts ticked as `b`, then `a`, still
  // appear as `a`, `b` if the source lists them so.
  const content = composePack(source, selection);
  const isApproved = source.approved_version !== null;

  function review() {
    // The state takes the digest of the model on display, and both the save and a later `renew`
    // start from this state.
    setSnapshot({ state: { ...state, modelDigest: model.modelDigest }, source, selection, content });
  }

  /** Other changes don't matter to a pack; one of its own sources has to be reviewed anew. */
  async function renew() {
    // Without a snapshot or a newer state there is nothing to go on with, and the snapshot stays
    // as it was.
    const latest = snapshot && (await latestState(workspaceId, snapshot.state));
    if (!latest) return null;
    // A pack that has vanished gives `undefined` here and so counts as changed too. The page is
    // refreshed, but the snapshot keeps the old source, so the same content can't pass as reviewed
    // against the new one.
    if (latest.data.operations.pack?.digest !== snapshot.source.digest) {
      refresh();
      return null;
    }
    // Only the state moves on. Selection and content stay what the advisor has looked at, which
    // holds because the source digest is the same.
    setSnapshot({ ...snapshot, state: latest });
    return NOTHING_TO_CHECK;
  }

  const openDocument = (recordId: string) =>
    void openWorkspaceRecord(workspaceId, model.label ?? "", { ...reference, entity: "file", recordId });

  return (
    <>
      <Head of="tab" title={t("operational.travel-pack")} line={t("travelPack.hint")} className="mb-0">
        <Toolbar>
          <Button disabled={!isApproved || selection.items.length === 0} onClick={review}>
            {t("travelPack.saveVersion")}
          </Button>
          <Button variant="primary" disabled={!isApproved} onClick={() => setPreview(!isPreview)}>
            {t(isPreview ? "travelPack.editContents" : "travelPack.preview")}
          </Button>
        </Toolbar>
      </Head>
      {isApproved ? (
        <>
          <PackReadiness content={content} selection={selection} />
          {isPreview ? (
            <TravelerPreview content={content} openDocument={openDocument} />
          ) : (
            <PackContents source={source} selection={selection} onChange={(next) => change(() => next)} />
          )}
        </>
      ) : (
        <section>
          <Head title={t("travelPack.needsApprovedPlan")} line={t("travelPack.approvalHint")} />
          <TripOperations
            workspaceId={workspaceId}
            model={model}
            reference={reference}
            mode="itinerary"
            recovered
          />
        </section>
      )}
      <PackVersions
        versions={state.data.operations.records.travel_pack ?? []}
        digest={source.digest}
        openDocument={openDocument}
      />
      {snapshot && (
        <OperationDialog
          workspaceId={workspaceId}
          title={t("travelPack.saveVersion")}
          hint={t("travelPack.reviewBeforeSaving")}
          blocked={!name.trim()}
          save={(requestId) =>
            sendOperation(workspaceId, snapshot.state, {
              requestId,
              action: "save-travel-pack",
              // The name is the one in the field at this point; everything else comes from the
              // snapshot.
              values: () => ({
                name,
                source_digest: snapshot.source.digest,
                selection: sentSelection(snapshot.selection),
              }),
            })
          }
          renew={renew}
          onSaved={() => {
            // It stays on screen for a further version, and begins anew at the next visit.
            keepText(draftKey, null);
            // Brings the new version into the list below.
            refresh();
          }}
          close={() => setSnapshot(null)}
        >
          <Field
            label={t("travelPack.versionName")}
            span="full"
            required
            value={name}
            onChange={({ target }) => setName(target.value)}
          />
          <TravelerPreview content={snapshot.content} openDocument={openDocument} />
        </OperationDialog>
      )}
    </>
  );
}
