import { Button } from "@renderer/kit/button";
import { TextArea } from "@renderer/kit/field";
import { Fields } from "@renderer/kit/fields";
import { Notice } from "@renderer/kit/notice";
import { SelectField } from "@renderer/kit/select-field";
import { Toolbar } from "@renderer/kit/toolbar";
import { useKeptFocus } from "@renderer/kit/use-kept-focus";
import { useCall } from "@renderer/util/use-call";
import { useKeptState } from "@renderer/util/use-kept-state";
import { type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import { MAX_CORRECTION_LENGTH, type ZolCommand } from "@shared/records/zol-command";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { type FormEvent, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import * as z from "zod/mini";

const CORRECTION = "relationship.correct";

const correctionSchema = z.object({
  /** The one that the user saw when they began. */
  revision: z.string(),
  values: z.object({
    statement: z.string(),
    status: z.enum(["confirmed", "dismissed", "done", "review"]),
    review_note: z.string(),
  }),
});
type Correction = z.infer<typeof correctionSchema>;
type Values = Correction["values"];

const begun = ({ revision, values }: ZolRecord): Correction => ({
  revision,
  values: {
    statement: String(values.statement ?? ""),
    status: "confirmed",
    review_note: String(values.review_note ?? ""),
  },
});

export function canCorrect({ commands }: ZolModel, { entity }: ZolReference): boolean {
  return commands?.some((command) => command.id === CORRECTION && command.entity === entity) ?? false;
}

interface ZolCorrectionEditorProps {
  workspaceId: string;
  record: ZolRecord;
  /** Offers no new correction, but keeps one that was begun. */
  offline?: boolean;
}

/** Lets the user correct a single fact. Give it the record's identity as its key. */
export function ZolCorrectionEditor({ workspaceId, record, offline }: ZolCorrectionEditorProps) {
  const { t } = useTranslation();
  const [correction, change] = useKeptState<Correction>(
    `oru-desktop.correction:${workspaceId}:${zolIdentity(record.reference)}`,
    correctionSchema,
    (kept) => kept,
  );
  const container = useRef<HTMLDivElement>(null);
  useKeptFocus(container, () => container.current?.querySelector<HTMLElement>("textarea, button"));
  return (
    <div ref={container}>
      {correction === null ? (
        !offline && <Button onClick={() => change(() => begun(record))}>{t("zol.correctFact")}</Button>
      ) : (
        <CorrectionForm
          workspaceId={workspaceId}
          record={record}
          correction={correction}
          onEdit={(edited) => change((last) => last && { ...last, values: { ...last.values, ...edited } })}
          close={() => change(() => null)}
        />
      )}
    </div>
  );
}

interface CorrectionFormProps extends Omit<ZolCorrectionEditorProps, "offline"> {
  correction: Correction;
  onEdit(change: Partial<Values>): void;
  close(): void;
}

function CorrectionForm({ workspaceId, record, correction, onEdit, close }: CorrectionFormProps) {
  const { t } = useTranslation();
  const { revision, values } = correction;
  // The same request may be repeated; an edit makes it another one.
  const [requestId, setRequestId] = useState<string>(() => crypto.randomUUID());
  const { busy, error, call } = useCall();

  function edit(change: Partial<Values>) {
    onEdit(change);
    setRequestId(crypto.randomUUID());
  }

  async function submit(event: FormEvent) {
    event.preventDefault();
    if (!values.statement.trim()) return;
    const reply = await call(() =>
      oruDesktop.zol.command(workspaceId, {
        command: CORRECTION,
        reference: record.reference as ZolCommand["reference"],
        expectedRevision: revision,
        requestId,
        values,
      }),
    );
    if (reply?.ok) close();
  }

  return (
    <form className="grid gap-3" onSubmit={submit}>
      <Fields disabled={busy}>
        <TextArea
          label={t("zol.statement")}
          span="full"
          required
          maxLength={MAX_CORRECTION_LENGTH}
          value={values.statement}
          onChange={({ target }) => edit({ statement: target.value })}
        />
        <SelectField<Values["status"]>
          label={t("zol.reviewDecision")}
          value={values.status}
          options={[
            { value: "confirmed", label: t("zol.confirmed") },
            { value: "dismissed", label: t("zol.dismissed") },
            { value: "done", label: t("zol.completed") },
            { value: "review", label: t("zol.needsReview") },
          ]}
          onChange={(status) => edit({ status })}
        />
        <TextArea
          label={t("zol.correctionReason")}
          span="full"
          maxLength={MAX_CORRECTION_LENGTH}
          value={values.review_note}
          onChange={({ target }) => edit({ review_note: target.value })}
        />
      </Fields>
      {error && (
        <Notice variant="bad">
          {t(error === "model-changed" ? "zol.correctionConflict" : "zol.correctionFailed")}
        </Notice>
      )}
      <Toolbar>
        <Button type="submit" busy={busy} disabled={!values.statement.trim()}>
          {t("zol.saveCorrection")}
        </Button>
        <Button variant="bare" disabled={busy} onClick={close}>
          {t("zol.cancelCorrection")}
        </Button>
      </Toolbar>
    </form>
  );
}
