/*
 * Asks for a branch name and passes it to onCreate, whose promise decides what follows: success
 * closes the form, refusal keeps it open with the typed name and the reason at the field. A name
 * of spaces alone can't be submitted.
 */
import { Button } from "@renderer/kit/button";
import { cx } from "@renderer/kit/class-names";
import { Field } from "@renderer/kit/field";
import { useEscape } from "@renderer/kit/use-escape";
import { formatIpcError } from "@renderer/util/ipc-error";
import { type SubmitEvent, useState } from "react";
import { useTranslation } from "react-i18next";
import styles from "./project-branch-selector.module.css";

interface NewBranchFormProps {
  /**
   * Appears in the hint only; onCreate receives just the name.
   */
  from: string;
  busy: boolean;
  /** Rejects with the reason when git refuses. */
  onCreate(name: string): Promise<unknown>;
  onClose(): void;
}

export function NewBranchForm({ from, busy, onCreate, onClose }: NewBranchFormProps) {
  const { t } = useTranslation();
  const [name, setName] = useState("");
  const [error, setError] = useState<string | null>(null);
  const title = t("conveyor.branches.newBranchTitle");
  useEscape(onClose);

  function submit(event: SubmitEvent) {
    event.preventDefault();
    // Both handlers go to one `then`, so onClose runs only after success. While busy, a submit is
    // dropped rather than queued.
    if (!busy) onCreate(name).then(onClose, (failure) => setError(formatIpcError(failure)));
  }

  return (
    <form className={cx("popover p-4", styles.branchPopup)} aria-label={title} onSubmit={submit}>
      <Field
        autoFocus
        short
        label={title}
        hint={t("conveyor.branches.newBranchHint", { branch: from })}
        placeholder={t("conveyor.branches.newBranchPlaceholder")}
        spellCheck={false}
        value={name}
        error={error}
        onChange={(event) => {
          setName(event.target.value);
          // The refusal was about the former name, so it goes as soon as the name is edited.
          setError(null);
        }}
      />
      <div className="mt-3 flex justify-end gap-2">
        <Button onClick={onClose}>{t("common.cancel")}</Button>
        <Button type="submit" variant="primary" disabled={busy || !name.trim()}>
          {t("conveyor.branches.createBranch")}
        </Button>
      </div>
    </form>
  );
}
