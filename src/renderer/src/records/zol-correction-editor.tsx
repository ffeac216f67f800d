/*
 * Shows a button that begins a correction of one record, and then the form for it. The correction
 * lives in kept state in the outer component; the form changes it only through callbacks and sends
 * it as a command together with the revision it was based on. When the answer says that the record
 * has moved on, the form reads it again, rebases the correction on the newer revision and lists
 * what changed. Saving or cancelling sets the kept state back to null, which brings the button
 * back.
 */
import { Button } from "@renderer/kit/button";
import { TextArea } from "@renderer/kit/field";
import { Fields } from "@renderer/kit/fields";
import { Notice } from "@renderer/kit/notice";
import { SelectField } from "@renderer/kit/select-field";
import { Toolbar } from "@renderer/kit/toolbar";
import { useKeptFocus } from "@renderer/kit/use-kept-focus";
import { useCall } from "@renderer/util/use-call";
import { useKeptState } from "@renderer/util/use-kept-state";
import { withNewer } from "@renderer/util/with-newer";
import { type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import type { TextKey } from "@shared/i18n/translate";
import { MAX_CORRECTION_LENGTH, type ZolCommand } from "@shared/records/zol-command";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { type FormEvent, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import * as z from "zod/mini";
import { isOvertaken } from "./operations/operation-dialog";
import { Overtaken } from "./operations/operation-outcome";
import { changedTexts } from "./operations/use-basis";
import { SignInNotice } from "./sign-in-notice";

const CORRECTION = "relationship.correct";

const valuesSchema = z.object({
  statement: z.string(),
  status: z.enum(["confirmed", "dismissed", "done", "review"]),
  review_note: z.string(),
});
type Values = z.infer<typeof valuesSchema>;

/** What somebody else has decided. */
const DECISIONS = new Map<unknown, TextKey>([
  ["confirmed", "tripOps.confirmed"],
  ["dismissed", "zol.dismissed"],
  ["done", "zol.completed"],
  ["review", "zol.needsReview"],
]);

/**
 * What is kept has to match this shape. An entry without "opened" is still valid, and its readers
 * fall back to other values.
 */
const correctionSchema = z.object({
  /** The one that the correction is made to, and what the form began with there. */
  revision: z.string(),
  opened: z.optional(valuesSchema),
  values: valuesSchema,
});
type Correction = z.infer<typeof correctionSchema>;

/**
 * Takes the record's revision along with its texts, since both must come from the same reading.
 * Missing texts become empty strings. The decision starts as "confirmed" even if the record says
 * "dismissed".
 */
function begun({ revision, values }: ZolRecord): Correction {
  const opened: Values = {
    statement: String(values.statement ?? ""),
    status: "confirmed",
    review_note: String(values.review_note ?? ""),
  };
  return { revision, opened, values: opened };
}

/**
 * A model without a list of commands allows no correction, and one that lists the command for
 * another entity doesn't count either.
 */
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
  // The key holds both workspace and record, so corrections begun on different records don't
  // overwrite each other.
  const [correction, change] = useKeptState<Correction>(
    `oru-desktop.correction:${workspaceId}:${zolIdentity(record.reference)}`,
    correctionSchema,
    (kept) => kept,
  );
  const container = useRef<HTMLDivElement>(null);
  // The selector takes the first match in document order: the statement's text area while the form
  // is open, otherwise the button that begins a correction.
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
          onNewer={({ values, ...newer }) =>
            change(
              (last) => last && { ...newer, values: withNewer(last.opened ?? values, last.values, values) },
            )
          }
          close={() => change(() => null)}
        />
      )}
    </div>
  );
}

interface CorrectionFormProps extends Omit<ZolCorrectionEditorProps, "offline"> {
  correction: Correction;
  /**
   * Takes only the fields that changed. The parent lays them over the latest kept values, so an
   * edit of the reason leaves the statement alone.
   */
  onEdit(change: Partial<Values>): void;
  /** Somebody else has changed the fact: a correction as it would begin now. */
  onNewer(newer: Correction): void;
  close(): void;
}

