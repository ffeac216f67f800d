/*
 * Draws the form that starts a linked task: a choice of repository set, a name and a mode. The
 * form holds none of these itself. It reports each change to its caller through `onChange` and
 * gets the result back as `task`. Submitting asks the store for a new task tab, and the dialog
 * closes only if that succeeds. Making and editing sets is left to the caller through `onEdit`.
 */
import { Button } from "@renderer/kit/button";
import { Checkbox } from "@renderer/kit/checkbox";
import { closeAnd } from "@renderer/kit/dialog-focus";
import { Field } from "@renderer/kit/field";
import { FormDialog } from "@renderer/kit/form-dialog";
import { useFocusAfterBusy } from "@renderer/kit/use-focus-after-busy";
import { useAppStore } from "@renderer/store/app-store";
import { focusComposer } from "@renderer/store/interface/composer-focus";
import { useAction } from "@renderer/util/use-action";
import { LINKED_TASK_MODES, type LinkedTaskOptions } from "@shared/workspaces/linked-task";
import type { RepoSet } from "@shared/workspaces/repo-set";
import { Plus } from "lucide-react";
import { useTranslation } from "react-i18next";

interface StartDialogProps {
  sets: RepoSet[];
  /**
   * Shown only while starting has no failure of its own to report.
   */
  listFailure: string | undefined;
  task: Required<LinkedTaskOptions>;
  /**
   * Carries just the field that changed, so the caller has to merge it into `task`, not replace
   * the whole.
   */
  onChange(change: Partial<LinkedTaskOptions>): void;
  /** Null for a new set. */
  onEdit(setId: string | null): void;
  onClose(): void;
}

export function StartDialog({ sets, listFailure, task, onChange, onEdit, onClose }: StartDialogProps) {
  const { t } = useTranslation();
  const { busy, failure, run } = useAction();
  const nameRef = useFocusAfterBusy<HTMLInputElement>(busy);
  // The id may be unset or belong to a set that is no longer listed; the first set then stands in.
  // With no sets at all this is undefined, which blocks submitting and puts the autofocus mark on
  // the button for a new set.
  const chosen = sets.find(({ id }) => id === task.setId) ?? sets[0];

  async function start() {
    if (chosen && (await useAppStore.getState().createLinkedTaskTab({ ...task, setId: chosen.id })))
      closeAnd(onClose, focusComposer);
  }

  return (
    <FormDialog
      unsaved={task.name !== ""}
      top
      title={t("repoSets.start.title")}
      line={t("repoSets.start.subtitle")}
      closeLabel={t("repoSets.dialog.closeAriaLabel")}
      submitLabel={t(busy ? "repoSets.start.starting" : "repoSets.start.submit")}
      busy={busy}
      locked={busy}
      invalid={!chosen}
      failure={failure ?? listFailure}
      onSubmit={() => run(start)}
      onClose={onClose}
    >
      <fieldset>
        <legend className="label">{t("repoSets.start.setLabel")}</legend>
        {!chosen && <p className="quiet">{t("repoSets.start.empty")}</p>}
        <div className="grid grid-cols-1 gap-2">
          {sets.map((set) => (
            <div key={set.id} className="lineup">
              <Option
                group="set"
                title={set.name}
                line={`${t("repoSets.start.repositoryCount", { count: set.members.length })} · ${set.members.map(({ name }) => name).join(", ")}`}
                checked={set === chosen}
                onChoose={() => onChange({ setId: set.id })}
              />
              <Button
                variant="bare"
                size="short"
                aria-label={t("repoSets.start.editSetAriaLabel", { name: set.name })}
                onClick={() => onEdit(set.id)}
              >
                {t("repoSets.start.editSet")}
              </Button>
            </div>
          ))}
        </div>
        <Button
          size="short"
          icon={Plus}
          className="mt-2"
          data-autofocus={!chosen || undefined}
          onClick={() => onEdit(null)}
        >
          {t("repoSets.start.newSet")}
        </Button>
      </fieldset>
      <Field
        ref={nameRef}
        data-autofocus
        label={t("repoSets.start.nameLabel")}
        placeholder={t("repoSets.start.namePlaceholder")}
        value={task.name}
        onChange={(event) => onChange({ name: event.target.value })}
      />
      <fieldset>
        <legend className="label">{t("repoSets.start.modeLabel")}</legend>
        <div className="grid gap-2">
          {LINKED_TASK_MODES.map((mode) => (
            <Option
              key={mode}
              group="mode"
              title={t(`repoSets.mode.${mode}.label`)}
              line={t(`repoSets.mode.${mode}.description`)}
              checked={mode === task.mode}
              onChoose={() => onChange({ mode })}
            />
          ))}
        </div>
      </fieldset>
    </FormDialog>
  );
}

interface OptionProps {
  /**
   * The radio buttons' shared `name`. The browser allows one checked button per name, so sets and
   * modes need different ones, or choosing a mode would uncheck the set.
   */
  group: string;
  title: string;
  line: string;
  checked: boolean;
  /**
   * Called when the option becomes the checked one. A radio button reports no change when it loses
   * the check, so there is no counterpart for that.
   */
  onChoose(): void;
}

function Option({ group, title, line, checked, onChoose }: OptionProps) {
  const label = (
    <>
      <span className="cut block">{title}</span>
      <span className="small quiet block wrap-anywhere">{line}</span>
    </>
  );
  // Stays controlled: the check moves only once the caller has passed down a changed `task`.
  return (
    <Checkbox
      type="radio"
      name={group}
      className="fill"
      label={label}
      checked={checked}
      onChange={onChoose}
    />
  );
}
