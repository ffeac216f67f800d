/*
 * Presents a pending blueprint change and lets the user decide its conflicts, apply it or discard
 * it. The component keeps no state: everything shown comes from `pending`, and each button hands
 * an action to `change`. Deciding a conflict asks for another review that carries the earlier
 * decisions along, while applying sends only the digest of the review.
 */
import { Button } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { Head } from "@renderer/kit/head";
import { Notice } from "@renderer/kit/notice";
import { Toolbar } from "@renderer/kit/toolbar";
import { askDiscard } from "@renderer/records/ask-discard";
import type { BlueprintConflict, BlueprintReview as Review } from "@shared/records/blueprint-state";
import type { ZolModel } from "@shared/records/zol-model";
import { useTranslation } from "react-i18next";
import type { ChangeBlueprint } from "./blueprint-operation";
import { conflictReviewValues } from "./blueprint-review-values";
import { JsonText } from "./json-text";
import { partLabel } from "./part-label";

interface BlueprintReviewProps {
  /**
   * The review as last read. A decision becomes visible here only once a newer read brings it.
   */
  pending: Review;
  model: ZolModel;
  /**
   * Blocks the conflict choices as well as applying and discarding, so no second action starts
   * from a state that is being replaced.
   */
  disabled: boolean;
  /**
   * Takes "review" with the complete values of a new review, "apply" with the digest, or "cancel"
   * with no values.
   */
  change: ChangeBlueprint;
}

/** The change that waits for a decision: what it would do, what clashes, and what stands in its way. */
export function BlueprintReview({ pending, model, disabled, change }: BlueprintReviewProps) {
  const { t } = useTranslation();
  // The digest ties applying to exactly this review. Without one the apply button stays disabled
  // and the label of the definition is left out.
  const { customizations, definition, digest, sourceReleaseId, errors, conflicts, changes } = pending;
  // What came from a release can be had again, but for what was decided about it.
  const wouldLose = sourceReleaseId
    ? conflicts.some(({ choice }) => choice)
    : changes.length > 0 || (errors.length > 0 && Object.keys(customizations).length > 0);
  // Called at once or handed to `askDiscard`, depending on `wouldLose`. A source upgrade with two
  // undecided conflicts goes without a question, but one decision is enough to ask. For a change
  // without a source release, one changed part is enough, while errors count only if there are
  // customizations too.
  const discard = () => change("cancel", {});
  return (
    <section aria-label={t("blueprint.review")} className="grid gap-4 border-border border-t pt-6">
      <Head title={t("blueprint.review")} line={t("blueprint.reviewHint")} className="mb-0" />
      {sourceReleaseId && (
        <strong className="strong">{t("blueprint.publishedSourceUpgrade", { id: sourceReleaseId })}</strong>
      )}
      {digest && definition && (
        <strong className="strong">
          {definition.label} · {definition.version}
        </strong>
      )}
      {errors.map(({ path, code }) => (
        <Notice key={`${path} ${code}`} variant="bad">
          {path}:{" "}
          {code === "schema-migration-required"
            ? t("blueprint.incompatible")
            : t("blueprint.invalidBinding", { code })}
        </Notice>
      ))}
      {conflicts.map((conflict) => (
        <Conflict
          key={conflict.path}
          conflict={conflict}
          label={partLabel(conflict.path, model, t)}
          disabled={disabled}
          onChoose={(choice) => change("review", conflictReviewValues(pending, conflict.path, choice))}
        />
      ))}
      {changes.length > 0 && (
        <div>
          {changes.map(({ path, before, after }) => (
            <Disclosure key={path} title={partLabel(path, model, t)}>
              <Versions
                versions={[
                  [t("blueprint.before"), before],
                  [t("blueprint.after"), after],
                ]}
              />
            </Disclosure>
          ))}
        </div>
      )}
      {changes.length === 0 && errors.length === 0 && (
        <p className="soft">{t("blueprint.noPresentationChanges")}</p>
      )}
      <Toolbar>
        <Button variant="primary" disabled={disabled || !digest} onClick={() => change("apply", { digest })}>
          {t("blueprint.apply")}
        </Button>
        <Button disabled={disabled} onClick={() => (wouldLose ? askDiscard(discard) : discard())}>
          {t("blueprint.discard")}
        </Button>
      </Toolbar>
    </section>
  );
}

/**
 * Describes one path on which the workspace's value and the incoming one clash.
 */
interface ConflictProps {
  /**
   * Its `choice` is empty until the user decides, and then neither button appears pressed.
   */
  conflict: BlueprintConflict;
  /**
   * Names the fieldset for screen readers and is also its visible heading.
   */
  label: string;
  disabled: boolean;
  /**
   * May be called again with the other choice. The new answer replaces the earlier one for the
   * same path, as resolutions are keyed by path.
   */
  onChoose(choice: NonNullable<BlueprintConflict["choice"]>): void;
}

/**
 * Sets the local value beside the incoming one. The pressed button follows the stored choice and
 * not the click, so it changes only after the new review has been read.
 */
function Conflict({ conflict, label, disabled, onChoose }: ConflictProps) {
  const { t } = useTranslation();
  return (
    <fieldset className="grid min-w-0 gap-3" aria-label={label}>
      <div>
        <strong className="strong">{label}</strong>
        <p className="soft">{t("blueprint.conflict")}</p>
      </div>
      <Versions
        versions={[
          [t("blueprint.navigation"), conflict.local],
          [t("blueprint.incoming"), conflict.incoming],
        ]}
      />
      <Toolbar>
        <Button
          disabled={disabled}
          aria-pressed={conflict.choice === "company"}
          onClick={() => onChoose("company")}
        >
          {t("blueprint.keepCompany")}
        </Button>
        <Button
          disabled={disabled}
          aria-pressed={conflict.choice === "blueprint"}
          onClick={() => onChoose("blueprint")}
        >
          {t("blueprint.useBlueprint")}
        </Button>
      </Toolbar>
    </fieldset>
  );
}

/** Two states of one part, side by side where there is room. */
function Versions({ versions }: { versions: [label: string, value: unknown][] }) {
  // The labels serve as keys and so must differ within one list. A missing value is printed as
  // null, which is how a part that exists on one side only appears.
  return (
    <dl className="grid grid-cols-[repeat(auto-fit,minmax(14rem,1fr))] gap-3">
      {versions.map(([label, value]) => (
        <div key={label} className="min-w-0">
          <dt className="small quiet mb-1">{label}</dt>
          <dd>
            <JsonText value={value} />
          </dd>
        </div>
      ))}
    </dl>
  );
}
