/*
 * Shows the blueprint in force and leads a change through editing, review and applying. The outer
 * panel owns the live read and the open editor, while `BlueprintInForce` shows the state and sends
 * the actions. Each action is sent against the revision that was read, and the read is refreshed
 * afterwards, so the pending review on screen comes from the service and not from local state.
 * While a review is pending, neither customizing nor importing can start.
 */
import { blueprintVersionText } from "@renderer/content/blueprint-version-text";
import { Button } from "@renderer/kit/button";
import { Fact, Facts } from "@renderer/kit/facts";
import { Head } from "@renderer/kit/head";
import { OperationsRecovery } from "@renderer/records/operations/operations-recovery";
import { sendOperation } from "@renderer/records/operations/send-operation";
import { useOperationState } from "@renderer/records/operations/use-operation-state";
import { ZolErrorMessage } from "@renderer/records/zol-error-message";
import { useCall } from "@renderer/util/use-call";
import type { LiveRead } from "@renderer/util/use-live-read";
import { isKnownVersion, verifiedBlueprintVersion } from "@shared/hosted/verified-version";
import type { BlueprintState } from "@shared/records/blueprint-state";
import type { ZolModel } from "@shared/records/zol-model";
import { createUnanswered } from "@shared/util/unanswered";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { BlueprintEditor, type EditorMode } from "./blueprint-editor";
import type { BlueprintRead, ChangeBlueprint } from "./blueprint-operation";
import { BlueprintReview } from "./blueprint-review";
import { blueprintReviewValues } from "./blueprint-review-values";
import { ReleaseTools } from "./release-tools";

interface WorkspaceBlueprintPanelProps {
  workspaceId: string;
  model: ZolModel;
}

/**
 * Lives outside the components so that an unanswered request outlasts a remount, which a new model
 * digest causes.
 */
const askForChange = createUnanswered<string>();

/** What the editor was opened on. */
type Edited = { mode: EditorMode; initial: BlueprintRead };

/** How a company shapes its workspace. Every change is reviewed, and then applied as it was reviewed. */
export function WorkspaceBlueprintPanel({ workspaceId, model }: WorkspaceBlueprintPanelProps) {
  // Read here and not in `BlueprintInForce`, so the remount of that component leaves the read in
  // place and the editor can refresh it on closing.
  const read = useOperationState(workspaceId, "blueprint", { kind: "blueprint", reference: null });
  // Neither a failed read nor another model takes away what the user is typing.
  const [edited, setEdited] = useState<Edited | null>(null);
  return (
    <>
      <BlueprintInForce
        key={model.modelDigest}
        workspaceId={workspaceId}
        model={model}
        read={read}
        edit={setEdited}
      />
      {edited && (
        <BlueprintEditor
          {...edited}
          workspaceId={workspaceId}
          model={model}
          close={() => {
            // The editor goes first and the refresh is not awaited. The refresh brings in the
            // review that the editor may just have requested.
            setEdited(null);
            void read.refresh();
          }}
        />
      )}
    </>
  );
}

/**
 * Both members belong to the outer panel, which is why they outlast this component.
 */
interface BlueprintInForceProps extends WorkspaceBlueprintPanelProps {
  read: LiveRead<BlueprintRead>;
  edit(edited: Edited): void;
}

/**
 * Keyed by the model digest, so a new model starts it afresh, without the busy state or the error
 * of an earlier action.
 */
