/*
 * Shows under a foldable heading when a person was active, as a calendar of days or as the hours
 * of one day by channel. The caller decides whether it is open, the choice of view is kept here,
 * and the days, the selected day and the filters come from the profile's store. Picking a day or a
 * filter only calls the profile, and what is drawn follows the store. Both views read the same
 * selected day, so one picked in the calendar is the one whose hours the lanes show.
 */
import { Button } from "@renderer/kit/button";
import { Select } from "@renderer/kit/select";
import { Toolbar } from "@renderer/kit/toolbar";
import { CalendarDays } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { CommsActivityCalendar } from "./activity-calendar";
import { ChannelLanes } from "./channel-lanes";
import type { Profile } from "./profile";
import { filterChoices } from "./profile-rules";

interface ActivityTimelineProps {
  profile: Profile;
  open: boolean;
  /**
   * Gets the state to go to, not the present one: a click while open passes false.
   */
  onToggle(open: boolean): void;
}

/** When the person was active: by day, or by hour and channel. */
export function ActivityTimeline({ profile, open, onToggle }: ActivityTimelineProps) {
  const { t } = useTranslation();
  // Folding hides the contents but doesn't unmount this component, so unfolding brings back the
  // view that was chosen last.
  const [mode, setMode] = useState<"calendar" | "lanes">("calendar");
  // An empty day means that none is selected: the calendar then gets undefined, and the lanes find
  // no entry and ask for one. Loading counts only while there are no days, so those already there
  // stay visible during a reload.
  const { activity, day, loading } = useStore(profile.store);
  // The heading and the calendar's squares count confirmed activity alone. With 12 confirmed and 3
  // suggested, the heading gets 12, and the 3 appear only in the line below it.
  const { days, confirmed_total: confirmed, suggested_total: suggested } = activity;
  return (
    <section className="-mt-1 grid min-w-0 content-start justify-items-start gap-3">
      <Toolbar>
        <h2>
          <Button
            variant="bare"
            className="-ml-3 font-semibold text-primary text-read"
            aria-expanded={open}
            onClick={() => onToggle(!open)}
          >
            {t("commsPerson.timelineHeading", { count: confirmed })}
            <span aria-hidden>{open ? "▾" : "▸"}</span>
          </Button>
        </h2>
        {open && (
          <div className="flex gap-1">
            <Button
              variant="bare"
              icon={CalendarDays}
              aria-pressed={mode === "calendar"}
              onClick={() => setMode("calendar")}
            >
              {t("commsPerson.calendar")}
            </Button>
            <Button variant="bare" aria-pressed={mode === "lanes"} onClick={() => setMode("lanes")}>
              {t("commsPerson.lanes")}
            </Button>
          </div>
        )}
      </Toolbar>
      {open && (
        <>
          <p className="small quiet">
            {t("commsPerson.activityBreakdown", { confirmed, suggested, zone: profile.zone })}
          </p>
          <Filters profile={profile} />
          {mode === "lanes" && <ChannelLanes day={days.find(({ date }) => date === day)} />}
          {/* Without days it says that there are none, which isn't known before. */}
          {mode === "calendar" && (days.length > 0 || !loading) && (
            <CommsActivityCalendar
              days={days.map(({ date, confirmed_count }) => ({ date, count: confirmed_count }))}
              selectedDay={day || undefined}
              onSelectDay={profile.selectDay}
            />
          )}
          {day && <Button onClick={() => profile.selectDay("")}>{t("commsPerson.clearDay")}</Button>}
        </>
      )}
    </section>
  );
}

function Filters({ profile }: { profile: Profile }) {
  const { t } = useTranslation();
  // Takes the whole state because filterChoices needs it, so the filters are drawn again at every
  // change of the store.
  const state = useStore(profile.store);
  // In both lists the empty string stands for no filter, which is why a missing feed is turned
  // into one below.
  const { channels, feeds } = filterChoices(state);
  return (
    <Toolbar>
      <Select
        aria-label={t("commsPerson.channelFilter")}
        value={state.channel}
        options={[
          { value: "", label: t("commsPerson.allChannels") },
          ...channels.map((channel) => ({ value: channel, label: channel })),
        ]}
        onChange={profile.filterChannel}
      />
      <Select
        aria-label={t("commsPerson.feedFilter")}
        value={state.feed?.id ?? ""}
        options={[
          { value: "", label: t("commsPerson.allFeeds") },
          ...feeds.map(({ id, name }) => ({ value: id, label: name })),
        ]}
        onChange={profile.filterFeed}
      />
    </Toolbar>
  );
}
