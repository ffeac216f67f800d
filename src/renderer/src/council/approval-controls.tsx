/*
 * Lets the user cancel a council run, send its plan back with feedback, or approve it. The
 * feedback lives in local state and is also kept per workspace outside the component, so it
 * outlasts an unmount. Cancelling, revising and approving all go through `decide`, which runs the
 * store's action and then asks for the composer's focus.
 */
import { Button } from "@renderer/kit/button";
import { Field } from "@renderer/kit/field";
import { isImeComposing } from "@renderer/kit/ime-composing";
import { useUnaskedCover } from "@renderer/kit/use-unasked-cover";
import { useAppStore } from "@renderer/store/app-store";
import { keepPlanChanges, keptPlanChanges } from "@renderer/store/council/kept-plan";
import { requestComposerFocus } from "@renderer/store/interface/composer-focus";
import { type KeyboardEvent, useState } from "react";
import { useTranslation } from "react-i18next";
import styles from "./council.module.css";

/**
 * Reads the store at the moment of the call, without subscribing the component to it.
 */
const store = useAppStore.getState;

/** These controls go away when used, so the focus moves on to the composer. */
function decide(action: () => unknown) {
  // The result is not awaited: the focus is asked for as soon as the action returns, even if its
  // work goes on.
  action();
  requestComposerFocus();
}

export function CancelButton() {
  const { t } = useTranslation();
  return (
    <Button variant="bare" onClick={() => decide(store().cancelCouncil)}>
      {t("common.cancel")}
    </Button>
  );
}

export function ApprovalControls({ workspaceId }: { workspaceId: string }) {
  const { t } = useTranslation();
  const isStreaming = useAppStore((state) => state.isStreaming);
  // The kept text is read on mounting only. A mounted instance given another workspace would go on
  // showing the old text, which the key in `CouncilPanels` prevents.
  const [feedback, setFeedback] = useState(() => keptPlanChanges(workspaceId));
  const { cover } = useUnaskedCover(true);
  // Feedback of nothing but spaces does not count, though what is sent is the text untrimmed.
  const canRevise = feedback.trim() !== "" && !isStreaming;
  const placeholder = t("council.consensusPlan.reviseInputPlaceholder");

  function type(text: string) {
    setFeedback(text);
    keepPlanChanges(workspaceId, text);
  }

  function revise() {
    // Enter gets here without passing the button, so its disabled state alone would not hold back
    // an empty revision.
    if (canRevise) decide(() => store().reviseCouncilPlan(feedback));
  }

  function reviseOnEnter(event: KeyboardEvent) {
    // An Enter that confirms an input method's composition belongs to the text and must not send
    // it.
    if (event.key !== "Enter" || isImeComposing(event)) return;
    // The composer, which has the focus by then, would take the rest of the key press for a line break.
    event.preventDefault();
    revise();
  }

  return (
    <div className={styles.councilControls}>
      <Field
        className="min-w-36 flex-[1_1_9rem]"
        aria-label={placeholder}
        placeholder={placeholder}
        disabled={isStreaming}
        value={feedback}
        onChange={(event) => type(event.target.value)}
        onKeyDown={reviseOnEnter}
      />
      <Button disabled={!canRevise} onClick={revise}>
        {t("council.consensusPlan.reviseButton")}
      </Button>
      <div className="ml-auto flex flex-wrap justify-end gap-2">
        <CancelButton />
        <Button variant="primary" disabled={isStreaming} onClick={() => decide(store().approveCouncilPlan)}>
          {t("council.consensusPlan.implementButton")}
        </Button>
      </div>
      {cover}
    </div>
  );
}
