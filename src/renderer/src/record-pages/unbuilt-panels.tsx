import { Button } from "@renderer/kit/button";
import { NotBuiltDialog } from "@renderer/kit/not-built";
import { useState } from "react";
import { useTranslation } from "react-i18next";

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