function BlueprintInForce({ workspaceId, model, read, edit }: BlueprintInForceProps) {
  const { t } = useTranslation();
  const { busy, error: failure, call } = useCall();
  const current = read.value;
  const blueprint = current?.data.blueprint;
  // The error of the user's own action comes before that of the read, as only one is shown.
  const error = failure ?? read.error;
  // After a failed read the value may be out of date, so actions are blocked along with those
  // during a running call.
  const locked = busy || read.error !== null;

  const change: ChangeBlueprint = (action, values) =>
    call(async () => {
      // With nothing read there is no revision to act on, so this counts as done without sending.
      if (!current) return { ok: true, value: null };
      // The list identifies the request: repeating the same action with the same values on the
      // same revision and model is the same request, and any difference makes it a new one. It is
      // settled by success or by a definitive refusal. Another failure leaves open whether the
      // service acted on it, so it stays unanswered.
      const reply = await askForChange(
        [workspaceId, current.revision, model.modelDigest, action, values],
        () => crypto.randomUUID(),
        (requestId) =>
          sendOperation(workspaceId, current, { requestId, model, action, values: () => values }),
        (reply) => reply.ok || reply.definitive === true,
      );
      // Refreshes after a refusal too, and before the reply is returned, so the caller continues
      // with the newer state.
      await read.refresh();
      return reply;
    });

  // With an active blueprint the editor opens. The first setup has nothing to customize yet, so
  // the suggestion goes straight into review without customizations or resolutions.
  function customize() {
    if (!current || !blueprint) return;
    if (blueprint.active) edit({ mode: "company", initial: current });
    else void change("review", blueprintReviewValues(blueprint.suggestion, {}, {}));
  }

  return (
    <section className="grid gap-6">
      <Head title={t("blueprint.title")} line={t("blueprint.intro")} className="mb-0">
        {blueprint && (
          <Button
            variant={blueprint.pending ? undefined : "primary"}
            disabled={locked || blueprint.pending !== null}
            onClick={customize}
          >
            {t(blueprint.active ? "blueprint.customize" : "blueprint.setup")}
          </Button>
        )}
      </Head>
      <OperationsRecovery workspaceId={workspaceId} />
      {error && <ZolErrorMessage error={error} />}
      {blueprint && (
        <>
          <BlueprintSummary blueprint={blueprint} model={model} />
          {blueprint.pending && (
            <BlueprintReview pending={blueprint.pending} model={model} disabled={locked} change={change} />
          )}
          <ReleaseTools
            blueprint={blueprint}
            busy={busy}
            updatable={!locked && !blueprint.pending}
            call={call}
            onUpdate={() => current && edit({ mode: "package", initial: current })}
          />
        </>
      )}
    </section>
  );
}

/**
 * Sums up the version, the number of customizations and the number of saved versions. It reads
 * only the active blueprint and the history, so a pending change does not alter these figures.
 */
function BlueprintSummary({ blueprint, model }: { blueprint: BlueprintState; model: ZolModel }) {
  const { t } = useTranslation();
  const { active, history } = blueprint;
  const version = verifiedBlueprintVersion(model.blueprintVersion, model.modelSource);

  // A known custom version comes first: company version 4 is labelled "v4". Otherwise the version
  // of the active definition is used, and before setup a hint takes its place.
  function release(): string {
    if (isKnownVersion(version) && version.custom)
      return t("blueprint.customVersion", { label: `v${version.companyVersion}` });
    return active ? t("blueprint.version", { version: active.definition.version }) : t("blueprint.setupHint");
  }

  // The labels double as keys and so must differ. Saved versions include the active one, so two
  // earlier versions and an active one count as 3.
  const cells = [
    {
      label: t("blueprint.releaseDetails"),
      value: blueprintVersionText({ ...model, version }, t),
      note: release(),
    },
    {
      label: t("blueprint.navigation"),
      value: t("blueprint.localChoices", { count: Object.keys(active?.customizations ?? {}).length }),
      note: t("blueprint.independent"),
    },
    {
      label: t("blueprint.companyVersionHistory"),
      value: t("blueprint.savedVersions", { count: history.length + (active ? 1 : 0) }),
      note: t("blueprint.reviewRequired"),
    },
  ];
  return (
    <Facts variant="stacked" className="grid-cols-[repeat(auto-fit,minmax(11rem,1fr))]">
      {cells.map(({ label, value, note }) => (
        <Fact key={label} label={label}>
          {value}
          <p className="small quiet">{note}</p>
        </Fact>
      ))}
    </Facts>
  );
}
