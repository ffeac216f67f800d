/*
 * Draws one voice model of the settings list, with its facts and the actions that fit its state.
 * Which version is installed and whether it is in use come from the parent as props, while
 * `useModelActivity` tells which models are busy and how far a download has come. The buttons only
 * call the functions of `model-actions`; the row keeps no copy of the result and is drawn again
 * from the props and that store.
 */
import { Button, LinkButton } from "@renderer/kit/button";
import { onFirstClick } from "@renderer/kit/first-click";
import { IconButton } from "@renderer/kit/icon-button";
import { Item } from "@renderer/kit/item";
import { Progress } from "@renderer/kit/progress";
import type { VoiceModel, VoicePrecision } from "@shared/voice/voice-models";
import type { VoiceDownloadProgress } from "@shared/voice/voice-status";
import { Check, Download, Trash2 } from "lucide-react";
import { useRef } from "react";
import { useTranslation } from "react-i18next";
import { cancelInstall, installModel, removeModel, selectModel, useModelActivity } from "./model-actions";

interface VoiceModelRowProps {
  model: VoiceModel;
  /** The version that this machine downloads. */
  precision: VoicePrecision;
  /**
   * Undefined when the model is not installed. It may differ from `precision`, and then the row
   * offers the other version beside the installed one.
   */
  installed: VoicePrecision | undefined;
  selected: boolean;
}

export function VoiceModelRow({ model, precision, installed, selected }: VoiceModelRowProps) {
  const { t } = useTranslation();
  const { busyModels, install, download } = useModelActivity();
  const installButton = useRef<HTMLButtonElement>(null);
  const busy = busyModels.includes(model.id);
  const name = t(`voice.models.${model.id}.name`);
  // The size is that of the version to download, even when another one is installed. The installed
  // precision comes last, and only if there is one.
  const facts = [
    t(model.languages === "multi" ? "settings.voice.multilingual" : "settings.voice.englishOnly"),
    t("settings.voice.sizeMb", { mb: model.approxSizeMb[precision] }),
    model.license,
    ...(installed ? [t(`settings.voice.precision.${installed}`)] : []),
  ];

  // The focus moves first, because the pressed Cancel link goes away together with the progress
  // and would take the focus with it.
  function cancel() {
    installButton.current?.focus();
    cancelInstall();
  }

  const inUse = (
    <span className="lineup close small running">
      <Check className="icon tiny" />
      {t("settings.voice.selected")}
    </span>
  );
  // With the wanted precision installed there is no install button. While another model is busy
  // the button is truly disabled; while this one is, it is only marked so, and `onFirstClick`
  // stands before the install.
  const actions = (
    <div className="lineup close">
      {installed !== precision && (
        <Button
          ref={installButton}
          size="short"
          icon={Download}
          busy={busy}
          // The pressed button keeps the focus while it works.
          aria-disabled={busy}
          disabled={!busy && busyModels.length > 0}
          onClick={onFirstClick(() => installModel(model.id, precision))}
        >
          {installed
            ? t("settings.voice.getVersion", { version: t(`settings.voice.precision.${precision}`) })
            : t("settings.voice.install")}
        </Button>
      )}
      {installed && !selected && (
        <Button size="short" onClick={() => selectModel(model.id, installed)}>
          {t("settings.voice.use")}
        </Button>
      )}
      {installed && (
        <IconButton
          icon={Trash2}
          size="short"
          label={t("settings.voice.remove")}
          disabled={busy}
          onClick={() => removeModel(model.id)}
        />
      )}
    </div>
  );

  // `install` can name this model while `download` is still missing or belongs to another one. The
  // progress is null then, and the bar shows loading text.
  return (
    <Item aria-label={name} title={name} current={selected} beside={selected && inUse} actions={actions}>
      <span className="soft">{t(model.noteKey)}</span>
      <span className="small quiet">{facts.join(" · ")}</span>
      {install?.modelId === model.id && (
        <DownloadProgress
          progress={download?.modelId === model.id ? download.progress : null}
          onCancel={cancel}
        />
      )}
    </Item>
  );
}

interface DownloadProgressProps {
  /** Null until the hub has listed the files. */
  progress: VoiceDownloadProgress | null;
  onCancel(): void;
}

function DownloadProgress({ progress, onCancel }: DownloadProgressProps) {
  const { t } = useTranslation();
  const text = progress
    ? t("settings.voice.downloading", { done: progress.completedFiles, total: progress.totalFiles })
    : t("common.loading");
  // Counts files, not bytes: 1 of 3 files gives 33. Without a list of files the bar gets no
  // figure.
  const percent = progress ? Math.round((progress.completedFiles / progress.totalFiles) * 100) : undefined;
  return (
    <>
      <Progress label={text} done={percent} />
      <div className="lineup small">
        <span className="running">{text}</span>
        <LinkButton className="end" onClick={onCancel}>
          {t("common.cancel")}
        </LinkButton>
      </div>
    </>
  );
}