function CorrectionForm({ workspaceId, record, correction, onEdit, onNewer, close }: CorrectionFormProps) {
  const { t } = useTranslation();
  // Without a kept starting point, the present values serve as one, so the comparison in renew has
  // something to start from.
  const { revision, values, opened = values } = correction;
  // The same request may be repeated; an edit makes it another one.
  const [requestId, setRequestId] = useState<string>(() => crypto.randomUUID());
  const { busy, error, call } = useCall();
  /** What somebody else has changed, once the form stands on that. */
  const [overtakenBy, setOvertakenBy] = useState<string[] | null>(null);

  function textsOf({ statement, review_note }: Values, { values: { status } }: ZolRecord) {
    // The form begins with a decision of its own, whatever the record's is.
    const decision = DECISIONS.get(status);
    // The translated labels serve as keys, so that changedTexts can name the changed fields to the
    // user. A status missing from DECISIONS gives an empty text.
    return {
      [t("zol.statement")]: statement,
      [t("zol.reviewDecision")]: decision ? t(decision) : "",
      [t("zol.correctionReason")]: review_note,
    };
  }

  // Moves the correction to the record's present revision and returns the labels of what changed.
  // If the read fails or the revision is still the same, it returns null and leaves the correction
  // as it was, and submit then shows the ordinary notice.
  async function renew() {
    const reply = await oruDesktop.zol.record(workspaceId, record.reference);
    if (!reply.ok || reply.value.record.revision === revision) return null;
    const newer = begun(reply.value.record);
    onNewer(newer);
    // The next attempt carries another revision and perhaps other values, so it may not pass as a
    // repeat of the refused request.
    setRequestId(crypto.randomUUID());
    // Compares what the form began with, what the record holds now and what the user had entered.
    // "opened" and "values" are still those of the render that submitted, as onNewer changes only
    // later renders.
    return changedTexts(
      textsOf(opened, record),
      textsOf(newer.values, reply.value.record),
      textsOf(values, record),
    );
  }

  // Each edit has to go through here and not straight to onEdit, or changed values would be sent
  // under the id of an earlier request.
  function edit(change: Partial<Values>) {
    onEdit(change);
    setRequestId(crypto.randomUUID());
  }

  async function submit(event: FormEvent) {
    event.preventDefault();
    // The browser's "required" check accepts a statement of spaces alone, so the trimmed text is
    // tested here too.
    if (!values.statement.trim()) return;
    // Cleared before the call, so that a list from an earlier attempt isn't shown beside the error
    // of this one.
    setOvertakenBy(null);
    const reply = await call(async () => {
      const answer = await oruDesktop.zol.command(workspaceId, {
        command: CORRECTION,
        reference: record.reference as ZolCommand["reference"],
        expectedRevision: revision,
        requestId,
        values,
      });
      // The answer is returned only after the renewal has ended. If renewing throws, the list
      // stays null and the original refusal is still what the call reports.
      if (!answer.ok && isOvertaken(answer)) setOvertakenBy(await renew().catch(() => null));
      return answer;
    });
    // After a failure the form stays open with its values. Submitting again without an edit or a
    // renewal sends the same request id.
    if (reply?.ok) close();
  }

  // Only null means that nothing was overtaken: an empty list still shows the overtaken message in
  // place of the other notices. Both need an error, so neither is seen once a call has succeeded.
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
      {error && overtakenBy && <Overtaken by={overtakenBy} />}
      {error && !overtakenBy && (
        <SignInNotice workspaceId={workspaceId} error={error}>
          <Notice variant="bad">
            {t(error === "model-changed" ? "zol.correctionConflict" : "zol.correctionFailed")}
          </Notice>
        </SignInNotice>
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
