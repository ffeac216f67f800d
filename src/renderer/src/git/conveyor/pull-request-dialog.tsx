import { Field, TextArea } from "@renderer/kit/field";
import { FormDialog } from "@renderer/kit/form-dialog";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { createPullRequest } from "./conveyor-operations";
import type { Conveyor } from "./use-conveyor";

const PULL_REQUEST_BODY_TEMPLATE = "## Summary\n\n## Verification\n";

interface PullRequestDraft {
  title: string;
  base: string;
  body: string;
}

/** By folder and branch: what the user wrote for a pull request that isn't created yet. */
const unsentDrafts = new Map<string, PullRequestDraft>();

export function PullRequestDialog({ conveyor, onClose }: { conveyor: Conveyor; onClose(): void }) {
  const { t } = useTranslation();
  const { checkout, status, run } = conveyor;
  const place = `${checkout.root} ${status?.branch}`;
  const [draft, setDraft] = useState(
    unsentDrafts.get(place) ?? {
      title: status?.lastCommitMessage ?? status?.branch ?? "",
      base: status?.baseBranch ?? "",
      body: PULL_REQUEST_BODY_TEMPLATE,
    },
  );
  const [submitted, setSubmitted] = useState(false);
  const title = draft.title.trim();
  const bind = (field: keyof PullRequestDraft) => ({
    value: draft[field],
    onChange({ target }: { target: { value: string } }) {
      const changed = { ...draft, [field]: target.value };
      unsentDrafts.set(place, changed);
      setDraft(changed);
    },
  });

  function submit() {
    setSubmitted(true);
    if (!status || !title) return;
    const base = draft.base.trim();
    unsentDrafts.set(place, draft);
    onClose();
    void run("pr", async () => {
      const feedback = await createPullRequest(checkout, {
        title,
        body: draft.body.trim(),
        ...(base && { base }),
      });
      unsentDrafts.delete(place);
      return feedback;
    });
  }

  return (
    <FormDialog
      firm
      title={t("conveyor.dialog.prTitle")}
      closeLabel={t("conveyor.dialog.closeAriaLabel")}
      submitLabel={t("conveyor.createPrButton")}
      onSubmit={submit}
      onClose={onClose}
    >
      <Field
        label={t("conveyor.dialog.titleLabel")}
        error={submitted && !title ? t("conveyor.errors.prTitleRequired") : null}
        data-autofocus
        {...bind("title")}
      />
      <Field
        label={t("conveyor.dialog.baseBranchLabel")}
        placeholder={t("conveyor.dialog.baseBranchPlaceholder")}
        spellCheck={false}
        {...bind("base")}
      />
      <TextArea label={t("conveyor.dialog.descriptionLabel")} rows={7} resizable {...bind("body")} />
    </FormDialog>
  );
}
