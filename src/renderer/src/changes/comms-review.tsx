import { Button } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { Field, TextArea } from "@renderer/kit/field";
import { Fields } from "@renderer/kit/fields";
import { LongDialog } from "@renderer/kit/long-dialog";
import { Notice } from "@renderer/kit/notice";
import { showHidden } from "@renderer/kit/show-hidden";
import { useFocusAfterBusy } from "@renderer/kit/use-focus-after-busy";
import { useKeptState } from "@renderer/util/use-kept-state";
import type { CommsDraft } from "@shared/changes/comms-drafts";
import type { IpcResult } from "@shared/ipc/ipc-result";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import * as z from "zod/mini";
import { StoppedBy } from "./stopped-by";
import { useChangeCall } from "./use-change-call";

const MESSAGE_ROWS = 14;

const listed = (recipients: string[]) => recipients.join(", ");

/** Whatever hides in the draft is spelled out, and can be deleted: the user sends what they see. */
const shown = (text: string) => showHidden(text, { editable: true });

/** The name in "Moreau, Ada <ada@example.com>", as some mail programs copy it. */
const SURNAME_FIRST = /(?<=^|[,;，；、>])[^,;，；、<>@"]+,[^,;，；、<>@"]+(?=<[^<>]*@)/g;

/** Between two recipients that were pasted as lines: the field has one line, and a blank for each break. */
const PASTED_BREAK = /(?<=@[^\s<>]+>)\s+(?=\S)|(?<=@[^\s<>,;]+)\s+(?=[^\s<("][^,;"]*@)/g;

/**
 * A name in quotes may have a comma or a semicolon, and so may that of whoever was there before. Chinese has signs of its
 * own for both.
 */
function namedIn(text: string, before: string[]): string[] {
  const names = before.map((recipient) => shown(recipient).split("<")[0]?.trim() ?? "");
  const quoted = text.match(/"[^"<]*"/g) ?? [];
  const turned = text.match(SURNAME_FIRST)?.filter((name) => {
    const [surname = "", first = ""] = name.split(",").map((part) => part.trim());
    // Two whole names are two recipients, and so is somebody who was there by name alone.
    return !(surname.includes(" ") && first.includes(" ")) && !names.includes(surname);
  });
  return [...quoted, ...names, ...(turned ?? [])]
    .reduce((marked, name) => marked.replaceAll(name, () => name.replace(/[,;，；、]/g, "\0$&")), text)
    .replace(PASTED_BREAK, ",")
    .split(/(?<!\0)[,;，；、]/)
    .map((name) => name.replaceAll("\0", "").trim())
    .filter(Boolean);
}

const editsSchema = z.object({
  recipients: z.string(),
  subject: z.string(),
  body: z.string(),
  /** The one that the user began from. */
  revision: z.number(),
});
type Edits = z.infer<typeof editsSchema>;

const editsOf = ({ recipients, subject, body, revision }: CommsDraft): Edits => ({
  recipients: shown(listed(recipients)),
  subject: shown(subject),
  body: shown(body),
  revision,
});

interface CommsReviewProps {
  draft: CommsDraft;
  close(): void;
}

/** A drafted message: the user corrects it and marks a revision as ready. Nothing is sent. */
export function CommsReview({ draft, close }: CommsReviewProps) {
  const { t } = useTranslation();
  const [saved, setSaved] = useState(draft);
  const [typed, setTyped] = useKeptState<Edits>(
    `oru-desktop.message-draft:${draft.workspaceId}:${draft.id}`,
    editsSchema,
    (kept) => kept,
  );
  const { busy, error, call } = useChangeCall();
  const type = (change: Partial<Edits>) => setTyped((last) => ({ ...(last ?? editsOf(saved)), ...change }));
  const formRef = useFocusAfterBusy<HTMLDivElement>(busy);

  const { workspaceId, id, revision, sources } = saved;
  const { recipients, subject, body, revision: expectedRevision } = typed ?? editsOf(saved);
  const isReady = saved.status === "ready";
  const isDirty =
    recipients !== listed(saved.recipients) ||
    subject !== saved.subject ||
    body !== saved.body.replaceAll("\r\n", "\n");
  const isComplete = saved.recipients.length > 0 && saved.body.trim() !== "";

  async function keep(ask: () => Promise<IpcResult<CommsDraft>>) {
    const reply = await call(ask);
    if (!reply?.ok) return;
    setSaved(reply.value);
    setTyped(() => null);
  }

  // What the user typed may be older than what the assistant has written since.
  const stoppedBy = error ?? (isDirty && expectedRevision !== revision ? "conflict" : null);
  // Once they know that, saving puts their text beside hers.
  const replaced = stoppedBy === "conflict" ? {} : { id, expectedRevision };
  const save = () =>
    keep(() =>
      oruDesktop.changes.commsSave(workspaceId, {
        ...replaced,
        recipients: namedIn(recipients, saved.recipients),
        subject,
        body,
        sources,
      }),
    );

  return (
    <LongDialog
      title={t("changes.comms")}
      line={isReady && !isDirty ? t("changes.awaitingDelivery") : t("changes.commsIntro")}
      onClose={() => {
        setTyped(() => null);
        close();
      }}
      firm
      unsaved={isDirty}
      locked={busy}
      below={
        stoppedBy ? (
          <Notice variant="bad">
            <StoppedBy error={stoppedBy} />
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
            onChange={(event) => type({ recipients: event.target.value })}
          />
          <Field
            label={t("changes.subject")}
            span="full"
            value={subject}
            onChange={(event) => type({ subject: event.target.value })}
          />
          <TextArea
            label={t("changes.body")}
            span="full"
            rows={MESSAGE_ROWS}
            value={body}
            onChange={(event) => type({ body: event.target.value })}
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
