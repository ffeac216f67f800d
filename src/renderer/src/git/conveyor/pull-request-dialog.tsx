import { Field, TextArea } from "@renderer/kit/field";
import { FormDialog } from "@renderer/kit/form-dialog";
import { keepText } from "@renderer/util/unsaved-text";
import { useKeptState } from "@renderer/util/use-kept-state";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import * as z from "zod/mini";
import { createPullRequest } from "./conveyor-operations";
import type { Conveyor } from "./use-conveyor";

const PULL_REQUEST_BODY_TEMPLATE = "## Summary\n\n## Verification\n";

/** Only what was written: the rest is suggested anew, as there may be further commits by the next time. */
const draftSchema = z.partial(z.object({ title: z.string(), base: z.string(), body: z.string() }));
type PullRequestDraft = z.infer<typeof draftSchema>;

export function PullRequestDialog({ conveyor, onClose }: { conveyor: Conveyor; onClose(): void }) {
  const { t } = useTranslation();
  const { checkout, status, run } = conveyor;
  /** The text is for this one, also when the agent switches to another meanwhile. */
  const [branch] = useState(status?.branch ?? undefined);
  const draftKey = `oru-desktop.pull-request:${checkout.root} ${branch}`;
  const [written, write] = useKeptState<PullRequestDraft>(draftKey, draftSchema, (kept) => kept);
  const [suggested] = useState({
    title: status?.lastCommitMessage ?? branch ?? "",
    base: status?.baseBranch ?? "",
    body: PULL_REQUEST_BODY_TEMPLATE,
  });
  const draft = { ...suggested, ...written };
  const [submitted, setSubmitted] = useState(false);
  const title = draft.title.trim();
  const bind = (field: keyof PullRequestDraft) => ({
    value: draft[field],
    onChange: ({ target }: { target: { value: string } }) =>
      write((last) => ({ ...last, [field]: target.value })),
  });

  function submit() {
    setSubmitted(true);
    if (!status || !title) return;
    const base = draft.base.trim();
    onClose();
    void run("pr", async () => {
      const feedback = await createPullRequest(checkout, {
        branch,
        title,
        body: draft.body.trim(),
        ...(base && { base }),
      });
      keepText(draftKey, null);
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
        madeUp={written?.title === undefined}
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
