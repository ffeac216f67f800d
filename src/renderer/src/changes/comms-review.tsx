import { Button } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { Field, TextArea } from "@renderer/kit/field";
import { Fields } from "@renderer/kit/fields";
import { LongDialog } from "@renderer/kit/long-dialog";
import { Notice } from "@renderer/kit/notice";
import { useFocusAfterBusy } from "@renderer/kit/use-focus-after-busy";
import type { CommsDraft } from "@shared/changes/comms-drafts";
import type { IpcResult } from "@shared/ipc/ipc-result";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { StoppedBy } from "./stopped-by";
import { useChangeCall } from "./use-change-call";

const MESSAGE_ROWS = 14;

const listed = (recipients: string[]) => recipients.join(", ");

const namedIn = (text: string) =>
  text
    .split(",")
    .map((name) => name.trim())
    .filter(Boolean);

interface CommsReviewProps {
  draft: CommsDraft;
  close(): void;
}

/** A drafted message: the user corrects it and marks a revision as ready. Nothing is sent. */
export function CommsReview({ draft, close }: CommsReviewProps) {
  const { t } = useTranslation();
  const [saved, setSaved] = useState(draft);
  const [recipients, setRecipients] = useState(() => listed(draft.recipients));
  const [subject, setSubject] = useState(draft.subject);
  const [body, setBody] = useState(draft.body);
  const { busy, error, call } = useChangeCall();
  const formRef = useFocusAfterBusy<HTMLDivElement>(busy);

  const { workspaceId, id, revision, sources } = saved;
  const isReady = saved.status === "ready";
  const isDirty = recipients !== listed(saved.recipients) || subject !== saved.subject || body !== saved.body;
  const isComplete = saved.recipients.length > 0 && saved.body.trim() !== "";

  async function keep(ask: () => Promise<IpcResult<CommsDraft>>) {
    const reply = await call(ask);
    if (!reply?.ok) return;
    setSaved(reply.value);
    setRecipients(listed(reply.value.recipients));
  }

  // Where the assistant has written the draft anew meanwhile, trying again saves the user's text beside hers.
  const replaced = error === "conflict" ? {} : { id, expectedRevision: revision };
  const save = () =>
    keep(() =>
      oruDesktop.changes.commsSave(workspaceId, {
        ...replaced,
        recipients: namedIn(recipients),
        subject,
        body,
        sources,
      }),
    );

  return (
    <LongDialog
      title={t("changes.comms")}
      line={isReady && !isDirty ? t("changes.awaitingDelivery") : t("changes.commsIntro")}
      onClose={close}
      firm
      unsaved={isDirty}
      locked={busy}
      below={
        error ? (
          <Notice variant="bad">
            <StoppedBy error={error} />
          </Notice>
        ) : (
          isDirty && <Notice>{t("changes.readyReset")}</Notice>
        )
      }
      status={t("changes.revision", { revision })}
      actions={
        <>
          <Button disabled={busy || !isDirty} onClick={save}>
            {t("changes.saveDraft")}
          </Button>
          <Button
            variant="primary"
            disabled={busy || isDirty || isReady || !isComplete}
            onClick={() => keep(() => oruDesktop.changes.commsReady(workspaceId, { id, revision }))}
          >
            {t("changes.ready")}
          </Button>
        </>
      }
    >
      <div ref={formRef} tabIndex={-1} className="outline-none">
        <Fields disabled={busy}>
          <Field
            label={t("changes.recipients")}
            span="full"
            value={recipients}
            onChange={(event) => setRecipients(event.target.value)}
          />
          <Field
            label={t("changes.subject")}
            span="full"
            value={subject}
            onChange={(event) => setSubject(event.target.value)}
          />
          <TextArea
            label={t("changes.body")}
            span="full"
            rows={MESSAGE_ROWS}
            value={body}
            onChange={(event) => setBody(event.target.value)}
          />
        </Fields>
        {sources.length > 0 && (
          <Disclosure title={t("changes.sources")} className="mt-4">
            <pre className="code wrap-anywhere whitespace-pre-wrap">{JSON.stringify(sources, null, 2)}</pre>
          </Disclosure>
        )}
      </div>
    </LongDialog>
  );
}
