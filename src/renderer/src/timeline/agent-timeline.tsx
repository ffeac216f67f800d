/*
 * Renders the agent's events from the app store, with a count and a button that clears them, or an
 * empty state when there are none. AgentTimeline subscribes to the events, makes one time
 * formatter and hands both down to a memoised row per event. The row takes its icon, tone and
 * duration text from event-look and adds the signs for running and failed events itself.
 */
import { Badge } from "@renderer/kit/badge";
import { Button } from "@renderer/kit/button";
import { EmptyState } from "@renderer/kit/empty-state";
import { Spinner } from "@renderer/kit/spinner";
import { Section } from "@renderer/kit/tool-page";
import { useAppStore } from "@renderer/store/app-store";
import type { TimelineEvent } from "@renderer/store/chat/timeline-slice";
import { Activity, Clock } from "lucide-react";
import { memo, useMemo } from "react";
import { useTranslation } from "react-i18next";
import styles from "./agent-timeline.module.css";
import { formatDuration, getEventColor, getEventIcon } from "./event-look";

const TIME_OF_DAY = { hour: "2-digit", minute: "2-digit", second: "2-digit" } as const;

export function AgentTimeline() {
  const { t, i18n } = useTranslation();
  const events = useAppStore((state) => state.timelineEvents);
  // Kept per language, because a new formatter on each render would be a changed prop and defeat
  // the memo of TimelineEntry.
  const clock = useMemo(() => new Intl.DateTimeFormat(i18n.language, TIME_OF_DAY), [i18n.language]);
  const extra = (
    <>
      <Badge>{events.length}</Badge>
      <Button
        variant="bare"
        size="short"
        className="end"
        onClick={() => useAppStore.getState().clearTimeline()}
      >
        {t("timeline.clearButton")}
      </Button>
    </>
  );

  return (
    <Section icon={Activity} title={t("timeline.heading")} extra={extra}>
      {events.length === 0 ? (
        <EmptyState icon={Activity} title={t("timeline.emptyTitle")}>
          {t("timeline.emptyHint")}
        </EmptyState>
      ) : (
        <ol>
          {events.map((event) => (
            <TimelineEntry key={event.id} event={event} clock={clock} />
          ))}
        </ol>
      )}
    </Section>
  );
}

interface TimelineEntryProps {
  event: TimelineEvent;
  clock: Intl.DateTimeFormat;
}

/**
 * Memo compares the two props by identity, so rows whose event object stayed the same are skipped
 * when the list changes. An event must therefore be replaced, not mutated, for its row to show a
 * new status or duration.
 */
const TimelineEntry = memo(function TimelineEntry({ event, clock }: TimelineEntryProps) {
  const { t } = useTranslation();
  const { title, detail, status, timestamp, duration } = event;
  const Icon = getEventIcon(event);
  // A duration of 0 still shows, as "0ms", because it is compared with undefined; an empty detail
  // adds no line.
  return (
    <li className={styles.event}>
      <Badge variant={getEventColor(event)}>
        <Icon className="icon" />
      </Badge>
      <span className="lineup">
        <span className="cut">{title}</span>
        {status === "running" && <Spinner tiny className="text-tone" label={t("calm.working")} />}
        {status === "error" && <span className="sr">{t("missionControl.runtimeState.failed")}</span>}
      </span>
      <span className="lineup close small quiet figures">
        <Clock className="icon tiny" />
        {clock.format(timestamp)}
        {duration !== undefined && ` · ${formatDuration(duration)}`}
      </span>
      {detail && <span className="two-lines code quiet">{detail}</span>}
    </li>
  );
});
