/*
 * Offers recording, choosing an earlier recording, playing, saving again and transcribing. The
 * state is in `explanation.store`, and these components show it and call the methods of
 * `explanation`. Two values must be kept apart: `recording` is the sound at hand, which may be
 * unsaved, and `audio` is the saved source.
 */
import { Button, LinkButton } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import { SelectField } from "@renderer/kit/select-field";
import { Toolbar } from "@renderer/kit/toolbar";
import { Mic, Square } from "lucide-react";
import { useEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import type { FeedbackProps } from "./explanation";
import { MAX_RECORDING_MB } from "./sound-recorder";

/** Recording an explanation, or taking one that was recorded before. */
export function SpokenExplanation({ explanation, disabled, run }: FeedbackProps) {
  const { t } = useTranslation();
  const { isRecording, recording, recordings } = useStore(explanation.store);
  // Stopping is called directly and not through `run`, unlike starting. An empty list of
  // recordings still shows the choice, with its placeholder alone; only a list that was not
  // fetched hides it. The notice about a full recording names 9 as its limit, from 9,000,000
  // bytes.
  return (
    <>
      <Toolbar>
        <Button
          icon={isRecording ? Square : Mic}
          disabled={disabled}
          onClick={() => (isRecording ? explanation.stopRecording() : run(explanation.record))}
        >
          {isRecording ? t("topics.stopRecording") : t("topics.record")}
        </Button>
        <Button disabled={disabled || isRecording} onClick={() => run(explanation.listRecordings)}>
          {t("topics.chooseRecording")}
        </Button>
      </Toolbar>
      {recordings && <RecordingChoice explanation={explanation} />}
      {recording && <Player sound={recording.sound} />}
      {recording?.isFull && (
        <Notice variant="warn">{t("errors.attachments.tooLarge", { limit: MAX_RECORDING_MB })}</Notice>
      )}
      <SavedState {...{ explanation, disabled, run }} />
    </>
  );
}

function RecordingChoice({ explanation }: Pick<FeedbackProps, "explanation">) {
  const { t } = useTranslation();
  const { recordings, audio } = useStore(explanation.store);
  const known = recordings ?? [];
  // A recording without a title is listed under its id.
  const options = known.map((recording) => ({
    value: recording.source_id,
    label: recording.title || recording.source_id,
  }));
  function choose(id: string) {
    // The placeholder has an empty id, which matches nothing here, so picking it leaves the store
    // as it was.
    const chosen = known.find(({ source_id }) => id && source_id === id);
    if (chosen) explanation.choose(chosen);
  }
  return (
    <SelectField
      label={t("topics.chooseRecording")}
      value={audio?.source_id ?? ""}
      options={[{ value: "", label: t("topics.chooseRecording") }, ...options]}
      onChange={choose}
    />
  );
}

function Player({ sound }: { sound: Blob }) {
  const { t } = useTranslation();
  const player = useRef<HTMLAudioElement>(null);
  // An object URL holds on to its sound until it is revoked. Making it in an effect pairs each one
  // with a cleanup: a new sound or leaving the page revokes the old URL. Made during rendering, it
  // would pile up with every render.
  useEffect(() => {
    const url = URL.createObjectURL(sound);
    if (player.current) player.current.src = url;
    return () => URL.revokeObjectURL(url);
  }, [sound]);
  // biome-ignore lint/a11y/useMediaCaption: what was said is written below
  return <audio ref={player} controls aria-label={t("topics.playRecording")} />;
}

/**
 * Both notices can show at once, as they depend on different values: an unsaved `recording` offers
 * another try, a present `audio` confirms the save. Transcribing is offered only for ids that
 * begin with "topic-audio:", so "topic-audio:17" has the link and "mail:17" does not.
 */
function SavedState({ explanation, disabled, run }: FeedbackProps) {
  const { t } = useTranslation();
  const { audio, recording } = useStore(explanation.store);
  return (
    <>
      {recording && !recording.isSaved && (
        <Notice
          variant="warn"
          action={
            <LinkButton disabled={disabled} onClick={() => run(explanation.saveRecording)}>
              {t("topics.retrySave")}
            </LinkButton>
          }
        >
          {t("topics.unsavedRecording")}
        </Notice>
      )}
      {audio && (
        <Notice
          variant="good"
          action={
            audio.source_id.startsWith("topic-audio:") && (
              <LinkButton disabled={disabled} onClick={() => run(explanation.transcribe)}>
                {t("topics.transcribe")}
              </LinkButton>
            )
          }
        >
          {t("topics.audioSaved")}
        </Notice>
      )}
    </>
  );
}
