/*
 * Builds the panel around one explanation object, looked up by owner and topic, whose store holds
 * the transcript, the cards and the ticks. The spoken, written and manual parts all receive that
 * same object, so they work on shared state instead of copies. An effect opens it while the panel
 * is mounted and closes it on the way out. The last button needs at least one tick; it runs the
 * proposal and then has the topic read again.
 */
import { Button } from "@renderer/kit/button";
import { TextArea } from "@renderer/kit/field";
import { Head } from "@renderer/kit/head";
import { Notice } from "@renderer/kit/notice";
import { Toolbar } from "@renderer/kit/toolbar";
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { CorrectionCards } from "./correction-cards";
import { type FeedbackProps, isGivenUp, isUnsaved } from "./explanation";
import { explanationOf } from "./kept-explanations";
import { ManualCorrection } from "./manual-correction";
import { SpokenExplanation } from "./spoken-explanation";
import { isHistorical, latestClaims } from "./topic-view";
import { areTopicsBusy, type TopicProps } from "./topics";

const MAX_TRANSCRIPT = 30_000;

/** The user explains or corrects the topic, by voice or in writing. What is accepted changes only by a later review. */
export function TopicFeedback({ topics, view }: TopicProps) {
  const { t } = useTranslation();
  const { owner, run, store } = topics;
  const { digest, payload } = view.topic;
  const isPast = isHistorical(view);
  // Taken once, at the first render: the id, digest and source versions stay those the user began
  // with, even when the store or the view moves on. A newer version is picked up only by a new
  // mount.
  const [topic] = useState(() => {
    const { openId: topicId } = store.getState();
    return { topicId, digest, sourceVersions: view.source_versions, run };
  });
  const { topicId } = topic;
  const [explanation] = useState(() => explanationOf(owner, topic));
  // A look at the past locks the panel even when no task is running.
  const disabled = useStore(store, areTopicsBusy) || isPast;

  // Nothing is opened for a look at the past, so there is nothing to close either.
  useEffect(() => {
    if (isPast) return;
    const close = explanation.open(topic);
    // Asked at cleanup and not earlier, because the answer depends on the store at that moment: a
    // reread has just set the view to null, or the gate is shut. That tells the explanation
    // whether the user left or was interrupted.
    return () => close(topics.isInterrupted(topicId));
  }, [topics, topic, topicId, explanation, isPast]);

  async function propose() {
    await explanation.propose();
    // The panel stays open only while something is still unsaved. Once the explanation is closed
    // the flag is left alone, as it is shared and may by now concern another topic.
    if (explanation.isOpen()) store.setState({ isExplaining: isUnsaved(explanation.store.getState()) });
    // Shows the changes tab, but only if this topic is still the open one. If the proposal is
    // rejected, neither this nor the step before it happens, and run reports the failure.
    await topics.changed(topicId, "changes");
  }

  // Of these cards, only the user's own ones that were made for the digest on screen and not given
  // up count as prepared corrections for latestClaims. One made for an older digest would
  // otherwise pass for the newest wording of a claim.
  const { cards, ticked, unresolved, isUntranscribed } = useStore(explanation.store);
  const parts = { explanation, disabled, run };
  return (
    <section className="mb-8 grid gap-4 border-border border-y py-5" aria-label={t("topics.explain")}>
      <Head title={t("topics.explain")} className="mb-0" />
      <SpokenExplanation {...parts} />
      <WrittenExplanation {...parts} />
      {isUntranscribed && <Notice variant="warn">{t("topics.transcriptionFailed")}</Notice>}
      {unresolved.map((note, index) => (
        <Notice key={index} variant="warn">
          {note}
        </Notice>
      ))}
      <ManualCorrection
        {...parts}
        claims={payload.claims}
        latest={latestClaims(
          view,
          cards.filter((card) => card.isOwn && card.version === digest && !isGivenUp(card)),
        )}
      />
      <CorrectionCards explanation={explanation} />
      <Toolbar>
        <Button
          variant={ticked.length > 0 ? "primary" : undefined}
          disabled={disabled || ticked.length === 0}
          onClick={() => run(propose)}
        >
          {t("topics.createPacket")}
        </Button>
        <p className="small quiet">{t("topics.reviewPacket")}</p>
      </Toolbar>
    </section>
  );
}

function WrittenExplanation({ explanation, disabled, run }: FeedbackProps) {
  const { t } = useTranslation();
  const transcript = useStore(explanation.store, (state) => state.transcript);
  // A transcript of blanks alone counts as empty. The lock is for the two buttons; the text area
  // doesn't get it.
  const isLocked = disabled || !transcript.trim();
  return (
    <>
      <TextArea
        label={t("topics.transcript")}
        rows={5}
        resizable
        maxLength={MAX_TRANSCRIPT}
        value={transcript}
        onChange={(event) => explanation.write(event.target.value)}
      />
      <div className="small quiet grid gap-1">
        <p>{t("topics.feedbackScope")}</p>
        <p>{t("topics.preferenceScope")}</p>
      </div>
      <Toolbar>
        <Button disabled={isLocked} onClick={() => run(explanation.saveTranscript)}>
          {t("topics.saveTranscript")}
        </Button>
        <Button disabled={isLocked} onClick={() => run(explanation.suggest)}>
          {t("topics.suggest")}
        </Button>
      </Toolbar>
    </>
  );
}
