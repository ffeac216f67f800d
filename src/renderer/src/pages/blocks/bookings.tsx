import { Button } from "@renderer/kit/button";
import { Field } from "@renderer/kit/field";
import { Select } from "@renderer/kit/select";
import { Table, TableRow } from "@renderer/kit/table";
import type { ContentBooking } from "@shared/content/types";
import { EARLIEST_DAY } from "@shared/util/calendar-day";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import type { ContentProps } from "../snapshot-store";

/** The store's bookings, with their PDF confirmations. */
export function Bookings({ snapshot, busy, canWrite, command, run }: ContentProps) {
  const { t } = useTranslation();
  const save = ({ revision, ...booking }: ContentBooking, change: Partial<ContentBooking>) =>
    command({ ...booking, ...change, type: "save-booking", expectedRevision: revision });

  return (
    <Table label={t("workspaceContent.bookings")}>
      <thead>
        <tr>
          <th>{t("workspaceContent.booking")}</th>
          <th>{t("workspaceContent.date")}</th>
          <th>{t("workspaceContent.status")}</th>
          <th>{t("contentLibrary.files")}</th>
        </tr>
      </thead>
      <tbody>
        {snapshot.bookings.map((booking) => (
          <TableRow key={booking.id} name={booking.name}>
            <td>
              <DayField
                label={`${t("workspaceContent.date")}: ${booking.name}`}
                day={booking.date}
                disabled={busy}
                onChange={(date) => save(booking, { date })}
              />
            </td>
            <td>
              <Select
                short
                aria-label={`${t("workspaceContent.bookingStatus")}: ${booking.name}`}
                disabled={busy}
                value={booking.status}
                options={[
                  { value: "planned", label: t("workspaceContent.planned") },
                  { value: "confirmed", label: t("workspaceContent.confirmed") },
                ]}
                onChange={(status) => save(booking, { status })}
              />
            </td>
            <td>
              {canWrite && (
                <Button
                  size="short"
                  disabled={busy}
                  onClick={() => run(() => oruDesktop.content.import(snapshot.workspaceId, booking.id))}
                >
                  {t("workspaceContent.addPdf")}
                </Button>
              )}
            </td>
          </TableRow>
        ))}
      </tbody>
    </Table>
  );
}

interface DayFieldProps {
  label: string;
  day: string;
  disabled: boolean;
  onChange(day: string): unknown;
}

/** A day picked from the calendar counts at once. While one is typed, each key makes another day, so it waits. */
function DayField({ label, day, disabled, onChange }: DayFieldProps) {
  const [typed, setTyped] = useState<string | null>(null);

  function choose(chosen: string | null) {
    setTyped(null);
    if (chosen && chosen >= EARLIEST_DAY && chosen !== day) onChange(chosen);
  }

  return (
    <Field
      short
      type="date"
      aria-label={label}
      disabled={disabled}
      value={typed ?? day}
      onKeyDown={({ key }) => (key === "Enter" ? choose(typed) : setTyped(typed ?? day))}
      onChange={({ target }) => (typed === null ? choose(target.value) : setTyped(target.value))}
      onBlur={() => choose(typed)}
    />
  );
}
