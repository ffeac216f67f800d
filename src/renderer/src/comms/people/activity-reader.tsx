/*
 * Shows one call or voice memo, loaded by its id when the reader opens and again when another
 * event takes its place, with a form to make a task of it. Name, time and channel come from the
 * event and show at once; the reply brings a memo's transcript and status, or a call's direction
 * and length. A failed load and a failed task share one notice. The form handles its own text and
 * tells the reader only whether a save worked.
 */
import { Button } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { Field } from "@renderer/kit/field";
import { Head } from "@renderer/kit/head";
import { Notice } from "@renderer/kit/notice";
import { Toolbar } from "@renderer/kit/toolbar";
import { Waiting } from "@renderer/kit/waiting";
import { keepText } from "@renderer/util/unsaved-text";
import { useKeptText } from "@renderer/util/use-kept-state";
import { useStaleGuard } from "@renderer/util/use-stale-guard";
import { MAX_TASK_TITLE } from "@shared/comms/limits";
import { ArrowLeft } from "lucide-react";
import { type FormEvent, useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { channelIcon } from "../channel-icons";
import type { requestComms } from "../request";
import { time } from "../times";
import { type PersonEvent, type Spoken, spokenReply } from "./person";

/**
 * Parsing null gives a reply in full shape with nothing read, so the parts below need no null
 * checks before the answer or after a failure. The schema has to go on accepting null, or loading
 * this module would throw.
 */
const UNREAD = spokenReply.parse(null);

interface ActivityReaderProps {
  event: PersonEvent;
  request: typeof requestComms;
  onBack(): void;
}

/** One call or one voice memo. */
export function ActivityReader({ event, request, onBack }: ActivityReaderProps) {
  const { t } = useTranslation();
  const { id, channel, feed_name, at } = event;
  const isMemo = event.kind === "recording";
  const [reply, setReply] = useState<Spoken | null>(null);
  const [failed, setFailed] = useState(false);
  const [taskFailed, setTaskFailed] = useState(false);
  const guard = useStaleGuard();
  useEffect(() => {
    // Asked again when the answer arrives: a late one, for an event that has been replaced since,
    // then changes nothing.
    const isNewest = guard.begin();
    // The reader may stay mounted for a new id, so what the previous event left is cleared here.
    // The task form needs no such step, as its key makes it start afresh.
    setReply(null);
    setFailed(false);
    setTaskFailed(false);
    request({ kind: isMemo ? "memoShow" : "callShow", id }).then(
      (loaded) => isNewest() && setReply(spokenReply.parse(loaded)),
      () => isNewest() && setFailed(true),
    );
  }, [guard, request, id, isMemo]);

  const { item, processing } = reply ?? UNREAD;
  const Icon = channelIcon(channel);
  // The event's time is shown in the user's own zone, or in UTC where the browser names none.
  const zone = Intl.DateTimeFormat().resolvedOptions().timeZone || "UTC";
  return (
    <article aria-label={t("commsPerson.activityReader")} className="grid gap-4">
      <Head
        of="tab"
        className="mb-0"
        lead={<Icon className="icon text-quiet" />}
        title={feed_name}
        line={<p className="small quiet">{time(at, zone)}</p>}
      >
        <Button variant="bare" size="short" icon={ArrowLeft} onClick={onBack}>
          {t("commsPerson.backToFeeds")}
        </Button>
      </Head>
      {(failed || taskFailed) && <Notice variant="bad">{t("commsPerson.readerUnavailable")}</Notice>}
      {!failed && !reply && <Waiting>{t("commsPerson.loadingFeed")}</Waiting>}
      {isMemo ? <Memo processing={processing} /> : <Call event={event} item={item} />}
      <TaskForm key={id} id={id} request={request} onSent={(isSaved) => setTaskFailed(!isSaved)} />
      <Disclosure variant="slight" title={t("commsPerson.details")}>
        <p className="code small wrap-anywhere">{id}</p>
      </Disclosure>
    </article>
  );
}

/**
 * The status is shown as it came, without translation, and left out when empty.
 */
function Memo({ processing: { status, transcript } }: Pick<Spoken, "processing">) {
  const { t } = useTranslation();
  return (
    <div className="grid gap-2">
      <p className="read whitespace-pre-wrap wrap-anywhere">
        {transcript || t("commsPerson.transcriptUnavailable")}
      </p>
      {status && <p className="small quiet">{status}</p>}
    </div>
  );
}

function Call({ event, item }: { event: PersonEvent; item: Spoken["item"] }) {
  const { t } = useTranslation();
  // The reply goes before the event, and an empty direction or a length of 0 counts as not given:
  // 0 seconds in the reply beside 42 in the event shows 42.
  const direction = item.direction || event.direction;
  const seconds = item.duration_seconds || event.duration_seconds;
  return (
    <p className="read">
      {[direction, t("commsPerson.callDuration", { seconds })].filter(Boolean).join(" · ")}
    </p>
  );
}

interface TaskFormProps {
  id: string;
  request: typeof requestComms;
  onSent(isSaved: boolean): void;
}

/** Makes a task of the call or memo. What is typed is kept with it: the user may look something up elsewhere. */
function TaskForm({ id, request, onSent }: TaskFormProps) {
  const { t } = useTranslation();
  // The prefix is the same as in the task form for conversations, so only the id keeps their texts
  // apart.
  const key = `comms:task:v1:${id}`;
  const [title, setTitle] = useKeptText(key);
  const [saving, setSaving] = useState(false);
  const [saved, setSaved] = useState(false);

  async function submit(event: FormEvent) {
    event.preventDefault();
    if (saving || !title.trim()) return;
    setSaving(true);
    // Whoever comes back meanwhile would add it a second time.
    keepText(key, null);
    // The kept copy is gone by now, but the field still shows the title, so a failure loses
    // nothing that is on screen.
    try {
      await request({ kind: "actionCreate", id, title });
      setTitle("");
      setSaved(true);
      onSent(true);
    } catch {
      // The text stays the same, yet the call matters: the kept copy was dropped before the
      // request, and passing the title through its setter is what keeps it again. The function
      // form takes the latest text, with whatever was typed during the wait.
      setTitle((typed) => typed);
      onSent(false);
    }
    setSaving(false);
  }

  // Typing takes the note of success away, which would otherwise seem to speak of the new title.
  function write(text: string) {
    setTitle(text);
    setSaved(false);
  }
  return (
    <form onSubmit={submit}>
      <Toolbar>
        <Field
          className="min-w-48 flex-1"
          aria-label={t("commsHome.actionTitle")}
          placeholder={t("commsHome.actionTitle")}
          maxLength={MAX_TASK_TITLE}
          value={title}
          onChange={(event) => write(event.target.value)}
        />
        <Button type="submit" disabled={saving || !title.trim()}>
          {t("commsHome.addTask")}
        </Button>
      </Toolbar>
      {saved && (
        <Notice variant="good" slim className="mt-2">
          {t("commsHome.taskSaved")}
        </Notice>
      )}
    </form>
  );
}
