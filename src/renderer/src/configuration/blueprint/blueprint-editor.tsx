import { Button } from "@renderer/kit/button";
import { Checkbox } from "@renderer/kit/checkbox";
import { TextArea } from "@renderer/kit/field";
import { isCorrectable, OperationDialog } from "@renderer/records/operations/operation-dialog";
import { sendOperation } from "@renderer/records/operations/send-operation";
import { useBasis } from "@renderer/records/operations/use-basis";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolResult } from "@shared/records/zol-result";
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { WorkspaceCustomizationEditor } from "../customization/workspace-customization-editor";
import { type BlueprintRead, definitionOf } from "./blueprint-operation";
import { availableSourceUpgrade, blueprintReviewValues } from "./blueprint-review-values";
import { effective } from "./effective";
import { formatted } from "./json-text";

/** The workspace's own parts, or another release under them. */
export type EditorMode = "company" | "package";

interface BlueprintEditorProps {
  workspaceId: string;
  model: ZolModel;
  /** The blueprint as it was when the editor opened. */
  initial: BlueprintRead;
  mode: EditorMode;
  close(): void;
}

/** Prepares a change of the blueprint and sends it for review. */
export function BlueprintEditor({ workspaceId, model, initial, mode, close }: BlueprintEditorProps) {
  const { t } = useTranslation();
  const { blueprint } = initial.data;
  const [current] = useState(() => effective(blueprint));
  const [storedDefinition] = useState(() => formatted(definitionOf(blueprint)));
  const [definition, setDefinition] = useState(storedDefinition);
  const storedCustomizations = blueprint.active?.customizations ?? {};
  const [customizations, setCustomizations] = useState(storedCustomizations);
  const [advanced, setAdvanced] = useState<string | null>(null);
  const [upgrades, setUpgrades] = useState(false);
  const [leaving, setLeaving] = useState(false);
  const [basis, renew] = useBasis(workspaceId, initial, {
    model,
    onRenew({ data: before }, { data: after }) {
      const [old, now] = [before, after].map((data) => formatted(definitionOf(data.blueprint)));
      setDefinition((typed) => (typed === old ? (now ?? typed) : typed));
      setCustomizations((typed) => withOthers(typed, before.blueprint.active, after.blueprint.active));
    },
  });
  // The dialog is either done or can only be read.
  const ended = useRef(false);
  const upgrade = availableSourceUpgrade(model.blueprintVersion, model.modelSource);

  const isChanged = () =>
    definition !== storedDefinition ||
    advanced !== null ||
    upgrades ||
    JSON.stringify(customizations) !== JSON.stringify(storedCustomizations);

  async function review(requestId: string): Promise<ZolResult<unknown>> {
    setLeaving(false);
    ended.current = true;
    const reply = await sendOperation(workspaceId, basis, {
      requestId,
      action: "review",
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
      title={t(mode === "company" ? "blueprint.customize" : "blueprint.importUpdate")}
      hint={t(mode === "company" ? "blueprint.companyEditorHint" : "blueprint.editorHint")}
      label={t("blueprint.review")}
      save={review}
      renew={async () => {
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
          current={current}
          customizations={customizations}
          setCustomizations={setCustomizations}
          advanced={advanced}
          setAdvanced={setAdvanced}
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
            onChange={({ target }) => setDefinition(target.value)}
          />
        </>
      )}
    </OperationDialog>
  );
}

type Customized = BlueprintRead["data"]["blueprint"]["active"];

/** What was set here, with what somebody else has changed elsewhere. */
function withOthers(typed: Record<string, unknown>, before: Customized, after: Customized) {
  const old = before?.customizations ?? {};
  const isOwn = ([key, value]: [string, unknown]) => JSON.stringify(value) !== JSON.stringify(old[key]);
  return { ...after?.customizations, ...Object.fromEntries(Object.entries(typed).filter(isOwn)) };
}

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
