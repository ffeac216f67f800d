import { Button } from "@renderer/kit/button";
import { Spinner } from "@renderer/kit/spinner";
import type { TextKey } from "@shared/i18n/translate";
import { FileText } from "lucide-react";
import { useLayoutEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { CopilotTurn } from "./copilot-turn";
import type { Copilot, Hindrance } from "./use-copilot";

const HINDRANCES: Record<Hindrance, TextKey> = {
  cancelled: "sefa.navigation.cancelled",
  unavailable: "sefa.navigation.unavailable",
  failed: "sefa.navigation.failed",
};

interface ConversationViewProps {
  copilot: Copilot;
  /** Puts a first question into the field. */
  onStart(text: string): void;
}

export function ConversationView({ copilot, onStart }: ConversationViewProps) {
  const { t } = useTranslation();
  const { snapshot, busy, navigation, hindrance, choose } = copilot;
  const { choices } = navigation;
  const messages = snapshot?.messages ?? [];
  const list = useRef<HTMLDivElement>(null);
  const starter = t("sefa.starter");

  const end = [messages.length, snapshot?.busy, choices.length, hindrance].join();
  useLayoutEffect(() => {
    list.current?.scrollTo({ top: list.current.scrollHeight });
  }, [end]);

  return (
    <div
      ref={list}
      className="scroll grid flex-1 grid-cols-1 content-start gap-6 p-4"
      aria-live="polite"
      aria-busy={busy}
    >
      {snapshot && messages.length === 0 && (
        <div className="grid gap-2">
          <h3 className="title">{t("sefa.welcome")}</h3>
          <p className="read soft">{t("sefa.intro")}</p>
          <Button className="mt-2 justify-self-start" onClick={() => onStart(starter)}>
            {starter}
          </Button>
        </div>
      )}
      {messages.map((message, index) => (
        <CopilotTurn key={message.id} message={message} previous={messages[index - 1]} />
      ))}
      {busy && (
        <p className="small quiet flex items-center gap-2">
          <Spinner tiny />
          {t("sefa.thinking")}
        </p>
      )}
      {choices.length > 0 && (
        <section className="grid justify-items-start gap-2">
          <h3 className="strong">{t("sefa.navigation.choose")}</h3>
          {choices.map(({ candidate, token }) => (
            <Button
              key={token}
              className="h-auto min-h-8 whitespace-normal py-1.5 text-left wrap-anywhere"
              // A page may bear the name of a view.
              icon={candidate.target.kind === "page" ? FileText : undefined}
              disabled={busy}
              onClick={() => choose(token)}
            >
              {candidate.label}
            </Button>
          ))}
        </section>
      )}
      {hindrance && <p className="quiet">{t(HINDRANCES[hindrance])}</p>}
    </div>
  );
}
