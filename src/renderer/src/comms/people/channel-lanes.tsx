/*
 * Draws one day as a line for each channel, with its total and a strip of cells, one for each
 * hour, that are the more opaque the stronger the hour. The numbers come ready from channelLanes,
 * and without a day there is only a hint to select one.
 */
import { useTranslation } from "react-i18next";
import { channelIcon } from "../channel-icons";
import type { ActivityDay } from "./person";
import { channelLanes } from "./profile-rules";

/** The hours of a day, one line for each channel. */
export function ChannelLanes({ day }: { day?: ActivityDay }) {
  const { t } = useTranslation();
  if (!day) return <p className="quiet">{t("commsPerson.selectDay")}</p>;
  return (
    <ul aria-label={t("commsPerson.lanes")} className="grid w-full gap-3">
      {channelLanes(day).map(({ channel, count, hours }) => {
        // Needs its capital letter: JSX would take a lower-case name for an HTML element.
        const Icon = channelIcon(channel);
        return (
          <li key={channel} className="grid gap-1">
            <span className="lineup small">
              <Icon className="icon" />
              {channel} · {count}
            </span>
            <span className="grid grid-cols-24 gap-0.5">
              {hours.map(({ count, strength }, hour) => {
                // The index serves as the hour, so the list has to start at midnight and leave no
                // hour out, even an empty one. The count here is the hour's and hides the
                // channel's.
                const label = t("commsPerson.hourCount", { hour, count });
                return (
                  <span
                    key={hour}
                    role="img"
                    aria-label={label}
                    data-tooltip={label}
                    className="h-4 rounded-[2px] bg-accent"
                    style={{ opacity: strength }}
                  />
                );
              })}
            </span>
          </li>
        );
      })}
    </ul>
  );
}
