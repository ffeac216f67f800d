/*
 * Edits a repository set, new or existing, as a draft that is stored only on saving. Changes of
 * the members go through the helpers of `set-members`, which build a new array and look after the
 * main role. Picking a folder is one action and saving or deleting another, each with its own busy
 * state and failure. Saving, deleting and going back all end in `onDone`, but only saving passes
 * an id along.
 */
import { Button } from "@renderer/kit/button";
import { Checkbox } from "@renderer/kit/checkbox";
import { Field } from "@renderer/kit/field";
import { FormDialog } from "@renderer/kit/form-dialog";
import { IconButton } from "@renderer/kit/icon-button";
import { useAppStore } from "@renderer/store/app-store";
import { discardQuestion } from "@renderer/store/interface/confirm-slice";
import { useAction } from "@renderer/util/use-action";
import type { RepoSet, RepoSetMember } from "@shared/workspaces/repo-set";
import { ArrowLeft, Plus, X } from "lucide-react";
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { withMain, withoutMember, withRepository } from "./set-members";

interface RepoSetDialogProps {
  /** Undefined for a new one. */
  set: RepoSet | undefined;
  /** The task that it is for is named already. */
  firm: boolean;
  /** Leads back to starting a task, with the set that was saved. */
  onDone(savedId?: string): Promise<void>;
  onClose(): void;
}

export function RepoSetDialog({ set, firm, onDone, onClose }: RepoSetDialogProps) {
  const { t } = useTranslation();
  // The set as it was when the dialog opened. The parent reads its sets again before it leaves
  // this view, which may replace the `set` prop, yet the comparison below keeps its starting
  // point.
  const [saved] = useState({ name: set?.name ?? "", members: set?.members ?? [] });
  const [name, setName] = useState(saved.name);
  const [members, setMembers] = useState(saved.members);
  // Members are compared by array identity, so an edit must build a new array to be noticed.
  // Adding a repository and removing it again still counts as a change, while a name typed back to
  // its old text does not.
  const isChanged = name !== saved.name || members !== saved.members;
  const picking = useAction();
  // Deleting runs through this action too, so its busy state disables the back and delete buttons
  // during either one.
  const saving = useAction();
  const addRef = useRef<HTMLButtonElement>(null);

  // Both failures share one place in the dialog, and the one from picking comes first there.
  // Clearing only one could leave an old message that hides a newer one.
  function clearFailures() {
    picking.setFailure(null);
    saving.setFailure(null);
  }

  function change(next: RepoSetMember[]) {
    clearFailures();
    setMembers(next);
  }

  function remove(member: RepoSetMember) {
    change(withoutMember(members, member));
    // The button that had the focus goes with its row.
    addRef.current?.focus();
  }

  async function addRepository() {
    clearFailures();
    const picked = await oruDesktop.system.openDialog({ title: t("repoSets.edit.pickFolderTitle") });
    if (!picked) return;
    // The duplicate check uses the path that the inspection returns, since that is what a member
    // stores. It also serves as the key of a row, so it has to be unique within the set.
    const folder = await oruDesktop.repoSets.inspectFolder(picked);
    if (members.some(({ sourcePath }) => sourcePath === folder.path))
      throw new Error(t("repoSets.errors.duplicateFolder", { path: folder.path }));
    // A name may have been edited while the folder was being picked and inspected. Adding to the
    // latest list keeps such edits; the `members` of this call would overwrite them.
    setMembers((latest) => withRepository(latest, folder));
  }

  async function save() {
    clearFailures();
    // A new set has no id before this call, so the returned one is what lets the start form select
    // it.
    const { id } = await oruDesktop.repoSets.save({ id: set?.id, name, members });
    await onDone(id);
  }

  // An unchanged draft leaves at once; a changed one asks first, and a refusal keeps the dialog
  // open with its entries. No id is passed, so the task's choice of a set stays as it was.
  async function goBack() {
    if (!isChanged || (await useAppStore.getState().requestConfirm(discardQuestion()))) await onDone();
  }

  async function deleteSet({ id, name }: RepoSet) {
    const confirmed = await useAppStore.getState().requestConfirm({
      title: t("repoSets.edit.deleteConfirmTitle"),
      message: t("repoSets.edit.deleteConfirmMessage", { name }),
      confirmLabel: t("common.delete"),
      danger: true,
    });
    if (confirmed) await saving.run(() => oruDesktop.repoSets.delete(id).then(() => onDone()));
  }

  const actions = (
    <>
      <Button
        variant="bare"
        icon={ArrowLeft}
        className="mr-auto -ml-3"
        disabled={saving.busy}
        onClick={goBack}
      >
        {t("repoSets.edit.back")}
      </Button>
      {set && (
        <Button variant="danger" disabled={saving.busy} onClick={() => deleteSet(set)}>
          {t("repoSets.edit.delete")}
        </Button>
      )}
    </>
  );

  return (
    <FormDialog
      firm={firm || isChanged}
      unsaved={(firm || isChanged) && !saving.busy}
      top
      title={t(set ? "repoSets.edit.editTitle" : "repoSets.edit.newTitle")}
      line={t("repoSets.edit.hint")}
      closeLabel={t("repoSets.dialog.closeAriaLabel")}
      submitLabel={t("common.save")}
      actions={actions}
      busy={saving.busy}
      failure={picking.failure ?? saving.failure}
      onSubmit={() => saving.run(save)}
      onClose={() => saving.busy || onClose()}
    >
      <Field
        data-autofocus
        label={t("repoSets.edit.nameLabel")}
        value={name}
        onChange={(event) => {
          clearFailures();
          setName(event.target.value);
        }}
      />
      <fieldset>
        <legend className="label">{t("repoSets.edit.repositoriesLabel")}</legend>
        {members.map((member, index) => (
          <MemberRow
            key={member.sourcePath}
            member={member}
            onRename={(name) => change(members.with(index, { ...member, name }))}
            onMakeMain={() => change(withMain(members, member))}
            onRemove={() => remove(member)}
          />
        ))}
        <Button
          ref={addRef}
          size="short"
          icon={Plus}
          busy={picking.busy}
          onClick={() => picking.run(addRepository)}
        >
          {t("repoSets.edit.addRepository")}
        </Button>
      </fieldset>
    </FormDialog>
  );
}

interface MemberRowProps {
  member: RepoSetMember;
  onRename(name: string): void;
  onMakeMain(): void;
  onRemove(): void;
}

/**
 * Holds no state; the parent binds each callback to this row's member. A rename replaces the
 * member object but not its `sourcePath`, so the row keeps its key and the field its focus while
 * typing.
 */
function MemberRow({ member, onRename, onMakeMain, onRemove }: MemberRowProps) {
  const { t } = useTranslation();
  return (
    <fieldset className="mb-3" aria-label={member.sourcePath}>
      <div className="lineup">
        <Field
          short
          className="fill"
          aria-label={t("repoSets.edit.repositoryNameAriaLabel")}
          value={member.name}
          onChange={(event) => onRename(event.target.value)}
        />
        <span className="ml-1" data-tooltip={t("repoSets.edit.mainTitle")}>
          <Checkbox
            type="radio"
            name="main"
            label={t("repoSets.edit.mainLabel")}
            checked={member.role === "main"}
            onChange={onMakeMain}
          />
        </span>
        <IconButton
          icon={X}
          size="short"
          label={t("repoSets.edit.removeRepositoryAriaLabel", { name: member.name })}
          onClick={onRemove}
        />
      </div>
      <p className="hint cut">{member.sourcePath}</p>
    </fieldset>
  );
}
