import { Button } from "@renderer/kit/button";
import { IconButton } from "@renderer/kit/icon-button";
import { Item } from "@renderer/kit/item";
import { Progress } from "@renderer/kit/progress";
import type { VoiceModel, VoicePrecision } from "@shared/voice/voice-models";
import type { VoiceDownloadProgress } from "@shared/voice/voice-status";
import { Check, Download, Trash2 } from "lucide-react";
import { useTranslation } from "react-i18next";
import { installModel, removeModel, selectModel, useModelActivity } from "./model-actions";

interface VoiceModelRowProps {
  model: VoiceModel;
  /** The version that this machine downloads. */
  precision: VoicePrecision;
  installed: VoicePrecision | undefined;
  selected: boolean;
}

export function VoiceModelRow({ model, precision, installed, selected }: VoiceModelRowProps) {
  const { t } = useTranslation();
  const { busyModels, download } = useModelActivity();
  const busy = busyModels.includes(model.id);
  const name = t(`voice.models.${model.id}.name`);
  const facts = [
    t(model.languages === "multi" ? "settings.voice.multilingual" : "settings.voice.englishOnly"),
    t("settings.voice.sizeMb", { mb: model.approxSizeMb[precision] }),
    model.license,
    ...(installed ? [t(`settings.voice.precision.${installed}`)] : []),
  ];

  const inUse = (
    <span className="lineup close small running">
      <Check className="icon tiny" />
      {t("settings.voice.selected")}
    </span>
  );
  const actions = (
    <div className="lineup close">
      {installed !== precision && (
        <Button
          size="short"
          icon={Download}
          busy={busy}
          // The pressed button keeps the focus while it works.
          aria-disabled={busy}
          disabled={!busy && busyModels.length > 0}
          onClick={() => installModel(model.id, precision)}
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

  return (
    <Item aria-label={name} title={name} current={selected} beside={selected && inUse} actions={actions}>
      <span className="soft">{t(model.noteKey)}</span>
      <span className="small quiet">{facts.join(" · ")}</span>
      {busy && download?.modelId === model.id && <DownloadProgress {...download.progress} />}
    </Item>
  );
}

function DownloadProgress({ completedFiles, totalFiles }: VoiceDownloadProgress) {
  const { t } = useTranslation();
  const text = t("settings.voice.downloading", { done: completedFiles, total: totalFiles });
  return (
    <>
      <Progress label={text} percent={Math.round((completedFiles / totalFiles) * 100)} />
      <span className="small running">{text}</span>
    </>
  );
}
