/*
 * Shows the form for one correction, which lives in `explanation.store` and not in the component.
 * The fields show what `correctionOf` makes of the entry and the latest claims; typing goes back
 * through `edit`, and choosing a target through `aim`. The button checks that same derived
 * correction, then has `run` carry out `addCard`.
 */
import { Button } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { Field } from "@renderer/kit/field";
import { Fields } from "@renderer/kit/fields";
import { SelectField } from "@renderer/kit/select-field";
import { Toolbar } from "@renderer/kit/toolbar";
import { pointToUnfinished } from "@renderer/util/point-to-unfinished";
import type { TextKey } from "@shared/i18n/translate";
import type { MouseEvent } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { CORRECTION_KINDS, CORRECTION_STATUSES, correctionOf, isComplete, NEW_CLAIM } from "./corrections";
import type { FeedbackProps } from "./explanation";
import type { Claim } from "./topic-view";

/**
 * Works only as the `maxLength` of the owner field; nothing here shortens a longer owner that gets
 * in another way.
 */
const MAX_OWNER = 200;

/** A correction that the user writes without the help of a suggestion. */
export function ManualCorrection({
  explanation,
  disabled,
  run,
  claims,
  latest,
}: FeedbackProps & {
  /** The accepted ones, by key. */
  claims: Record<string, Claim>;
  /** The same as they were last corrected. */
  latest: Record<string, Claim>;
}) {
  const { t } = useTranslation();
  const { correction: entered, transcript } = useStore(explanation.store);
  const { edit, aim, addCard } = explanation;
  // Derived anew on each render, so the fields and the check on the button judge the same values,
  // not the raw entry.
  const correction = correctionOf(entered, latest);
  // The choices carry the accepted wording from `claims`, while the fields are worked out from
  // `latest`. A claim that was corrected meanwhile is still listed under its accepted text.
  const known = Object.entries(claims).map(([value, claim]) => ({ value, label: claim.text }));

  // A half-filled date field reports an empty value, so the store cannot tell it from no deadline.
  // That is why the page itself is asked, through the fieldset around the button, and nothing is
  // added while a field is unfinished.
  function add({ currentTarget }: MouseEvent) {
    // The deadline may be a day without a time.
    if (!pointToUnfinished(currentTarget.closest("fieldset"))) void run(() => addCard(latest));
  }

  // Adding needs a transcript besides a complete correction, and one of blanks alone counts as
  // none.
  return (
    <Disclosure title={t("topics.manual")}>
      <Fields>
        <SelectField
          label={t("topics.target")}
          value={correction.target}
          options={[{ value: NEW_CLAIM, label: t("topics.newClaim") }, ...known]}
          onChange={aim}
        />
        <Field
          label={t("topics.correction")}
          value={correction.text}
          onChange={({ target }) => edit({ text: target.value })}
        />
        <SelectField
          label={t("topics.kind")}
          value={correction.kind}
          options={useChoices(CORRECTION_KINDS)}
          onChange={(kind) => edit({ kind })}
        />
        <SelectField
          label={t("topics.status")}
          value={correction.status}
          options={useChoices(CORRECTION_STATUSES)}
          onChange={(status) => edit({ status })}
        />
        <Field
          type="datetime-local"
          label={t("topics.due")}
          value={correction.due}
          onChange={({ target }) => edit({ due: target.value })}
        />
        <Field
          label={t("topics.owner")}
          maxLength={MAX_OWNER}
          value={correction.owner}
          onChange={({ target }) => edit({ owner: target.value })}
        />
        <Toolbar>
          <Button disabled={disabled || !transcript.trim() || !isComplete(correction)} onClick={add}>
            {t("topics.addCorrection")}
          </Button>
        </Toolbar>
      </Fields>
    </Disclosure>
  );
}

/**
 * Lists the options in the order of the keys in `texts`. It calls a hook, so it must run on every
 * render in the same order: the calls inside the form must not become conditional.
 */
function useChoices<Value extends string>(texts: Record<Value, TextKey>) {
  const { t } = useTranslation();
  return (Object.keys(texts) as Value[]).map((value) => ({ value, label: t(texts[value]) }));
}
