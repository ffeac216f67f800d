import { Button } from "@renderer/kit/button";
import { NotBuiltDialog } from "@renderer/kit/not-built";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import type { RecordPanel } from "./record-panel-rows";

/** The panels of a record that the application doesn't have yet. */
export const UNBUILT_PANELS = {
  "client-people": { unbuilt: "record-people", label: "workspacePeople.people" },
  "trip-people": { unbuilt: "record-people", label: "tripPage.people" },
  "person-trips": { unbuilt: "record-people", label: "workspaceHub.trips" },
} as const satisfies Partial<Record<RecordPanel, object>>;

/** The way to the page that is written about a record. */
export function RecordPageShortcut() {
  const { t } = useTranslation();
  const [open, setOpen] = useState(false);
  const label = t("workspaceHub.linkPage");
  return (
    <>
      <Button onClick={() => setOpen(true)}>{label}</Button>
      {open && <NotBuiltDialog unbuilt="record-page-link" name={label} onClose={() => setOpen(false)} />}
    </>
  );
}
