/*
 * Turns a conversation, or one message of it, into a task through the feed it is given. The typed
 * title is kept under a key made from the conversation, while the source only says what the task
 * is added to, so the text stays when the source changes. Submitting waits for the feed's answer
 * and clears the title only on success; closing clears it at once.
 */
import { Button } from "@renderer/kit/button";
import { Field } from "@renderer/kit/field";
import { Toolbar } from "@renderer/kit/toolbar";
import { useKeptText } from "@renderer/util/use-kept-state";
import { MAX_TASK_TITLE } from "@shared/comms/limits";
import { type FormEvent, useEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import type { Feed } from "./feed";

interface TaskFormProps {
  reader: Feed;
  source: string;
  /** What is typed is kept with it: the user may look something up in another one. */
  conversation: string;
}

/** Makes a task of a conversation, or of one message. */
export function TaskForm({ reader, source, conversation }: TaskFormProps) {
  const { t } = useTranslation();
  const [title, setTitle] = useKeptText(`comms:task:v1:${conversation}`);
  const [saving, setSaving] = useState(false);
  const field = useRef<HTMLInputElement>(null);
  // Puts the cursor in the field on mounting, and again when the form, still mounted, is pointed
  // at another source.
  useEffect(() => field.current?.focus(), [source]);

  async function submit(event: FormEvent) {
    event.preventDefault();
    // A second submit during a save is dropped, and so is a title of blanks alone.
    if (saving || !title.trim()) return;
    setSaving(true);
    // The title goes out as typed, outer blanks included. If "Call Ada" is sent and "Call Ada
    // back" stands there when the answer comes, the longer text stays.
    const isAdded = await reader.addTask(source, title);
    setSaving(false);
    // By now the form may be for another message.
    if (isAdded) setTitle((typed) => (typed === title ? "" : typed));
  }

  function close() {
    setTitle("");
    reader.writeTask("");
  }

  return (
    <form onSubmit={submit}>
      <Toolbar>
        <Field
          className="min-w-48 flex-1"
          ref={field}
          aria-label={t("commsHome.actionTitle")}
          placeholder={t("commsHome.actionTitle")}
          maxLength={MAX_TASK_TITLE}
          value={title}
          onChange={(event) => setTitle(event.target.value)}
        />
        <Button type="submit" busy={saving} disabled={!title.trim()}>
          {t("commsHome.addTask")}
        </Button>
        <Button variant="bare" onClick={close}>
          {t("commsPerson.close")}
        </Button>
      </Toolbar>
    </form>
  );
}
