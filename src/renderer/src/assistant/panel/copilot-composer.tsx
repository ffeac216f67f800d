import { exceptSecondClick } from "@renderer/kit/first-click";
import { IconButton } from "@renderer/kit/icon-button";
import { MessageForm } from "@renderer/kit/message-form";
import { ignoreSecondClick } from "@renderer/kit/second-click";
import { MAX_SEND_LENGTH } from "@shared/assistant/copilot";
import type { TextKey } from "@shared/i18n/translate";
import { AGENT_LABEL } from "@shared/permissions/permission-gate";
import { ArrowUp, Mic, Square, Volume2, VolumeOff, X } from "lucide-react";
import type { Ref } from "react";
import { useTranslation } from "react-i18next";
import type { CopilotVoiceState } from "../voice/spoken-questions";
import { SetupAlert } from "./setup-alert";
import type { Copilot } from "./use-copilot";

const VOICE_KEYS: Record<Exclude<CopilotVoiceState, "idle">, TextKey> = {
  requesting: "sefa.voice.requesting",
  listening: "sefa.voice.listening",
  transcribing: "sefa.voice.transcribing",
  empty: "sefa.voice.empty",
  error: "sefa.voice.error",
};

interface CopilotComposerProps {
  copilot: Copilot;
  field: Ref<HTMLTextAreaElement>;
}

/** Where the user types or speaks to Sefa. */
export function CopilotComposer({ copilot, field }: CopilotComposerProps) {
  const { t } = useTranslation();
  const { draft, setDraft, send, canSend, setup, failure, voice } = copilot;

  return (
    <div className="grid flex-none gap-2 px-3 pb-3">
      {voice.state !== "idle" && (
        <p className="small quiet px-1" role="status">
          {t(VOICE_KEYS[voice.state])}
        </p>
      )}
      <MessageForm
        ref={field}
        fieldClassName="max-h-40 min-h-10"
        label={t("sefa.messageLabel")}
        placeholder={t("sefa.placeholder", { name: AGENT_LABEL })}
        maxLength={MAX_SEND_LENGTH}
        value={draft}
        onType={setDraft}
        sendsWith={({ shiftKey }) => !shiftKey}
        onSend={() => void send(draft)}
      >
        <VoiceControls copilot={copilot} />
        {copilot.busy ? (
          <IconButton
            variant="stop"
            icon={Square}
            className="ml-auto"
            label={t("sefa.stop")}
            onClick={exceptSecondClick(copilot.stop)}
          />
        ) : (
          <IconButton
            type="submit"
            variant="send"
            icon={ArrowUp}
            className="ml-auto"
            label={t("sefa.send")}
            disabled={!canSend || draft.trim() === ""}
            onClickCapture={ignoreSecondClick}
          />
        )}
      </MessageForm>
      {!setup && !failure && <p className="small quiet px-1">{t("sefa.checkingSetup")}</p>}
      {setup?.error && <SetupAlert error={setup.error} credentials={setup.credentials} />}
    </div>
  );
}

function VoiceControls({ copilot }: { copilot: Copilot }) {
  const { t } = useTranslation();
  const { busy, navigation, voice, spoken, toggleSpoken } = copilot;
  const speech = navigation.status?.speech;
  const listening = voice.state === "listening";
  const waiting = voice.state === "requesting" || voice.state === "transcribing";
  const label = t(listening ? "sefa.voice.finish" : "sefa.voice.start");
  return (
    <>
      <IconButton
        icon={listening ? Square : Mic}
        label={label}
        tooltip={speech === "unconfigured" ? t("sefa.voice.unconfigured") : label}
        aria-pressed={listening}
        disabled={busy || waiting || !speech || speech === "unconfigured"}
        onClick={() => (listening ? voice.stop() : void voice.start())}
      />
      <IconButton
        icon={spoken ? Volume2 : VolumeOff}
        label={t(spoken ? "sefa.voice.mute" : "sefa.voice.speak")}
        aria-pressed={spoken}
        onClick={toggleSpoken}
      />
      {(listening || waiting) && (
        <IconButton icon={X} label={t("sefa.voice.cancel")} onClick={() => voice.cancel()} />
      )}
    </>
  );
}
