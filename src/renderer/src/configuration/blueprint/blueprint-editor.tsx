/*
 * Lets the user draft a change of the blueprint in a dialog and sends it off as a request for a
 * review; nothing is applied here. The draft starts from the read the editor was opened on, split
 * into editable parts by `storedParts`. When the basis is renewed, `withNewerParts` combines the
 * opened, typed and newer parts, so that the user's work is carried over. The `ended` ref and
 * `isChanged` together decide whether closing has to ask first.
 */
import { Button } from "@renderer/kit/button";
import { Checkbox } from "@renderer/kit/checkbox";
import { TextArea } from "@renderer/kit/field";
import { isCorrectable, OperationDialog } from "@renderer/records/operations/operation-dialog";
import { sendOperation } from "@renderer/records/operations/send-operation";
import { useBasis } from "@renderer/records/operations/use-basis";
import { withNewer } from "@renderer/util/with-newer";
import type { WorkspaceBlueprint } from "@shared/records/workspace-blueprint";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolResult } from "@shared/records/zol-result";
import { canonicalChange } from "@shared/util/canonical";
import { isObject } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import type { BlueprintCustomizations } from "../customization/customization-draft";
import { WorkspaceCustomizationEditor } from "../customization/workspace-customization-editor";
import { type BlueprintRead, definitionOf } from "./blueprint-operation";
import { availableSourceUpgrade, blueprintReviewValues } from "./blueprint-review-values";
import { effective, partAt } from "./effective";
import { formatted } from "./json-text";

/** The workspace's own parts, or another release under them. */
export type EditorMode = "company" | "package";

interface BlueprintEditorProps {
  workspaceId: string;
  model: ZolModel;
  /** The blueprint as it was when the editor opened. */
  initial: BlueprintRead;
  /**
   * Chooses the controls only. Both modes send the definition and the customizations together.
   */
  mode: EditorMode;
  close(): void;
}

/** Prepares a change of the blueprint and sends it for review. */
export function BlueprintEditor({ workspaceId, model, initial, mode, close }: BlueprintEditorProps) {
  const { t } = useTranslation();
  // Kept apart from `fields`, so merging a newer read does not touch it and `isChanged` has to
  // check it separately.
  const [upgrades, setUpgrades] = useState(false);
  const [leaving, setLeaving] = useState(false);
  // Both callbacks work on whole `BlueprintParts`: one derives them from a read, the other
  // reconciles the three versions of them.
  const { basis, renew, fields, setFields } = useBasis(workspaceId, initial, {
    model,
    fieldsOf: storedParts,
    merge: withNewerParts,
  });
  const { inForce, definition, customizations, advanced } = fields;
  // Builds on the latest fields and not on those of this render, so edits in quick succession do
  // not overwrite each other.
  const change = (changes: Partial<BlueprintParts>) => setFields((typed) => ({ ...typed, ...changes }));
  // The dialog is either done or can only be read.
  const ended = useRef(false);
  // Null unless the verified version is known and has an update available, in which case the
  // checkbox is not offered.
  const upgrade = availableSourceUpgrade(model.blueprintVersion, model.modelSource);

  // Compares text, so undoing an edit by hand makes the draft unchanged again, while different
  // spacing in the JSON counts as a change.
  const isChanged = () => upgrades || JSON.stringify(fields) !== JSON.stringify(storedParts(basis));

  // `ended` is set before sending, so closing during the request or after it does not ask about
  // unsaved work. A refusal the user can correct takes it back, because the draft matters again.
  async function review(requestId: string): Promise<ZolResult<unknown>> {
    setLeaving(false);
    ended.current = true;
    const reply = await sendOperation(workspaceId, basis, {
      requestId,
      action: "review",
      // Parsing waits until the values are asked for, as `JSON.parse` throws on unfinished text.
      // Advanced text wins over the visual controls whenever it is not null, even when it is
      // empty. The resolutions start empty, since conflicts are decided later in the review.
      values: () =>
        blueprintReviewValues(
          JSON.parse(definition),
          advanced === null ? customizations : JSON.parse(advanced),
          {},
          upgrades ? upgrade?.id : undefined,
        ),
    });
    if (!reply.ok && isCorrectable(reply)) ended.current = false;
    return reply;
  }

  return (
    <OperationDialog
      workspaceId={workspaceId}
      title={t(mode === "company" ? "blueprint.customize" : "blueprint.importUpdate")}
      hint={t(mode === "company" ? "blueprint.companyEditorHint" : "blueprint.editorHint")}
      label={t("blueprint.review")}
      save={review}
      renew={async () => {
        // Null means that there is nothing left to edit, so closing no longer asks. Any other
        // answer, even an empty list, puts the draft back under that question.
        const names = await renew();
        ended.current = names === null;
        return names;
      }}
      close={() => (ended.current || !isChanged() ? close() : setLeaving(true))}
      asksOnClose
      footerAction={leaving && <Leaving onStay={() => setLeaving(false)} onLeave={close} />}
    >
      {mode === "company" ? (
        <WorkspaceCustomizationEditor
          model={model}
          current={inForce}
          customizations={customizations}
          change={(edit) => setFields((typed) => ({ ...typed, customizations: edit(typed.customizations) }))}
          advanced={advanced}
          setAdvanced={(text) => change({ advanced: text })}
        />
      ) : (
        <>
          {upgrade && (
            <div data-span="full">
              <Checkbox
                checked={upgrades}
                onChange={setUpgrades}
                label={t("blueprint.sourceUpgradeReview", { label: upgrade.label })}
              />
              <p className="hint">{t("blueprint.publishedSourceUpgradeHint")}</p>
            </div>
          )}
          <TextArea
            label={t("blueprint.packageJson")}
            span="full"
            code
            rows={18}
            value={definition}
            onChange={({ target }) => change({ definition: target.value })}
          />
        </>
      )}
    </OperationDialog>
  );
}

