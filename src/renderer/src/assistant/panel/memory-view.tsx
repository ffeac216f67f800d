import { Button } from "@renderer/kit/button";
import { TextArea } from "@renderer/kit/field";
import { Head } from "@renderer/kit/head";
import { IconButton } from "@renderer/kit/icon-button";
import { useAppStore } from "@renderer/store/app-store";
import { MAX_MEMORIES, MAX_MEMORY_LENGTH } from "@shared/assistant/copilot";
import { X } from "lucide-react";
import type { SyntheticEvent } from "react";
import { useTranslation } from "react-i18next";
import type { Copilot } from "./use-copilot";

/** The preferences that Sefa keeps in mind, and the way to clear the conversation. */
export function MemoryView({ copilot }: { copilot: Copilot }) {
  const { t } = useTranslation();
  const { snapshot, busy, update, memory, setMemory } = copilot;
  const { remember, forget, clear } = oruDesktop.copilot;
  const memories = snapshot?.memories ?? [];
  const canSave = snapshot && !busy && memory.trim() !== "" && memories.length < MAX_MEMORIES;

  async function save(event: SyntheticEvent) {
    event.preventDefault();
    if (!canSave) return;
    // At once, or a second click would save it again.
    setMemory("");
    if (!(await update(() => remember(memory)))) setMemory((typed) => typed || memory);
  }

  async function clearConversation() {
    const { requestConfirm } = useAppStore.getState();
    const agreed = await requestConfirm({
      title: t("sefa.clearTitle"),
      message: t("sefa.clearBody"),
      confirmLabel: t("sefa.clear"),
      danger: true,
    });
    if (agreed) await update(clear);
  }

  return (
    <div className="scroll grid flex-1 grid-cols-1 content-start gap-6 p-4">
      <section>
        <Head title={t("sefa.localMemory")} line={t("sefa.memoryHint")} />
        {memories.length === 0 && <p>{t("sefa.noMemory")}</p>}
        <ul className="grid gap-1">
          {memories.map(({ id, text }) => (
            <li key={id} className="flex items-start gap-2">
              <span className="min-w-0 flex-1 py-1 wrap-anywhere">{text}</span>
              <IconButton
                icon={X}
                size="short"
                label={t("sefa.forget")}
                disabled={busy}
                onClick={() => update(() => forget(id))}
              />
            </li>
          ))}
        </ul>
      </section>
      <form className="grid justify-items-start gap-3" onSubmit={save}>
        <TextArea
          className="w-full"
          label={t("sefa.preferenceLabel")}
          placeholder={t("sefa.preferenceExample")}
          rows={3}
          maxLength={MAX_MEMORY_LENGTH}
          value={memory}
          onChange={(event) => setMemory(event.target.value)}
        />
        <Button type="submit" variant="primary" disabled={!canSave}>
          {t("sefa.savePreference")}
        </Button>
      </form>
      <section className="grid justify-items-start gap-3">
        <p className="small quiet">{t("sefa.forgetHint")}</p>
        <Button disabled={busy || !snapshot?.messages.length} onClick={clearConversation}>
          {t("sefa.clear")}
        </Button>
      </section>
    </div>
  );
}
