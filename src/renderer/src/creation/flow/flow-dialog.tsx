import { Button, LinkButton } from "@renderer/kit/button";
import { Fields } from "@renderer/kit/fields";
import { Head } from "@renderer/kit/head";
import { LongDialog } from "@renderer/kit/long-dialog";
import { Notice } from "@renderer/kit/notice";
import { ignoreSecondClick } from "@renderer/kit/second-click";
import { Steps } from "@renderer/kit/steps";
import { firstControl } from "@renderer/kit/use-first-focus";
import { RestorePageLink } from "@renderer/records/restore-page-link";
import { SignInNotice } from "@renderer/records/sign-in-notice";
import { formErrorText, zolErrorText } from "@renderer/records/zol-error-message";
import { bringIntoSight } from "@renderer/util/bring-into-sight";
import { pointToUnfinished } from "@renderer/util/point-to-unfinished";
import { useEffect, useId, useLayoutEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import type { FlowDialogProps } from "../open-creation";
import { FlowIssues } from "./flow-issues";
import { FlowStep } from "./flow-step";
import { type CreationFlowControl, useCreationFlow } from "./use-creation-flow";

/** Creates a record in several steps. */
export function FlowDialog({ entity, ...options }: FlowDialogProps) {
  const { workspaceId, name, model, flow, onClose } = options;
  const { t, i18n } = useTranslation();
  const control = useCreationFlow(options);
  const { input, step, peopleStep, issues, locked, busy, error } = control;
  const { trashedPageId, draftFailed, surnameMissing, stale } = control;
  const formId = useId();
  const form = useRef<HTMLFormElement>(null);
  const current = flow.steps[step];
  const isLast = step === flow.steps.length - 1;
  const isFixed = busy || locked;
  const laterSteps = flow.steps.slice(1).map(({ label }) => label.toLocaleLowerCase(i18n.language));
  const steps = new Intl.ListFormat(i18n.language, { type: "conjunction" }).format(laterSteps);

  const shownStep = useRef(step);
  useEffect(() => {
    const body = form.current;
    if (!body || step === shownStep.current) return;
    shownStep.current = step;
    // In a low window, all of the dialog scrolls.
    for (const each of [body.parentElement, body.closest("[role=dialog]")]) each?.scrollTo(0, 0);
    // What is wrong in the new step takes the focus itself.
    if (issues.length > 0) return;
    // Who has to be checked may stand below the others.
    const warning = step === peopleStep ? body.querySelector(".notice.warn") : null;
    const person = warning?.closest("fieldset") ?? null;
    firstControl(person ?? body)?.focus({ preventScroll: true });
    bringIntoSight(person);
  }, [step, peopleStep, issues]);

  const submitRef = useRef<HTMLButtonElement>(null);
  // A disabled field drops the focus, and keys would then act on the window behind.
  useLayoutEffect(() => {
    if (isFixed) submitRef.current?.focus();
  }, [isFixed]);

  const openClient = <LinkButton onClick={control.openClient}>{t("tripFlow.openClient")}</LinkButton>;

  return (
    <LongDialog
      eyebrow={name}
      title={t("zolCreate.add", { entity: entity.label })}
      line={laterSteps.length > 0 ? t("zolFlow.intro", { steps }) : t("zolFlow.basics")}
      onClose={onClose}
      firm
      locked={busy}
      above={
        <Steps
          label={t("zolFlow.steps")}
          current={step}
          steps={flow.steps.map(({ label, optional }) => ({
            name: label,
            note: optional ? t("zolFlow.optional") : undefined,
          }))}
        />
      }
      below={
        error &&
        !stale && (
          <SignInNotice workspaceId={workspaceId} error={error}>
            <Notice
              variant="bad"
              action={
                trashedPageId && (
                  <RestorePageLink workspaceId={workspaceId} pageId={trashedPageId} retry={control.submit} />
                )
              }
            >
              {t(locked ? zolErrorText(error) : formErrorText(error))}
            </Notice>
          </SignInNotice>
        )
      }
      status={
        <>
          {!locked && !draftFailed && t("zolFlow.draftSaved")}
          {surnameMissing && (
            <span className="block">
              {t("tripFlow.missingSurnameShort")} {openClient}
            </span>
          )}
        </>
      }
      actions={
        <div
          className="contents"
          onClickCapture={(event) => {
            ignoreSecondClick(event);
            if (!pointToUnfinished(form.current)) return;
            event.preventDefault();
            event.stopPropagation();
          }}
        >
          {step > 0 && (
            <Button disabled={isFixed} onClick={control.back}>
              {t("zolFlow.back")}
            </Button>
          )}
          {current?.optional && (
            <Button disabled={isFixed} onClick={control.next}>
              {t("zolFlow.skip")}
            </Button>
          )}
          <Button
            ref={submitRef}
            type="submit"
            form={formId}
            variant={isLast || locked ? "primary" : undefined}
            busy={busy}
            disabled={stale || surnameMissing}
          >
            {t(submitText(control), { entity: entity.label.toLocaleLowerCase(i18n.language) })}
          </Button>
          {!isLast && !locked && (
            <Button variant="primary" disabled={busy || surnameMissing} onClick={control.next}>
              {t("zolFlow.continue")}
            </Button>
          )}
        </div>
      }
    >
      <form
        ref={form}
        id={formId}
        noValidate
        data-autofocus
        onSubmit={(event) => {
          event.preventDefault();
          // React would also tell a form around the place that shows the dialog.
          event.stopPropagation();
          void control.submit();
        }}
      >
        <Fields disabled={isFixed}>
          {locked && !busy && (
            <Notice>
              {control.pagesMissing
                ? t("zolFlow.pageRetry", { entity: entity.label })
                : t("zolCreate.recovery")}
            </Notice>
          )}
          {surnameMissing && (
            <Notice variant="bad" action={openClient}>
              {t("tripFlow.missingSurname")}
            </Notice>
          )}
          {draftFailed && !locked && <Notice variant="bad">{t("zolFlow.draftError")}</Notice>}
          {stale && (
            <Notice
              variant="warn"
              action={<LinkButton onClick={control.adoptModel}>{t("zolFlow.reviewUpdated")}</LinkButton>}
            >
              {t("zolFlow.changed")}
            </Notice>
          )}
          {issues.length > 0 && (
            <FlowIssues
              flow={flow}
              input={input}
              issues={issues}
              removeUnavailable={control.removeUnavailable}
            />
          )}
          {current && (
            <>
              <Head of="group" title={current.label} />
              <FlowStep
                workspaceId={workspaceId}
                model={model}
                entity={entity}
                flow={flow}
                step={current}
                input={input}
                edit={control.edit}
              />
            </>
          )}
        </Fields>
      </form>
    </LongDialog>
  );
}

function submitText({ busy, pagesMissing, locked }: CreationFlowControl) {
  if (busy) return "zolCreate.creating";
  if (pagesMissing) return "zolFlow.retryPages";
  return locked ? "zolCreate.retry" : "zolFlow.create";
}
