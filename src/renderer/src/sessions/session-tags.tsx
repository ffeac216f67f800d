import { Button, LinkButton } from "@renderer/kit/button";
import { Field } from "@renderer/kit/field";
import { isImeComposing } from "@renderer/kit/ime-composing";
import { Tag } from "@renderer/kit/tag";
import { useEscape } from "@renderer/kit/use-escape";
import { useFocusAfterBusy } from "@renderer/kit/use-focus-after-busy";
import { useAppStore } from "@renderer/store/app-store";
import { useState } from "react";
import { useTranslation } from "react-i18next";

const store = useAppStore.getState;

interface SessionTagsProps {
  sessionId: string;
  canAdd: boolean;
  /** Shows the words of a change's failure; true when there are none. */
  follow(change: Promise<string | undefined>): Promise<boolean>;
}

/** A session's own tags, the one guessed from its chat, and the way to add one. */
export function SessionTags({ sessionId, canAdd, follow }: SessionTagsProps) {
  const { t } = useTranslation();
  const tags = useAppStore((state) => state.getTagsForSession(sessionId));
  const autoTag = useAppStore((state) => state.autoTags[sessionId]);
  return (
    <div className="lineup close wraps min-h-5 empty:hidden">
      {tags.map((tag) => (
        <Tag
          key={tag}
          remove={{
            label: t("sessions.tags.removeTag", { tag }),
            onRemove: () => follow(store().removeSessionTag(sessionId, tag)),
          }}
        >
          {tag}
        </Tag>
      ))}
      {autoTag && (
        <Tag
          suggested
          data-tooltip={t("sessions.tags.autoTagHint")}
          remove={{
            label: t("sessions.tags.removeAutoTag", { tag: autoTag }),
            onRemove: () => follow(store().removeAutoTag(sessionId)),
          }}
        >
          {autoTag}
        </Tag>
      )}
      {canAdd && <TagAdder onAdd={(tag) => follow(store().addSessionTag(sessionId, tag))} />}
    </div>
  );
}

function TagAdder({ onAdd }: { onAdd(tag: string): Promise<boolean> }) {
  const { t } = useTranslation();
  const [open, setOpen] = useState(false);
  const [text, setText] = useState("");
  const linkRef = useFocusAfterBusy<HTMLButtonElement>(open);
  useEscape(() => setOpen(false), open);

  async function add() {
    if (!text.trim()) return;
    if (!(await onAdd(text.trim()))) return;
    setText("");
    setOpen(false);
  }

  if (!open) {
    return (
      <LinkButton ref={linkRef} className="small on-hover" onClick={() => setOpen(true)}>
        {t("sessions.tags.addTag")}
      </LinkButton>
    );
  }
  return (
    <div className="lineup close">
      <Field
        short
        autoFocus
        className="w-36"
        aria-label={t("sessions.tags.addTag")}
        placeholder={t("sessions.tags.addPlaceholder")}
        value={text}
        onChange={(event) => setText(event.target.value)}
        onKeyDown={(event) => {
          if (event.key === "Enter" && !isImeComposing(event)) void add();
        }}
      />
      <Button onClick={add}>{t("sessions.tags.add")}</Button>
    </div>
  );
}
