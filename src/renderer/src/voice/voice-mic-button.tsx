import { IconButton } from "@renderer/kit/icon-button";
import { NotBuiltDialog } from "@renderer/kit/not-built";
import { Mic } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import type { VoiceDictation } from "./use-voice-dictation";

export function VoiceMicButton({ disabled }: { dictation: VoiceDictation; disabled: boolean }) {
  const { t } = useTranslation();
  const [explaining, setExplaining] = useState(false);
  const label = t("chat.voice.startTitle");
  return (
    <>
      <IconButton
        icon={Mic}
        size="short"
        label={label}
        disabled={disabled}
        onClick={() => setExplaining(true)}
      />
      {explaining && <NotBuiltDialog unbuilt="dictation" name={label} onClose={() => setExplaining(false)} />}
    </>
  );
}
