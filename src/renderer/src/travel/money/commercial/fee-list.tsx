/*
 * Lists a trip's fees with their price, basis and status, and offers buttons to add or open one.
 * It holds no fee state: FeeList passes clicks to its callbacks, and the parent decides what
 * opening a fee leads to. FeeItem turns the raw values of a fee into readable text with the help
 * of the model and feeMoney. Whatever renderCollection returns for a fee becomes the children of
 * its item.
 */
import { Badge } from "@renderer/kit/badge";
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { IconButton } from "@renderer/kit/icon-button";
import { Item, Items } from "@renderer/kit/item";
import { useKeptFocus } from "@renderer/kit/use-kept-focus";
import { own } from "@renderer/records/display-value";
import type { ZolModel } from "@shared/records/zol-model";
import { isFeeLocked, type TripFee } from "@shared/travel/trip-commercial";
import { ArrowUpRight, Pencil, Plus } from "lucide-react";
import { type ReactNode, useRef } from "react";
import { useTranslation } from "react-i18next";
import { feeMoney } from "./fee-money";

interface FeeListProps {
  model: ZolModel;
  fees: TripFee[];
  /**
   * When false, the add button is left out rather than disabled.
   */
  canAdd: boolean;
  /** Nothing else has to be done before a fee is added. */
  isNext: boolean;
  onAdd(): void;
  /** Changes the fee, or shows where it is settled. */
  onOpen(fee: TripFee): void;
  /**
   * Without it, or when it returns nothing for a fee, the item leaves out the wrapper below its
   * facts.
   */
  renderCollection?(fee: TripFee): ReactNode;
}

/** What the advisor charges for the trip. */
export function FeeList({ model, fees, canAdd, isNext, onAdd, onOpen, renderCollection }: FeeListProps) {
  const { t } = useTranslation();
  const section = useRef<HTMLElement>(null);
  const heading = useRef<HTMLHeadingElement>(null);
  // The heading is passed through a function because its ref is still null during the first
  // render. It is a suitable target since it stays in place whether the list is empty or not.
  useKeptFocus(section, () => heading.current);
  return (
    <section ref={section}>
      <Head title={t("tripFlow.fees")} titleRef={heading}>
        {canAdd && (
          <Button variant={isNext ? "primary" : undefined} icon={Plus} onClick={onAdd}>
            {t("tripFlow.addFee")}
          </Button>
        )}
      </Head>
      {fees.length === 0 ? (
        <p className="quiet">{t("commercial.noFees")}</p>
      ) : (
        <Items ruled>
          {fees.map((fee) => (
            <FeeItem key={fee.reference.recordId} model={model} fee={fee} onOpen={() => onOpen(fee)}>
              {renderCollection?.(fee)}
            </FeeItem>
          ))}
        </Items>
      )}
    </section>
  );
}

interface FeeItemProps {
  model: ZolModel;
  fee: TripFee;
  onOpen(): void;
  children: ReactNode;
}

function FeeItem({ model, fee, onOpen, children }: FeeItemProps) {
  const { t, i18n } = useTranslation();
  const { title, values } = fee;
  const isHourly = values.billing_basis === "hourly";
  // Changes only the icon and label here: an arrow for viewing or a pencil for editing. The click
  // calls onOpen either way.
  const isLocked = isFeeLocked(fee);
  const statuses = own(model.entities.find(({ key }) => key === "fee")?.fields ?? {}, "status")?.options;
  // The model's label for the status key comes first. A status the model doesn't list, or a model
  // without a status field, falls back to the stored value, and an empty result hides the text.
  const status = statuses?.find(({ key }) => key === values.status)?.label ?? values.status;
  // The first fact is always text, since an unknown price becomes the missing-information message.
  // The second is falsy for a fixed fee or without estimated hours, and is filtered out before
  // joining, so no stray separator is left.
  const facts = [
    feeMoney(values, model.currency, t, i18n.language) ?? t("travelOps.missingInformation"),
    isHourly && values.estimated_hours && t("commercial.hoursEstimate", { hours: values.estimated_hours }),
  ];
  return (
    <Item
      title={title}
      beside={
        <>
          <Badge>{t(isHourly ? "tripFlow.hourly" : "tripFlow.fixed")}</Badge>
          {Boolean(status) && <span className="small quiet">{String(status)}</span>}
        </>
      }
      actions={
        <IconButton
          icon={isLocked ? ArrowUpRight : Pencil}
          label={t(isLocked ? "commercial.viewFee" : "commercial.editFee", { name: title })}
          className="self-start"
          onClick={onOpen}
        />
      }
    >
      <span>{facts.filter(Boolean).join(" · ")}</span>
      {children && <div className="mt-2">{children}</div>}
    </Item>
  );
}
