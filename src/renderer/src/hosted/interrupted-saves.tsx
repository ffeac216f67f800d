/*
 * Lists the saves that were interrupted, each under the time it was created, with a button that
 * passes its id to the caller. It neither resumes nor removes anything itself: a row goes away
 * when the caller supplies a list without it.
 */
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { Item, Items } from "@renderer/kit/item";
import { localTime } from "@renderer/util/local-time";
import type { PendingHostedRequest } from "@shared/hosted/hosted-requests";
import { useTranslation } from "react-i18next";

interface InterruptedSavesProps {
  saves: PendingHostedRequest[];
  disabled: boolean;
  onResume(id: string): void;
}

export function InterruptedSaves({ saves, disabled, onResume }: InterruptedSavesProps) {
  // The language in use also formats the times, so they match the surrounding text.
  const { t, i18n } = useTranslation();
  return (
    <div className="my-4">
      <Head of="group" title={t("hosted.pending", { count: saves.length })} line={t("hosted.resumeHint")} />
      <Items ruled>
        {saves.map(({ id, createdAt }) => (
          <Item
            key={id}
            title={localTime(createdAt, i18n.language)}
            actions={
              <Button size="short" disabled={disabled} onClick={() => onResume(id)}>
                {t("hosted.resume")}
              </Button>
            }
          />
        ))}
      </Items>
    </div>
  );
}
