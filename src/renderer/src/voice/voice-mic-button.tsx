import { IconButton } from "@renderer/kit/icon-button";
import { Toast } from "@renderer/kit/toast";
import { useAppStore } from "@renderer/store/app-store";
import { focusComposer } from "@renderer/store/interface/composer-focus";
import { isFormOpen } from "@renderer/util/open-forms";
import { VOICE_NEEDS_GPU_ERROR } from "@shared/voice/voice-device";
import { Mic, Square } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
import { useTranslation } from "react-i18next";
import type { VoiceDictation } from "./use-voice-dictation";
import { onVoiceShortcut, type VoiceShortcutCommand } from "./voice-shortcuts";
import { useSetUpRequested } from "./voice-status-store";

const FAILURE_TOAST_MS = 10_000;

const LABEL_KEYS = {
  idle: "chat.voice.startTitle",
  recording: "chat.voice.stopTitle",
  transcribing: "chat.voice.transcribing",
} as const;

export function VoiceMicButton({ dictation, disabled }: { dictation: VoiceDictation; disabled: boolean }) {
  const { t } = useTranslation();
  const { setCurrentView } = useAppStore.getState();
  const { phase, ready, error } = dictation;
  const recording = phase === "recording";
  const needsSetUp = !ready && phase === "idle";
  // An open microphone can always be closed.
  const locked = disabled && !recording;

  function run(command: VoiceShortcutCommand) {
    if (command === "release") return dictation.release();
    // The chat would come forward, in place of an open form and what the user has typed there.
    if (locked || (phase === "idle" && isFormOpen())) return;
    if (needsSetUp) {
      useSetUpRequested.setState(true);
      return setCurrentView("settings");
    }
    // A key never opens the microphone behind another view, where nothing would show it.
    if (phase === "idle") setCurrentView("chat");
    dictation[command]();
  }
  /** The user goes on in the message: the next key would press the button again. */
  function press() {
    run("toggle");
    if (!needsSetUp) focusComposer();
  }
  const onCommand = useEffectEvent(run);
  useEffect(() => onVoiceShortcut((command) => onCommand(command)), []);

  const label = t(needsSetUp ? "chat.voice.setUpTitle" : LABEL_KEYS[phase]);
  const reason = error === VOICE_NEEDS_GPU_ERROR ? t("chat.voice.needsGpu") : error;
  const failure = reason === null ? null : t("chat.voice.errorTitle", { error: reason });
  return (
    <>
      <IconButton
        icon={recording ? Square : Mic}
        size="short"
        className={recording ? "text-bad motion-safe:animate-pulse *:fill-current" : undefined}
        label={label}
        tooltip={failure && ready && phase !== "transcribing" ? failure : label}
        busy={phase === "transcribing"}
        disabled={locked}
        onClick={press}
      />
      {failure && <FailureToast key={failure} text={failure} />}
    </>
  );
}

/** Whoever dictates by key would never see the button's tooltip. */
function FailureToast({ text }: { text: string }) {
  const [closed, setClosed] = useState(false);
  if (closed) return null;
  return (
    <Toast variant="bad" timeoutMs={FAILURE_TOAST_MS} onClose={() => setClosed(true)}>
      {text}
    </Toast>
  );
}
