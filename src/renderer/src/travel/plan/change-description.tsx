import { showHidden } from "@renderer/kit/show-hidden";
import type { PlanChange } from "@shared/records/trip-operation-state";
import { ArrowUpRight, Minus, Pencil, Plus } from "lucide-react";
import { useTranslation } from "react-i18next";
import { changeSummary } from "./change-summary";

const ICONS = { add: Plus, remove: Minus, amend: Pencil };

interface ChangeDescriptionProps {
  change: PlanChange;
  /** Opens the changed item. */
  onOpen?(): void;
}

/** One change of a trip's plan, with what is not known about its cost. */
export function ChangeDescription({ change, onOpen }: ChangeDescriptionProps) {
  const { t } = useTranslation();
  const { operation = "amend", title } = change;
  const Icon = ICONS[operation];
  return (
    <div className="grid gap-0.5 wrap-anywhere">
      <p className="lineup items-start">
        <Icon className="icon mt-0.5 text-dim" />
        <PlanItemTitle title={showHidden(title)} onOpen={onOpen} />
      </p>
      <p className="soft">{changeSummary(change, t)}</p>
      <p className="small quiet">
        {t(operation === "remove" ? "tripOps.unknownCancellationCost" : "tripOps.unknownCost")}
      </p>
    </div>
  );
}

/** The name of a plan item: a link where there is a record to open. */
export function PlanItemTitle({ title, onOpen }: { title: string; onOpen?(): void }) {
  if (!onOpen) return <strong className="font-medium">{title}</strong>;
  return (
    <button type="button" className="name-link" onClick={() => onOpen()}>
      {title}
      <ArrowUpRight className="icon tiny ml-1 inline text-dim" />
    </button>
  );
}
