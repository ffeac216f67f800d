import { Head } from "@renderer/kit/head";
import { Steps } from "@renderer/kit/steps";
import { OperationDialog } from "@renderer/records/operations/operation-dialog";
import { sendOperation } from "@renderer/records/operations/send-operation";
import { useBasis } from "@renderer/records/operations/use-basis";
import type { PlanChange, TripOrder } from "@shared/records/trip-operation-state";
import type { ZolModel } from "@shared/records/zol-model";
import type { TripOperationState } from "@shared/records/zol-operations";
import { nextTripPlanVersion } from "@shared/travel/trip-presentation";
import { type RefObject, useEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import {
  draftedIn,
  initialItem,
  itemKindLabel,
  itemKinds,
  itemTexts,
  itemValues,
  LONG_ITEM_TEXTS,
  type TripItemDraft,
} from "./trip-item-draft";
import { ItemDetails, ItemReview, ItemTypes } from "./trip-item-steps";

interface TripItemWizardProps {
  workspaceId: string;
  model: ZolModel;
  initial: TripOperationState;
  /** The working draft. */
  order?: TripOrder;
  /** The addition that is edited. */
  change?: PlanChange;
  /** The day to begin with. */
  date?: string | null;
  close(): void;
  onSaved?(): void;
  returnFocusRef?: RefObject<HTMLElement | null>;
}

const [TYPE, DETAILS, REVIEW] = [0, 1, 2];

/** Adds an item to the working draft in three steps, or edits one that the draft adds. */
export function TripItemWizard({
  workspaceId,
  model,
  close,
  onSaved,
  returnFocusRef,
  ...drafted
}: TripItemWizardProps) {
  const { t } = useTranslation();
  const { change } = drafted;
  const {
    basis: initial,
    renew,
    fields: item,
    setFields: setItem,
  } = useBasis(workspaceId, drafted.initial, {
    model,
    fieldsOf: (state) => initialItem(draftedIn(state, drafted)),
    textsOf: (item, state) => itemTexts(item, state, t),
    longTexts: LONG_ITEM_TEXTS,
  });
  const [step, setStep] = useState(change ? DETAILS : TYPE);
  const heading = useRef<HTMLHeadingElement>(null);
  // Each step is read from its top.
  useEffect(() => heading.current?.focus(), [step]);

  const kinds = itemKinds(model, t);
  const kindLabel = itemKindLabel(kinds, item.kind, t);
  const edit = (patch: Partial<TripItemDraft>) => setItem((current) => ({ ...current, ...patch }));
  const isKnownKind = kinds.some(({ key }) => key === item.kind);
  const title = change ? t("tripOps.editDraftItem") : t("tripOps.addItem");

  return (
    <OperationDialog
      workspaceId={workspaceId}
      title={title}
      hint={t("tripWizard.hint")}
      label={
        step < REVIEW ? t("tripWizard.continue") : t(change ? "tripWizard.saveItem" : "tripWizard.addToDraft")
      }
      blocked={!isKnownKind || (step > TYPE && !item.name.trim())}
      conflictHint={t("tripOps.conflictHint")}
      onNext={step < REVIEW ? () => setStep(step + 1) : undefined}
      onBack={step > TYPE ? () => setStep(step - 1) : undefined}
      save={(requestId) =>
        sendOperation(workspaceId, initial, {
          requestId,
          action: "add-item",
          values: () => itemValues(item, draftedIn(initial, drafted), t),
        })
      }
      renew={renew}
      onSaved={onSaved}
      close={close}
      returnFocusRef={returnFocusRef}
    >
      <div data-span="full">
        <Steps
          label={t("tripWizard.steps")}
          current={step}
          steps={[
            { name: t("tripWizard.typeStep") },
            { name: t("tripWizard.detailsStep") },
            { name: t("tripWizard.reviewStep") },
          ]}
        />
      </div>
      <Head
        of="group"
        titleRef={heading}
        title={[t("tripWizard.chooseType"), kindLabel, t("tripWizard.checkItem")][step] ?? ""}
      />
      {step === TYPE && (
        <ItemTypes
          kinds={kinds}
          chosen={item.kind}
          onChoose={(kind) => {
            edit({ kind });
            setStep(DETAILS);
          }}
        />
      )}
      {step === DETAILS && <ItemDetails state={initial} item={item} onChange={edit} />}
      {step === REVIEW && (
        <ItemReview
          item={item}
          kindLabel={kindLabel}
          legLabel={initial.observed.route?.find(({ id }) => id === item.legId)?.label}
          version={nextTripPlanVersion(initial)}
        />
      )}
    </OperationDialog>
  );
}
