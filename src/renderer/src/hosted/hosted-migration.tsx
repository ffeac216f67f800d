/*
 * Lets the user review what a workspace holds on this device, choose rows and a destination, and
 * copy them to the hosted service. A review fetches the inventory and preselects the rows that may
 * move; the controls for the import appear only then. The import first deals with unsaved pages,
 * which can change the inventory, and then sends the selection along with the revision it was
 * based on. The receipt that comes back shows the result and blocks another import until the next
 * review.
 */
import { Badge } from "@renderer/kit/badge";
import { Button } from "@renderer/kit/button";
import { Checkbox } from "@renderer/kit/checkbox";
import { Disclosure } from "@renderer/kit/disclosure";
import { Notice } from "@renderer/kit/notice";
import { Segments } from "@renderer/kit/segments";
import { useCall } from "@renderer/util/use-call";
import type {
  MigrationInventory,
  MigrationReceipt,
  MigrationSelection,
} from "@shared/hosted/migration-inventory";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { saveUnsavedPages } from "./save-unsaved-pages";

interface HostedMigrationProps {
  workspaceId: string;
  /** The signed-in account has a private space. */
  personal: boolean;
}

/** Copies what a workspace keeps on this device to the hosted service. */
export function HostedMigration({ workspaceId, personal }: HostedMigrationProps) {
  const { t } = useTranslation();
  const [inventory, setInventory] = useState<MigrationInventory>();
  const [selected, setSelected] = useState<string[]>([]);
  // Starts as "personal" even for an account without a private space. `hasTarget` is false then,
  // and the import stays disabled until the user picks "agency".
  const [visibility, setVisibility] = useState<MigrationSelection["visibility"]>("personal");
  const [archive, setArchive] = useState(false);
  // While this is set the import button is disabled, so the same selection isn't sent twice by
  // another click.
  const [receipt, setReceipt] = useState<MigrationReceipt>();
  const { busy, error, call } = useCall();

  // Reads the inventory anew and starts the selection over, so choices made since the last review
  // are lost.
  async function review() {
    const reply = await call(() => oruDesktop.hosted.inventory(workspaceId));
    // After a failure the earlier inventory, selection and receipt all stay as they were.
    if (!reply?.ok) return;
    setInventory(reply.value);
    // Preselects every row that isn't excluded: of a, b and c with b excluded, the selection
    // becomes a and c.
    setSelected(reply.value.rows.filter(({ excluded }) => !excluded).map(({ id }) => id));
    // A new inventory makes the import available again, so the receipt of the last one has to go.
    setReceipt(undefined);
  }

  // `reviewed` is the inventory that was on screen at the click. It goes to `saveUnsavedPages`,
  // but the migration itself uses the one that comes back.
  async function migrate(reviewed: MigrationInventory) {
    // No page of an archived workspace can be saved any more, whether it has moved or not.
    const left = archive ? reviewed.rows.map(({ id }) => id) : selected;
    // Saving and migrating share one `call`, so that they count as a single operation for `busy`
    // and `error`.
    const reply = await call(async () => {
      const { inventory: current, goesOn } = await saveUnsavedPages(workspaceId, reviewed, left);
      // Set before the check below, so that the list shows the current state even when the
      // migration doesn't go on.
      setInventory(current);
      // Stopping here isn't a failure: the reply is ok but has no value, so neither an error nor a
      // receipt appears.
      if (!goesOn) return { ok: true as const, value: undefined };
      // Taken from the returned inventory, since the revision in `reviewed` may be older than the
      // pages just saved.
      const { sourceRevision } = current;
      return oruDesktop.hosted.migrate(workspaceId, { sourceRevision, ids: selected, visibility, archive });
    });
    if (reply?.ok) setReceipt(reply.value);
  }

  // The agency is open to any account as a destination, the personal space only to one that has
  // it.
  const hasTarget = visibility === "agency" || personal;
  return (
    <Disclosure title={t("hosted.migration")}>
      <div className="grid justify-items-start gap-4">
        <p className="soft">{t("hosted.migrationHint")}</p>
        <Button disabled={busy} onClick={review}>
          {t("hosted.inventory")}
        </Button>
        {inventory && (
          <>
            <div>
              <span className="label" aria-hidden>
                {t("hosted.server")}
              </span>
              <Segments<MigrationSelection["visibility"]>
                label={t("hosted.server")}
                value={visibility}
                options={[
                  { value: "personal", label: t("hosted.personal"), disabled: !personal },
                  { value: "agency", label: t("hosted.agency") },
                ]}
                onChange={setVisibility}
              />
            </div>
            {inventory.archived && <Notice>{t("hosted.migrationArchived")}</Notice>}
            {inventory.recordCount > 0 && (
              <p className="quiet">{t("hosted.migrationRecords", { count: inventory.recordCount })}</p>
            )}
            <InventoryRows inventory={inventory} selected={selected} disabled={busy} onChange={setSelected} />
            <Checkbox
              label={t("hosted.archive")}
              checked={archive}
              disabled={
                busy || inventory.rows.some(({ id, excluded }) => !excluded && !selected.includes(id))
              }
              onChange={setArchive}
            />
            <Button
              variant="primary"
              disabled={busy || selected.length === 0 || inventory.archived || !!receipt || !hasTarget}
              onClick={() => migrate(inventory)}
            >
              {t("hosted.importSelected")}
            </Button>
          </>
        )}
        {receipt && (
          <Notice variant="good">
            {t("hosted.migrationComplete", { count: receipt.ids.length, revisions: receipt.revisions })}
          </Notice>
        )}
        {error && <Notice variant="bad">{t("hosted.error")}</Notice>}
      </div>
    </Disclosure>
  );
}

interface InventoryRowsProps {
  inventory: MigrationInventory;
  selected: string[];
  disabled: boolean;
  onChange(selected: string[]): void;
}

/**
 * Keeps no selection of its own: each change hands the parent a new array. With a and c selected,
 * clearing a passes on just c, and checking it again gives c, a. Excluded rows remain listed with
 * a badge but can't be checked, and in an archived workspace no row can.
 */
function InventoryRows({ inventory, selected, disabled, onChange }: InventoryRowsProps) {
  const { t } = useTranslation();
  return (
    <ul className="scroll max-h-64 w-full">
      {inventory.rows.map(({ id, name, excluded }) => (
        <li key={id} className="flex items-center gap-2 py-0.5">
          <Checkbox
            className="min-w-0 flex-1"
            label={<span className="cut block">{name}</span>}
            checked={selected.includes(id)}
            disabled={disabled || excluded || inventory.archived}
            onChange={(wanted) =>
              onChange(wanted ? [...selected, id] : selected.filter((other) => other !== id))
            }
          />
          {excluded && <Badge>{t("hosted.migrationExcluded")}</Badge>}
        </li>
      ))}
    </ul>
  );
}
