/*
 * Shows an add button for an entity that has `creation`, and nothing for one without it. A click
 * opens NotBuiltDialog under the button's own label.
 */
import { Button } from "@renderer/kit/button";
import { NotBuiltDialog } from "@renderer/kit/not-built";
import type { ZolEntity } from "@shared/records/zol-model";
import { Plus } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";

/** Adds a record of an entity, where the model allows it. */
export function CreateRecordButton({ entity }: { entity: ZolEntity }) {
  const { t } = useTranslation();
  const [open, setOpen] = useState(false);
  const label = t("zolCreate.add", { entity: entity.label });
  // Comes after the hooks, which must run on every render whether or not the button shows.
  if (!entity.creation) return null;
  return (
    <>
      <Button icon={Plus} onClick={() => setOpen(true)}>
        {label}
      </Button>
      {open && <NotBuiltDialog unbuilt="record-creation" name={label} onClose={() => setOpen(false)} />}
    </>
  );
}
