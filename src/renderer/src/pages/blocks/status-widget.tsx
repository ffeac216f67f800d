import { Button } from "@renderer/kit/button";
import { Checkbox } from "@renderer/kit/checkbox";
import { SelectField } from "@renderer/kit/select-field";
import { Toolbar } from "@renderer/kit/toolbar";
import { localTime } from "@renderer/util/local-time";
import { CONTENT_MODEL } from "@shared/content/content-model";
import type { ContentWidget } from "@shared/content/types";
import type { TextKey } from "@shared/i18n/translate";
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import type { ContentProps } from "../snapshot-store";

const CLOCK_INTERVAL_MS = 5_000;

function feedState({ error, observedAt }: ContentWidget, now: number): TextKey {
  if (error) return "workspaceContent.refreshFailed";
  if (observedAt === null) return "workspaceContent.noObservation";
  return now - observedAt > CONTENT_MODEL.staleAfterMs
    ? "workspaceContent.stale"
    : "workspaceContent.current";
}

function useClock(): number {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), CLOCK_INTERVAL_MS);
    return () => clearInterval(timer);
  }, []);
  return now;
}

/** The simulated feed of a sample store, which the host refreshes by itself. */
export function StatusWidget({
  snapshot: { widget },
  busy,
  command,
}: Pick<ContentProps, "snapshot" | "busy" | "command">) {
  return widget && <StatusFeed widget={widget} busy={busy} command={command} />;
}

interface StatusFeedProps extends Pick<ContentProps, "busy" | "command"> {
  widget: ContentWidget;
}

function StatusFeed({ widget, busy, command }: StatusFeedProps) {
  const { t, i18n } = useTranslation();
  const now = useClock();
  const { enabled, scenario } = widget;
  const time = (at: number | null) =>
    at === null
      ? t("workspaceContent.never")
      : localTime(at, i18n.language, { dateStyle: "medium", timeStyle: "medium" });

  return (
    <section className="grid gap-3">
      <Toolbar>
        <div>
          <p className="small quiet">{t("workspaceContent.simulatedFeed")}</p>
          <p className="strong" role="status">
            {t(feedState(widget, now))}
          </p>
          <p className="quiet">{t("workspaceContent.updateCount", { count: widget.sequence })}</p>
        </div>
        <Button className="end" disabled={busy} onClick={() => command({ type: "refresh" })}>
          {t("workspaceContent.refresh")}
        </Button>
      </Toolbar>
      <p className="small quiet">
        {t("workspaceContent.observedAt", { date: time(widget.observedAt) })}
        <br />
        {t("workspaceContent.checkedAt", { date: time(widget.checkedAt) })}
      </p>
      <fieldset className="grid justify-items-start gap-3" disabled={busy}>
        <Checkbox
          label={t("workspaceContent.autoRefresh")}
          checked={enabled}
          onChange={(checked) => command({ type: "widget", enabled: checked, scenario })}
        />
        <SelectField
          label={t("workspaceContent.scenario")}
          value={scenario}
          options={[
            { value: "normal", label: t("workspaceContent.scenarioNormal") },
            { value: "stale", label: t("workspaceContent.scenarioStale") },
            { value: "failure", label: t("workspaceContent.scenarioFailure") },
          ]}
          onChange={(chosen) => command({ type: "widget", enabled, scenario: chosen })}
        />
      </fieldset>
      <p className="small quiet">{t("workspaceContent.scheduleDescription")}</p>
    </section>
  );
}