/**
 * The parts are merged and compared as one value, so a field added here also needs its place in
 * `storedParts` and `withNewerParts`.
 */
interface BlueprintParts {
  inForce: WorkspaceBlueprint;
  /** As JSON. */
  definition: string;
  /**
   * Keyed by path: either "experience" or a section and an entry joined by a dot.
   */
  customizations: BlueprintCustomizations;
  /** The customizations as the user writes them in JSON; null while the visual controls are in charge. */
  advanced: string | null;
}

/**
 * Before the first setup there is no active blueprint, so the definition is the suggestion and the
 * customizations are empty. `advanced` starts as null, which puts the visual controls in charge.
 */
const storedParts = ({ data: { blueprint } }: BlueprintRead): BlueprintParts => ({
  inForce: effective(blueprint),
  definition: formatted(definitionOf(blueprint)),
  customizations: blueprint.active?.customizations ?? {},
  advanced: null,
});

/** What was set here, with what somebody else has changed elsewhere. */
function withNewerParts(
  opened: BlueprintParts,
  typed: BlueprintParts,
  newer: BlueprintParts,
): BlueprintParts {
  // Only advanced text that holds a JSON object can be merged. Null or half-written text is kept
  // as it is.
  const written = parseJson(typed.advanced ?? "");
  return {
    inForce: newer.inForce,
    definition: withNewerJson(opened.definition, typed.definition, newer.definition),
    customizations: withNewerCustomizations(opened, typed.customizations, newer),
    advanced: isObject(written) ? formatted(withNewerCustomizations(opened, written, newer)) : typed.advanced,
  };
}

/** A part that was customized here has changed from what was in force, which need not have been customized before. */
function withNewerCustomizations(
  opened: BlueprintParts,
  typed: BlueprintCustomizations,
  newer: BlueprintParts,
): BlueprintCustomizations {
  // Fills each path with the value in force and then lays the stored customizations over it. A
  // first customization of a path thus has something to be compared with.
  const complete = ({ inForce, customizations }: BlueprintParts, paths: string[]) => ({
    ...Object.fromEntries(paths.map((path) => [path, partAt(inForce, path)])),
    ...customizations,
  });
  const paths = Object.keys(typed);
  const before = complete(opened, paths);
  // Only paths edited here are filled in on the newer side. If somebody else removed a
  // customization that was left alone here, filling it in would turn the value in force into a
  // customization and hide the removal.
  const changed = paths.filter((path) => canonicalChange([typed[path]]) !== canonicalChange([before[path]]));
  return withNewer(before, typed, complete(newer, changed));
}

/** A text that is no JSON yet stays as it was typed. */
function withNewerJson(...versions: [opened: string, typed: string, newer: string]): string {
  // A merged text is formatted anew, so the user's own spacing gives way to two-space indentation.
  const [opened, typed, newer] = versions.map(parseJson);
  return typed === undefined ? versions[1] : formatted(withNewer(opened, typed, newer));
}

/**
 * Leaving calls the editor's own `close` directly and so skips the check that brought up this
 * question.
 */
function Leaving({ onStay, onLeave }: { onStay(): void; onLeave(): void }) {
  const { t } = useTranslation();
  return (
    <div role="alert" className="lineup wraps basis-full">
      <p className="fill">{t("customization.unsaved")}</p>
      <Button onClick={onStay}>{t("customization.keepEditing")}</Button>
      <Button variant="danger" onClick={onLeave}>
        {t("customization.discardDraft")}
      </Button>
    </div>
  );
}
