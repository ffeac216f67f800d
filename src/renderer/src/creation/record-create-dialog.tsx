/*
 * Shows the form for one new record, sends it, and closes and navigates once the record exists.
 * The values can be edited until a request goes out whose outcome is uncertain; that request is
 * then kept as sent, the form is frozen, and submitting repeats it under the same id. When the
 * host no longer holds it, the form thaws and gets a new id. A change of the workspace's model
 * refits the values, though never those of a kept request.
 */
import { openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { Disclosure } from "@renderer/kit/disclosure";
import { Fields } from "@renderer/kit/fields";
import { LongForm } from "@renderer/kit/long-form";
import { Notice } from "@renderer/kit/notice";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { Overtaken } from "@renderer/records/operations/operation-outcome";
import { RestorePageLink } from "@renderer/records/restore-page-link";
import { SignInNotice } from "@renderer/records/sign-in-notice";
import { formErrorText, zolErrorText } from "@renderer/records/zol-error-message";
import { feeCurrency } from "@renderer/travel/money/commercial/fee-money";
import { useCall } from "@renderer/util/use-call";
import { autoCreateRecordPages } from "@shared/records/workspace-experience";
import type { ZolCreateInput } from "@shared/records/zol-create";
import { useId, useState } from "react";
import { useTranslation } from "react-i18next";
import { earliestDay } from "./earliest-day";
import { IncludedPages } from "./included-pages";
import { changedFields, creationFields, initialNewValues, refittedValues } from "./new-record";
import type { ZolCreateDialogProps } from "./open-creation";
import { RecordField } from "./record-field";
import { usePersonName } from "./use-person-name";

/**
 * Read from the store at the moment of the call, without subscribing, so that submit can compare
 * the page before and after its wait.
 */
const currentTarget = () => useContentNavigation.getState().target;

/** Whether the host will go on with a request. When it can't tell, it may. */
async function isHeld(workspaceId: string, requestId: string): Promise<boolean> {
  // A reply that isn't ok counts as held: repeating the same request is the cautious choice, while
  // a new id could create the record twice.
  const pending = await oruDesktop.zol.pendingCreations(workspaceId);
  return !pending.ok || pending.value.some(({ input }) => input.requestId === requestId);
}

/**
 * Creates one record. A request that the host still holds after a failure can only be sent again unchanged, so that
 * nothing is created twice; one that it dropped can be corrected and is then another request.
 */
export function ZolCreateDialog({
  workspaceId,
  name,
  model,
  entity,
  initialValues,
  pending,
  context,
  readModel,
  onClose,
  onCreated,
  navigateOnCreated = true,
}: ZolCreateDialogProps) {
  const { t } = useTranslation();
  const formId = useId();
  // A resumed creation starts from the values that were sent; only a fresh one takes the initial
  // values and the context.
  const [values, setValues] = useState(
    () => pending?.input.values ?? initialNewValues(entity, initialValues, context),
  );
  const nameFor = usePersonName(entity.creation?.fields, initialValues?.traveler_id && initialValues.name);
  // Stays the same until a request is settled. A resumed request carries its own id, so this one
  // isn't used while that is pending.
  const [requestId, setRequestId] = useState<string>(() => crypto.randomUUID());
  /** What was sent and is still to be finished. */
  const [sent, setSent] = useState<ZolCreateInput | undefined>(pending?.input);
  const { busy, error, trashedPageId, call } = useCall();
  const { modelDigest } = model;
  const [fittedTo, setFittedTo] = useState(modelDigest);
  // Setting state while rendering makes React render again at once, before the old values are
  // shown against the new fields. fittedTo then equals the digest, which ends the repetition.
  // While a request is kept this waits, and catches up when it is dropped.
  if (modelDigest !== fittedTo && !sent) {
    setFittedTo(modelDigest);
    setValues(refittedValues(entity, values));
  }
  /** What was refused, since the workspace's model had changed before. */
  const [refused, setRefused] = useState({ entity, modelDigest });
  // True only once the newer model has arrived. Until then the digest still equals the refused
  // one, and the error appears as an ordinary notice.
  const isOvertaken = error === "model-changed" && !sent && refused.modelDigest !== modelDigest;
  const { primary, rest } = creationFields(entity, values, context);
  const comesWithPages = autoCreateRecordPages(model, entity.key);

  async function submit() {
    const origin = currentTarget();
    // A kept request goes out whole, with its old id, digest and values, even if the model has
    // changed since.
    const input = sent ?? { requestId, entity: entity.key, modelDigest, values };
    const reply = await call(async () => {
      // True until the host says otherwise. If create or the question after it throws, nobody
      // knows whether the record exists, and the finally block keeps the request for a retry.
      let mayExist = true;
      try {
        const created = await oruDesktop.zol.create(workspaceId, input);
        // A success needs no second question. After a refusal, the host's pending list decides
        // whether the request must be repeated or may be corrected.
        mayExist = !created.ok && (await isHeld(workspaceId, input.requestId));
        // Noted before the model is read again: entity and digest are still those that the request
        // was made with, and the changed fields are found by comparing with them.
        setRefused({ entity, modelDigest });
        if (!created.ok && created.error === "model-changed") await readModel();
        return created;
      } finally {
        setSent(mayExist ? input : undefined);
        // The dropped id must not be used again, as the corrected values make another request.
        if (!mayExist) setRequestId(crypto.randomUUID());
      }
    });
    // Without a success the dialog stays open, with the error and either a frozen or an editable
    // form.
    if (!reply?.ok) return;
    onClose();
    // If the user has gone to another page during the wait, the dialog just closes: onCreated
    // isn't called and nothing navigates.
    if (currentTarget() !== origin) return;
    const { record } = reply.value;
    onCreated?.(record);
    if (navigateOnCreated) void openWorkspaceRecord(workspaceId, name, record.reference);
  }

  // Being busy comes first, since during a retry a request is kept as well.
  function submitLabel() {
    if (busy) return t("zolCreate.creating");
    if (sent) return t("zolCreate.retry");
    return t(comesWithPages ? "zolCreate.create" : "zolCreate.createRecord");
  }

  const fieldsOf = (keys: string[]) =>
    keys.map((key) => {
      // A key that the entity has no field for is skipped.
      const field = entity.fields[key];
      return (
        field && (
          <RecordField
            key={key}
            id={`${formId}-${key}`}
            workspaceId={workspaceId}
            model={model}
            field={field}
            value={values[key]}
            currency={feeCurrency(values, model.currency)}
            min={earliestDay(key, values)}
            // Whoever was only searched for was not chosen, and the trip would have somebody without a name.
            needed={entity.key === "participant" && key === "name" && !values.traveler_id}
            onChange={(value, title) => {
              // A change in one field may also bring a name. It is spread last and so replaces the
              // name there was, while the other values come from the current state and not from
              // this render.
              const named = nameFor(key, title, values.name);
              setValues((current) => ({ ...current, [key]: value, ...named }));
            }}
          />
        )
      );
    });

  // The form is frozen exactly while a request is kept, as it may only be repeated unchanged. The
  // notice then warns and takes the general error text; otherwise the text is the one for a form
  // that can be corrected.
  return (
    <LongForm
      eyebrow={name}
      title={t("zolCreate.add", { entity: entity.label })}
      line={t(comesWithPages ? "zolCreate.destination" : "zolCreate.recordDestination")}
      onClose={onClose}
      submitLabel={submitLabel()}
      onSubmit={submit}
      busy={busy}
      frozen={sent !== undefined}
      startsInField
      above={sent && <Notice variant="warn">{t("zolCreate.recovery")}</Notice>}
      outcome={
        error &&
        (isOvertaken ? (
          <Overtaken by={changedFields(refused.entity, entity)} />
        ) : (
          <SignInNotice workspaceId={workspaceId} error={error}>
            <Notice
              variant={sent ? "warn" : "bad"}
              action={
                trashedPageId && (
                  <RestorePageLink workspaceId={workspaceId} pageId={trashedPageId} retry={submit} />
                )
              }
            >
              {t(sent ? zolErrorText(error) : formErrorText(error))}
            </Notice>
          </SignInNotice>
        ))
      }
    >
      {Boolean(entity.creation?.naming) && <Notice variant="plain">{t("workspaceOps.tripNaming")}</Notice>}
      {context && (
        <p>
          {entity.fields[context.field]?.label}: <strong>{context.title}</strong>
        </p>
      )}
      {fieldsOf(primary)}
      {rest.length > 0 && (
        <Disclosure title={t("recordPicker.destinationDetails")}>
          <Fields>{fieldsOf(rest)}</Fields>
        </Disclosure>
      )}
      <IncludedPages model={model} entity={entity} />
    </LongForm>
  );
}
