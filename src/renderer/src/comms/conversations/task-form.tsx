import { Button } from "@renderer/kit/button";
import { Field } from "@renderer/kit/field";
import { Toolbar } from "@renderer/kit/toolbar";
import { MAX_TASK_TITLE } from "@shared/comms/limits";
import { type FormEvent, useEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import type { Feed } from "./feed";

/** Makes a task of a conversation, or of one message. */
export function TaskForm({ reader, source }: { reader: Feed; source: string }) {
  const { t } = useTranslation();
  const [title, setTitle] = useState("");
  const [saving, setSaving] = useState(false);
  const field = useRef<HTMLInputElement>(null);
  useEffect(() => field.current?.focus(), [source]);

  async function submit(event: FormEvent) {
    event.preventDefault();
    if (saving || !title.trim()) return;
    setSaving(true);
    const isAdded = await reader.addTask(source, title);
    setSaving(false);
    // By now the form may be for another message.
    if (isAdded) setTitle((typed) => (typed === title ? "" : typed));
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
        <Button variant="bare" onClick={() => reader.writeTask("")}>
          {t("commsPerson.close")}
        </Button>
      </Toolbar>
    </form>
  );
}
